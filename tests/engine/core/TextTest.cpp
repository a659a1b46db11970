/*
 * Tests UTF-8 text: changes of case outside ASCII, counting, and broken input.
 */
#include <gtest/gtest.h>
#include "engine/core/Text.h"
using namespace engine;

TEST(Text, ChangesCaseBeyondAscii) {
  EXPECT_EQ(ToUpper("große Straße, ёлка, čaj, ÿ"), "GROßE STRAßE, ЁЛКА, ČAJ, Ÿ");
  // A sigma at the end of a word has its own small letter.
  EXPECT_EQ(ToLower("ÀÉÖ ЖУК ΣΑΣ ΌΎΏ"), "àéö жук σασ όύώ");
  EXPECT_EQ(ToUpper("όύώ"), "ΌΎΏ");
  EXPECT_TRUE(EqualIgnoringCase("Žluť", "ŽLUŤ"));
}

TEST(Text, CountsCharactersInsteadOfBytes) { EXPECT_EQ(CountCharacters("日本"), 2); }

TEST(Text, InvalidBytesBecomeAReplacementCharacter) {
  std::string_view text = "\xE6\x97x";  // the beginning of a character, then x
  // Both stray bytes are taken as one character, and the x survives.
  EXPECT_EQ(TakeCharacter(text), 0xFFFDu);
  EXPECT_EQ(text, "x");
}
