#include <gtest/gtest.h>
#include "engine/text/Fonts.h"
using namespace engine;

TEST(Fonts, EveryLanguageHasItsCharacters) {
  for (const char* text : {"Red River", "Гонка окончена", "ガレージを開く", "차고 열기", "打开车库", "打開車庫", "¿Qué? Ça, für"})
    for (eFont font : {eFont::Headline, eFont::Body}) EXPECT_TRUE(Fonts::HaveAll(font, false, text)) << text;
  EXPECT_FALSE(Fonts::HaveAll(eFont::Body, false, "\U000F0000"));
}
