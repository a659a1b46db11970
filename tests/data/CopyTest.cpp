#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "engine/core/Core.h"
#include "game/data/dialogue/DConvoData.h"
#include "game/data/events/DChainRace.h"
#include "game/data/sheets/events/ChainEventRaces.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/ui/Copy.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/profile/Storage.h"
#include "game/race/modes/DGameMode.h"

using Language = DCopy::eLanguage;
using testing::ElementsAre;

namespace {

void UseLanguage(Language language) {
  DCopy::SetLanguage(language);
  ASSERT_EQ(DCopy::Language(), language);
}

// Runs the check once in each language of the game.
template <class Check> void InEachLanguage(Check check) {
  for (int i = 0; i < int(Language::LENGTH); ++i) {
    SCOPED_TRACE(engine::EnumNames<Language>::Of(Language(i)));
    UseLanguage(Language(i));
    check();
  }
}

const struct {
  Language language;
  std::string DCopy::*text;  // the column of this language
  std::string word;
} translations[] = {
    {Language::en, &DCopy::en, "car"},
    {Language::de, &DCopy::de, "Auto"},
    {Language::es, &DCopy::es, "coche"},
    {Language::fr, &DCopy::fr, "voiture"},
    {Language::it, &DCopy::it, "auto"},
    {Language::pt, &DCopy::pt, "carro"},
    {Language::ru, &DCopy::ru, "машина"},
    {Language::ja, &DCopy::ja, "車"},
    {Language::ko, &DCopy::ko, "차"},
    {Language::zh, &DCopy::zh, "车"},
    {Language::zt, &DCopy::zt, "車"},
};

}  // namespace

// ---- parts, items and placeholders

// "|" separates the parts of a text, such as its title and its description.
TEST(Copy, PartsAreSplitTheSameWayInEachLanguage) {
  DCopy row;
  for (auto& [language, text, word] : translations) row.*text = word + " {0}| 1, 2 |";
  for (auto& [language, text, word] : translations) {
    SCOPED_TRACE(engine::EnumNames<Language>::Of(language));
    UseLanguage(language);
    const std::string end = language == Language::ru ? " " : "";  // in Russian, each text and each part ends in a blank
    EXPECT_EQ(row.Vars(7), word + " 7| 1, 2 |" + end);
    EXPECT_EQ(row.NameSplit(), word + " {0}" + end);
    EXPECT_EQ(row.DescriptionSplit(), "1, 2" + end);
    EXPECT_EQ(row.InGameDisplaySplit(), "");  // the third part is empty; empty parts get no blank
    EXPECT_EQ(row.GetEnglishSplit(0), "car {0}");
  }
}

// "," separates the items of a list.
TEST(Copy, ListsAreSplitTheSameWayInEachLanguage) {
  DCopy list;
  for (auto& [language, text, word] : translations) list.*text = word + ", 2";
  for (auto& [language, text, word] : translations) {
    SCOPED_TRACE(engine::EnumNames<Language>::Of(language));
    UseLanguage(language);
    EXPECT_EQ(list.Item(1), language == Language::ru ? " 2  " : "2");  // Russian items aren't trimmed, and get another blank
    EXPECT_EQ(list.Item(/*missing*/ 5), list.copy());
  }
}

TEST(Copy, TextWithoutPartsIsItsOwnName) {
  DCopy row;
  row.en = " Garage ";
  EXPECT_THAT(row.Split(), ElementsAre(" Garage ", ""));
  EXPECT_EQ(row.NameSplit(), " Garage ");
  EXPECT_EQ(row.DescriptionSplit(), "");
  row.en = " ";  // counts as empty, since that is what an empty Russian text looks like
  EXPECT_EQ(row.NameSplit(), "");
}

TEST(Copy, ListsCanBeConvertedToArrays) {
  EXPECT_THAT(UICopy::General_Rarity()->ToArray(), ElementsAre("Common", "Uncommon", "Rare", "Epic", "Legendary"));
}

TEST(Copy, ValuesReplaceTheirPlaceholders) {
  EXPECT_EQ(DCopy::GetVars("{1} of {0}, {1}", 10, "three"), "three of 10, three");
  EXPECT_EQ(DCopy::GetVars("{0}", "{1}"), "{1}");
  EXPECT_EQ(DCopy::GetVars("{0}"), "{0}");
  for (const char* text : {"{1}", "{", "{0", "{x}", "{-1}"}) EXPECT_THROW(DCopy::GetVars(text, 1), std::invalid_argument) << text;
}

// ---- texts that refer to each other

TEST(Copy, OffersUseTheNameOnTheCardOfTheirEvent) {
  InEachLanguage([] {
    for (const std::string id : {"Daily_Distance", "Daily_Takedown", "Daily_Distance_Siberia", "Daily_Takedown_Siberia"}) {
      const std::string nameOnCard = Data_Gameplay::Challenges().Item(id)->NameSplit();
      EXPECT_THAT(Data_UI::Copy().Item("LeaderboardOffer_" + id)->copy(), testing::StartsWith(nameOnCard));
    }
  });
}

TEST(Copy, DialoguesUseTheNameOnTheCardOfTheirEvent) {
  InEachLanguage([] {
    for (const Row<DChainRace> race : Data_Events::ChainEventRaces()) {
      const Row<DConvoData> speech = DConvoData::FindConversation(race->preRaceConvo);
      if (!speech) continue;
      const std::string nameOnCard = race->gameMode->NameSplit();
      EXPECT_EQ(speech->NameSplit(), nameOnCard) << race->id;
    }
  });
}

// ---- the language of the game

namespace {

// The language of the system, during the lifetime of this object.
struct SystemLanguage {
  explicit SystemLanguage(const char* locale) { setenv("LC_ALL", locale, 1); }
  ~SystemLanguage() { unsetenv("LC_ALL"); }
};

}  // namespace

TEST(Copy, ANewPlayerGetsTheSystemsLanguage) {
  const struct {
    const char* locale;
    Language language;
  } cases[] = {
      {"fr_CA.UTF-8", Language::fr},
      {"zh_CN.UTF-8", Language::zh},
      {"zh_TW", Language::zt},
      {"ja_JP", Language::ja},
      {"en_GB.UTF-8", Language::en},
      {"sv_SE", Language::en},  // the game has no Swedish texts
      {"C", Language::en},
  };
  for (const auto& [locale, language] : cases) {
    Storage::DeleteAll();  // a new player
    const SystemLanguage system(locale);
    DCopy::SetLanguage(DCopy::Language());  // the first start of the game stores the language
    EXPECT_EQ(DCopy::Language(), language) << locale;
  }
}

TEST(Copy, ThePlayersChoiceReplacesTheSystemsLanguage) {
  for (const char* locale : {"en_US", /*not a language of the game*/ "sv_SE"}) {
    Storage::DeleteAll();  // a new player
    const SystemLanguage system(locale);
    DCopy::SetLanguage(Language::ru);
    EXPECT_EQ(DCopy::Language(), Language::ru) << locale;
    EXPECT_FALSE(DCopy::IsSystemLanguageCJK());
    EXPECT_EQ(DCopy::Language(), Language::ru) << "asking for the system's language has undone the choice";
  }
}

TEST(Copy, DevelopersCanCycleThroughTheLanguages) {
  DCopy::SetLanguage(Language::zt);  // the last language
  DCopy::DEBUG_CycleLanguages();
  EXPECT_EQ(DCopy::Language(), Language::en);
}

TEST(Copy, LanguagesHaveNames) {
  EXPECT_EQ(DCopy::GetLanguageName("pt"), "Português");
  EXPECT_EQ(DCopy::GetLanguageNameEnglish("pt"), "Portuguese");
  EXPECT_THAT(DCopy::GetLanguagesArray(), testing::Contains("German - [Deutsch] - [de]"));
}

TEST(Copy, UnknownLanguagesHaveNoName) {
  EXPECT_EQ(DCopy::GetLanguageName("xx"), "xx");
  EXPECT_THROW(DCopy::GetLanguageNameEnglish("xx"), std::invalid_argument);
  EXPECT_THROW(DCopy::GetLanguageNameEnglish("DE"), std::invalid_argument) << "codes are in lower case";
}
