#include <gtest/gtest.h>
#include "engine/core/Text.h"
#include "engine/text/RichText.h"
using namespace engine;

static constexpr Vector2 unlimited{0, 0};  // as the available size

// Returns whether two characters, given by their indices, are on the same line. Their boxes all have the height of the line.
static bool AreOnSameLine(const RichText& layout, size_t a, size_t b) {
  return layout.characters[a].min.y == layout.characters[b].min.y;
}

static std::u32string CharactersOf(std::string_view text) {
  std::u32string characters;
  while (!text.empty()) characters += TakeCharacter(text);
  return characters;
}

// ---- line breaks. Japanese texts follow their own rules, whatever the game's language is.

TEST(RichText, JapaneseLinesBeginWithNoCommaFullStopOrSmallKana) {
  const std::string text = "途中でライバル3人を倒し、1位でゴールしよう。";
  const std::u32string characters = CharactersOf(text), neverFirst = U"、。ーょ";
  for (float width = 100; width < 700; width += 7) {
    const RichText layout = RichText::Layout(text, {}, {width, 0});
    EXPECT_LE(layout.size.x, width);
    for (size_t i = 1; i < characters.size(); ++i) {
      if (neverFirst.find(characters[i]) == neverFirst.npos) continue;
      EXPECT_TRUE(AreOnSameLine(layout, i - 1, i)) << "character " << i << ", width " << width;
    }
  }
}

TEST(RichText, JapaneseLinesBreakBeforeAForeignWordRatherThanInIt) {
  constexpr size_t wordBegin = 8, wordEnd = 12;  // first and last character of ターゲット, the foreign word
  for (float width = 260; width < 500; width += 20) {
    const RichText layout = RichText::Layout("できるだけ多くのターゲットをテイクダウンせよ", {}, {width, 0});
    EXPECT_TRUE(AreOnSameLine(layout, wordBegin, wordEnd)) << width;
  }
}

TEST(RichText, TwoLinesBreakAtTheSpaceRatherThanInAWord) {
  constexpr size_t wordEnd = 5, numberBegin = 7;  // the space is between them
  const float wordWidth = RichText::Layout("コレクション", {}, unlimited).size.x;
  const RichText layout = RichText::Layout("コレクション 19/22", {}, {wordWidth + 4, 0});  // the word fits, the rest doesn't
  ASSERT_EQ(layout.lineCount, 2);
  EXPECT_TRUE(AreOnSameLine(layout, 0, wordEnd));
  EXPECT_FALSE(AreOnSameLine(layout, wordEnd, numberBegin));
}

TEST(RichText, NoWordIsLeftAloneInTheLastLine) {
  const std::string text =
      "That's all three heads, and L.A. is still shining! Brakmor got away, but he left his coat. It really fits me!";
  for (const float width : {500.f, 560.f, 620.f, 680.f, 740.f}) {
    const RichText layout = RichText::Layout(text, {.size = 38}, {width, 0});
    float lastLineEnd = 0, longestLineEnd = 0;
    for (size_t i = 0; i < layout.characters.size(); ++i) {
      const float end = layout.characters[i].max.x;
      longestLineEnd = std::max(longestLineEnd, end);
      if (AreOnSameLine(layout, i, layout.characters.size() - 1)) lastLineEnd = std::max(lastLineEnd, end);
    }
    EXPECT_GT(lastLineEnd, longestLineEnd * .3f) << width;
    constexpr float tolerance = 10;  // the boxes also contain the blank space at the edges of letters
    EXPECT_NEAR(layout.size.x, longestLineEnd, tolerance) << width;
  }
}

TEST(RichText, ShrinksToFit) {
  const TextStyle style{.size = 32, .minSize = 10};
  constexpr Vector2 available{120, 40};
  const RichText layout = RichText::Layout("Donaudampfschifffahrt", style, available);
  EXPECT_TRUE(layout.fits);
  EXPECT_EQ(layout.lineCount, 1);
  EXPECT_LT(layout.fontSize, style.size);
  EXPECT_GT(layout.size.x, available.x * .9f) << "smaller than necessary";
}

// ---- tags

TEST(RichText, ALinkHasABoxOnEachOfItsLines) {
  const RichText layout = RichText::Layout("See <link=a>what <b>wraps</b> here</link>", {}, {150, 0});
  ASSERT_GT(layout.lineCount, 1);
  ASSERT_EQ(layout.links.size(), 1u);
  EXPECT_EQ(layout.links[0].id, "a");
  EXPECT_EQ(layout.links[0].boxes.size(), size_t(layout.lineCount));
}

TEST(RichText, UnbrokenWordsStayTogether) {
  constexpr size_t numberBegin = 5, wordEnd = 11;  // first and last character of "25 gold"
  const float width = RichText::Layout("Costs 25", {}, unlimited).size.x;
  EXPECT_FALSE(AreOnSameLine(RichText::Layout("Cost 25 gold", {}, {width, 0}), numberBegin, wordEnd));
  EXPECT_TRUE(AreOnSameLine(RichText::Layout("Cost <nobr>25 gold</nobr>", {}, {width, 0}), numberBegin, wordEnd));
}

// The tag before a line break sets the distance that the break makes.
TEST(RichText, LineHeightAppliesToTheNextLine) {
  const auto height = [](const char* text) { return RichText::Layout(text, {}, unlimited).size.y; };
  const float oneLine = height("A"), lineSpacing = height("A\nB") - oneLine;
  EXPECT_NEAR(height("A<line-height=20%>\n<line-height=140%>\nB"), oneLine + lineSpacing * (.2f + 1.4f), .1f);
}

TEST(RichText, TagsDontCountAsCharacters) {
  struct Case {
    const char* text;
    size_t characters;
  } cases[] = {{"a < b <i>", 9},  // invalid tags are text
      {"<color=#FF0000>red</color>", 3}, {"<color #2EF800>green</color>", 5}, {"10<sup>3</sup>", 3}, {"<sprite name=Gold> 5", 3},
      {"<size=75%>s</size><size=+4>t</size>", 2}, {"a<br>b", 3}};
  for (auto& [text, characters] : cases) EXPECT_EQ(RichText::Layout(text, {}, unlimited).characters.size(), characters) << text;
}

TEST(RichText, CapitalsCanNeedMoreCharacters) {
  const RichText layout = RichText::Layout("Straße", {.letters = eLetters::Upper}, unlimited);
  EXPECT_EQ(layout.characters.size(), std::string("STRASSE").size());
}
