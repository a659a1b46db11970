/*
 * Checks that the headline and body fonts have the characters of texts in several languages.
 */
#include <gtest/gtest.h>
#include "engine/text/Fonts.h"
using namespace engine;

TEST(Fonts, EveryLanguageHasItsCharacters) {
  for (const char* text : {"Red River", "Гонка окончена", "ガレージを開く", "차고 열기", "打开车库", "打開車庫", "¿Qué? Ça, für"})
    for (const eFont family : {eFont::Headline, eFont::Body}) EXPECT_TRUE(Fonts::HaveAll({.family = family}, text)) << text;
}

TEST(Fonts, ReportMissingCharactersOutsideTags) {
  const std::string missing = "\U000F0000";  // a character for private use
  EXPECT_FALSE(Fonts::HaveAll({}, "a" + missing));
  // The same character is ignored here because it stands between angle brackets.
  EXPECT_TRUE(Fonts::HaveAll({}, "a<" + missing + ">"));
}
