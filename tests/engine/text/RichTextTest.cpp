/*
 * Checks the layout of texts with tags: where lines break, how texts shrink to fit, and what tags
 * do to links, heights and characters. The tests call RichText::Layout and compare its sizes,
 * boxes and glyphs. Widths mostly come from WidthOf, which measures a sample on a line without
 * limit, and LinesOf turns the boxes back into lines of text.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <regex>
#include <utility>
#include "engine/core/Text.h"
#include "engine/text/RichText.h"
using namespace engine;
using testing::AnyOf, testing::Contains, testing::Each, testing::ElementsAre, testing::HasSubstr, testing::Not, testing::SizeIs,
    testing::StartsWith;

// A zero means no limit in that direction.
static constexpr Vector2 unlimited{0, 0};  // as the available size

static float WidthOf(const std::string& text) { return RichText::Layout(text, {}, unlimited).size.x; }

// Returns the lines into which a text is broken at this width, without its tags.
static std::vector<std::string> LinesOf(const std::string& text, float width) {
  const std::vector<Box> boxes = RichText::Layout(text, {}, {width, 0}).characters;
  // Each box must match one character that is left. So texts given to LinesOf can't have tags that
  // count as characters, such as <br>, or a < that is plain text before a later >.
  const std::string withoutTags = std::regex_replace(text, std::regex("<[^>]*>"), "");
  std::string_view rest = withoutTags;
  std::vector<std::string> lines;
  for (size_t i = 0; i < boxes.size(); ++i) {
    // The y axis points up, so a box that is lower than the one before it begins a new line.
    const bool isLineBegin = i == 0 || boxes[i].min.y < boxes[i - 1].min.y;
    if (isLineBegin) lines.emplace_back();
    // Takes a whole character, which can have several bytes in UTF-8, from the front of the rest.
    AppendCharacter(lines.back(), TakeCharacter(rest));
  }
  return lines;
}

// ---- line breaks. Japanese texts follow their own rules, whatever the game's language is.

TEST(RichText, JapaneseLinesBeginWithNoCommaFullStopOrSmallKana) {
  const auto beginsWrongly = AnyOf(StartsWith("、"), StartsWith("。"), StartsWith("ー"), StartsWith("ょ"));
  // Each width moves the breaks, so many are tried; a single one could be right by chance.
  for (float width = 100; width < 700; width += 7)
    EXPECT_THAT(LinesOf("途中でライバル3人を倒し、1位でゴールしよう。", width), Each(Not(beginsWrongly))) << width;
}

TEST(RichText, JapaneseLinesBreakBeforeAForeignWordRatherThanInIt) {
  const std::string foreignWord = "ターゲット";
  for (float width = 260; width < 500; width += 20)
    EXPECT_THAT(LinesOf("できるだけ多くの" + foreignWord + "をテイクダウンせよ", width), Contains(HasSubstr(foreignWord))) << width;
}

TEST(RichText, LinesBreakAtASpaceRatherThanInAJapaneseWord) {
  // There is room for the word but not for the number after it.
  const float slightlyWider = WidthOf("コレクション") + 4;
  EXPECT_THAT(LinesOf("コレクション 19/22", slightlyWider), ElementsAre("コレクション ", "19/22"));
}

TEST(RichText, JapaneseLinesEndWithPhrasesIfTheTextTakesNoMoreLines) {
  // Ten characters fit, yet the first line ends after eight, before 報酬, because the text takes
  // three lines either way.
  const float width = WidthOf("バーサスで戦って報酬") + 4;
  EXPECT_THAT(LinesOf("バーサスで戦って報酬ケースをもっと手に入れよう。", width),
      ElementsAre("バーサスで戦って", "報酬ケースをもっと", "手に入れよう。"));
  // Here 19 characters are left, which fit into two lines of ten, so a phrase is broken to save
  // the third line.
  EXPECT_THAT(LinesOf("戦って報酬ケースをもっと手に入れよう。", width), SizeIs(2)) << "phrases alone would need three lines";
}

TEST(RichText, KoreanNumbersStayWithTheirParticles) {
  // The line has room for the number but not for the particle after the tag, so both move to the
  // next line.
  EXPECT_THAT(LinesOf("최대 <b>73</b>의 카드", WidthOf("최대 <b>73</b>") + 4), ElementsAre("최대 ", "73의 ", "카드"));
}

TEST(RichText, NoLineIsTooWide) {
  for (float width = 100; width < 700; width += 7) {
    const RichText layout = RichText::Layout("途中でライバル3人を倒し、1位でゴールしよう。", {}, {width, 0});
    EXPECT_LE(layout.size.x, width);
    EXPECT_LE(layout.ink.max.x, width);
  }
}

TEST(RichText, NoWordIsLeftAloneInTheLastLine) {
  const std::string text =
      "That's all three heads, and L.A. is still shining! Brakmor got away, but he left his coat. It really fits me!";
  for (const float width : {480.f, 700.f, 750.f}) {  // without balancing, the last line would be "me!" or "fits me!"
    const std::vector<std::string> lines = LinesOf(text, width);
    // The sizes are in bytes, which equal characters here because the text is plain ASCII.
    EXPECT_GT(lines.back().size(), lines.front().size() / 2) << width;
  }
}

TEST(RichText, ShrinksToFit) {
  const TextStyle style{.size = 32, .minSize = 10};
  constexpr Vector2 available{120, 40};
  const RichText layout = RichText::Layout("Donaudampfschifffahrt", style, available);
  EXPECT_TRUE(layout.fits);
  EXPECT_EQ(layout.lineCount, 1);
  EXPECT_LT(layout.fontSize, style.size);
  // The text is a single word, so only a smaller font fits it into a line. More than 108 of the
  // 120 units must be used, so that it shrinks no further than it has to.
  EXPECT_GT(layout.size.x, available.x * .9f) << "smaller than necessary";
}

// ---- tags

TEST(RichText, ALinkHasABoxOnEachOfItsLines) {
  const RichText layout = RichText::Layout("See <link=a>what <b>wraps</b> here</link>", {}, {150, 0});
  // Ends the test if the text doesn't wrap, as a single line would prove nothing about several
  // boxes.
  ASSERT_GT(layout.lineCount, 1);
  ASSERT_EQ(layout.links.size(), 1u);
  EXPECT_EQ(layout.links[0].id, "a");
  EXPECT_EQ(layout.links[0].boxes.size(), size_t(layout.lineCount));
}

TEST(RichText, UnbrokenWordsStayTogether) {
  // This sample is one letter wider than "Cost 25", so that part fits but "gold" doesn't.
  const float width = WidthOf("Costs 25");
  EXPECT_THAT(LinesOf("Cost 25 gold", width), ElementsAre("Cost 25 ", "gold"));
  EXPECT_THAT(LinesOf("Cost <nobr>25 gold</nobr>", width), ElementsAre("Cost ", "25 gold"));
}

TEST(RichText, LineHeightAppliesToTheNextLine) {
  const auto height = [](const char* text) { return RichText::Layout(text, {}, unlimited).size.y; };
  const float oneLine = height("A");
  const float lineSpacing = height("A\nB") - oneLine;
  EXPECT_NEAR(height("A<line-height=20%>\nB"), oneLine + lineSpacing * .2f, .1f);
  // Each break uses the height that was set last before it: 20% for the first and 140% for the
  // second, together 1.6 times the usual spacing.
  EXPECT_NEAR(height("A<line-height=20%>\n<line-height=140%>\nB"), oneLine + lineSpacing * (.2f + 1.4f), .1f);
}

TEST(RichText, TagsDontCountAsCharacters) {
  // Spaces count too: the sprite, the space and the 5 make 3. In the last text, all nine
  // characters count, including the three of <i>.
  const struct {
    const char* text;
    size_t characterCount;
  } cases[] = {
      {"<color=#FF0000>red</color>", 3}, {"<color #2EF800>green</color>", 5}, {"10<sup>3</sup>", 3},
      {"<size=75%>s</size><size=+4>t</size>", 2}, {"a<br>b", 3},  // the tag is a line break
      {"<sprite name=Gold> 5", 3},                                // the tag is a picture
      {"a < b <i>", 9},                                           // unknown tags are text
  };
  for (const auto& [text, characterCount] : cases)
    EXPECT_EQ(RichText::Layout(text, {}, unlimited).characters.size(), characterCount) << text;
}

TEST(RichText, CapitalsCanNeedMoreCharacters) {
  // The ß becomes SS, so six letters give seven boxes.
  const RichText layout = RichText::Layout("Straße", {.letters = eLetters::Upper}, unlimited);
  EXPECT_EQ(layout.characters.size(), std::string("STRASSE").size());
}

TEST(RichText, ChinesePunctuationLooksTheSameAfterATag) {
  // The language is shared by all layouts, so the old one is kept and set again at the end. An
  // ASSERT in between could leave the test early and skip that.
  const std::string previousLanguage = std::exchange(RichText::language, "zt");
  const auto lastGlyph = [](const char* text) { return RichText::Layout(text, {}, unlimited).glyphs.back().index; };
  EXPECT_EQ(lastGlyph("<color=#FFD100>車</color>。"), lastGlyph("車。"));
  RichText::language = previousLanguage;
}
