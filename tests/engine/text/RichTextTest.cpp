#include <gtest/gtest.h>
#include "engine/core/Text.h"
#include "engine/text/RichText.h"
using namespace engine;

struct RichTextTest : testing::Test {
  ~RichTextTest() override { RichText::language = "en"; }
};

// Japanese texts follow their own rules, whatever the game's language is.
TEST_F(RichTextTest, JapaneseLinesBeginWithNoCommaFullStopOrSmallKana) {
  const std::string text = "途中でライバル3人を倒し、1位でゴールしよう。";
  for (float width = 100; width < 700; width += 7) {
    const RichText layout = RichText::Layout(text, {}, {width, 0});
    size_t i = 0;
    for (std::string_view rest = text; !rest.empty(); ++i)
      if (char32_t c = TakeCharacter(rest); c == U'、' || c == U'。' || c == U'ー' || c == U'ょ') {
        EXPECT_EQ(layout.characters[i].min.y, layout.characters[i - 1].min.y) << width;
      }
    EXPECT_LE(layout.size.x, width);
  }
}

TEST_F(RichTextTest, JapaneseLinesBreakBeforeAForeignWordRatherThanInIt) {
  constexpr size_t wordBegin = 8, wordEnd = 12;  // first and last character of ターゲット, the foreign word
  for (float width = 260; width < 500; width += 20) {
    const RichText layout = RichText::Layout("できるだけ多くのターゲットをテイクダウンせよ", {}, {width, 0});
    EXPECT_EQ(layout.characters[wordBegin].min.y, layout.characters[wordEnd].min.y) << width;
  }
}

TEST_F(RichTextTest, TwoLinesBreakAtTheBlankRatherThanInAWord) {
  const std::string text = "コレクション 19/22";  // 6 letters and a space
  const float word = RichText::Layout("コレクション", {}, {0, 0}).size.x;
  const RichText layout = RichText::Layout(text, {}, {word + 4, 0});
  ASSERT_EQ(layout.lineCount, 2);
  EXPECT_EQ(layout.characters[5].min.y, layout.characters[0].min.y);
  EXPECT_LT(layout.characters[7].min.y, layout.characters[0].min.y);
}

TEST_F(RichTextTest, NoWordIsLeftAloneInTheLastLine) {
  const std::string text =
      "That's all three heads, and L.A. is still shining! Brakmor got away, but he left his coat. It really fits me!";
  for (const float width : {500.f, 560.f, 620.f, 680.f, 740.f}) {
    const RichText layout = RichText::Layout(text, {.size = 38}, {width, 0});
    float last = 0, widest = 0;  // where the last line ends, and the longest
    for (const Box& character : layout.characters) {
      widest = std::max(widest, character.max.x);
      if (character.min.y <= layout.characters.back().min.y + 1) last = std::max(last, character.max.x);
    }
    EXPECT_GT(last, widest * .3f) << width;
    EXPECT_NEAR(layout.size.x, widest, 10) << width;
  }
}

TEST_F(RichTextTest, LinksCoverTheirLinesAndUnbrokenWordsStayTogether) {
  const RichText layout = RichText::Layout("See <link=a>what <b>wraps</b> here</link> <nobr>25 gold</nobr>", {}, {150, 0});
  ASSERT_EQ(layout.links.size(), 1u);
  EXPECT_EQ(layout.links[0].id, "a");
  ASSERT_EQ(layout.characters.size(), 27u);               // without the tags
  constexpr size_t lastWordBegin = 20, lastWordEnd = 26;  // "25 gold"
  EXPECT_EQ(layout.characters[lastWordBegin].min.y, layout.characters[lastWordEnd].min.y);
  EXPECT_EQ(layout.links[0].boxes.size(), size_t(layout.lineCount) - 1) << "the link covers all lines but the last";
}

TEST_F(RichTextTest, LineHeightAppliesToTheNextLine) {
  const auto height = [](const char* text) { return RichText::Layout(text, {}, {0, 0}).size.y; };
  const float one = height("A"), two = height("A\nB");
  EXPECT_NEAR(height("A<line-height=20%>\n<line-height=140%>\nB"), one + (two - one) * (.2f + 1.4f), .1f);
}

TEST_F(RichTextTest, ShrinksToFit) {
  TextStyle style;
  style.minSize = 10;
  const RichText layout = RichText::Layout("Donaudampfschifffahrt", style, {120, 40});
  EXPECT_TRUE(layout.fits);
  EXPECT_EQ(layout.lineCount, 1);
  EXPECT_LT(layout.fontSize, 32);
  EXPECT_GT(layout.size.x, 110);
}

TEST_F(RichTextTest, TagsDontCountAsCharacters) {
  struct Case {
    const char* text;
    size_t characters;
  } cases[] = {{"a < b <i>", 9},  // invalid tags are text
      {"<color=#FF0000>red</color>", 3}, {"<color #2EF800>green</color>", 5}, {"10<sup>3</sup>", 3}, {"<sprite name=Gold> 5", 3},
      {"<size=75%>s</size><size=+4>t</size>", 2}, {"a<br>b", 3}};
  for (auto& [text, characters] : cases) EXPECT_EQ(RichText::Layout(text, {}, {0, 0}).characters.size(), characters) << text;
  TextStyle upper;
  upper.letters = eLetters::Upper;
  EXPECT_EQ(RichText::Layout("Straße", upper, {0, 0}).characters.size(), 7u);
}
