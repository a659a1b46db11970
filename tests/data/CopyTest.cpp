#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <map>
#include "engine/core/Core.h"
#include "game/data/dialogue/DConvoData.h"
#include "game/data/events/DChainRace.h"
#include "game/data/sheets/events/ChainEventRaces.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/ui/Copy.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/profile/Storage.h"
#include "game/race/modes/DGameMode.h"

using L = DCopy::eLanguage;
using testing::ElementsAre;

namespace {

struct SystemLanguage {  // sets the system's language during its lifetime
  explicit SystemLanguage(const char* locale) { setenv("LC_ALL", locale, 1); }
  ~SystemLanguage() { unsetenv("LC_ALL"); }
};

void UseLanguage(L language) {
  DCopy::SetLanguage(language);
  ASSERT_EQ(DCopy::Language(), language);
}

}  // namespace

// "|" separates the parts of a text, such as its title and its description; "," separates the items of a list.
TEST(Copy, TextsAreSplitTheSameWayInEachLanguage) {
  const std::map<L, std::string> words{{L::en, "car"}, {L::de, "Auto"}, {L::es, "coche"}, {L::fr, "voiture"}, {L::it, "auto"},
      {L::pt, "carro"}, {L::ru, "машина"}, {L::ja, "車"}, {L::ko, "차"}, {L::zh, "车"}, {L::zt, "車"}};
  DCopy row;
  for (auto [text, language] : {std::pair(&row.en, L::en), {&row.de, L::de}, {&row.es, L::es}, {&row.fr, L::fr}, {&row.it, L::it},
           {&row.pt, L::pt}, {&row.ru, L::ru}, {&row.ja, L::ja}, {&row.ko, L::ko}, {&row.zh, L::zh}, {&row.zt, L::zt}})
    *text = words.at(language) + " {0}| 1, 2 |";
  for (int language = 0; language < int(L::LENGTH); ++language) {
    SCOPED_TRACE(engine::EnumNames<L>::Of(L(language)));
    UseLanguage(L(language));
    const bool isRussian = L(language) == L::ru;
    const std::string end = isRussian ? " " : "";  // in Russian, each text and each part ends in a blank
    const std::string word = words.at(L(language));
    EXPECT_EQ(row.Vars(7), word + " 7| 1, 2 |" + end);
    EXPECT_EQ(row.NameSplit(), word + " {0}" + end);
    EXPECT_EQ(row.DescriptionSplit(), "1, 2" + end);
    EXPECT_EQ(row.InGameDisplaySplit(), "");  // the third part

    constexpr int lastItem = 1, missingItem = 5;
    EXPECT_EQ(row.Item(lastItem), isRussian ? " 2 |  " : "2 |");  // Russian items keep their blanks and get another one
    EXPECT_EQ(row.Item(missingItem), row.copy());                 // the whole text
    EXPECT_EQ(row.GetEnglishSplit(0), "car {0}");
  }
}

TEST(Copy, OffersAndDialoguesUseTheNameOnTheCardOfAnEvent) {
  for (int language = 0; language < int(L::LENGTH); ++language) {
    UseLanguage(L(language));
    for (const std::string id : {"Daily_Distance", "Daily_Takedown", "Daily_Distance_Siberia", "Daily_Takedown_Siberia"})
      EXPECT_THAT(Data_UI::Copy().Item("LeaderboardOffer_" + id)->copy(),
          testing::StartsWith(Data_Gameplay::Challenges().Item(id)->NameSplit()));
    for (const Row<DChainRace> race : Data_Events::ChainEventRaces()) {
      const Row<DConvoData> speech = DConvoData::FindConversation(race->preRaceConvo);
      if (!speech) continue;
      EXPECT_EQ(speech->NameSplit(), race->gameMode->NameSplit()) << race->id;
    }
  }
}

TEST(Copy, TextWithoutPartsIsItsOwnName) {
  DCopy row;
  row.en = " Garage ";
  EXPECT_THAT(row.Split(), ElementsAre(" Garage ", ""));
  EXPECT_EQ(row.NameSplit(), " Garage ");
  EXPECT_EQ(row.DescriptionSplit(), "");
  row.en = " ";  // an empty text in Russian, where each text ends in a blank
  EXPECT_EQ(row.NameSplit(), "");
}

TEST(Copy, ListsAreSplitAtTheirCommas) {
  EXPECT_THAT(UICopy::General_Rarity()->ToArray(), ElementsAre("Common", "Uncommon", "Rare", "Epic", "Legendary"));
}

TEST(Copy, ValuesReplaceTheirPlaceholders) {
  EXPECT_EQ(DCopy::GetVars("{1} of {0}, {1}", 10, "three"), "three of 10, three");
  EXPECT_EQ(DCopy::GetVars("{0}", "{1}"), "{1}");
  EXPECT_EQ(DCopy::GetVars("{0}"), "{0}");
  for (const char* text : {"{1}", "{", "{0", "{x}", "{-1}"}) EXPECT_THROW(DCopy::GetVars(text, 1), std::invalid_argument) << text;
}

TEST(Copy, SystemsLanguageIsUsedUntilThePlayerChooses) {
  const struct {
    const char* locale;
    L language;
  } cases[] = {{"fr_CA.UTF-8", L::fr}, {"zh_CN.UTF-8", L::zh}, {"zh_TW", L::zt}, {"ja_JP", L::ja}, {"en_GB.UTF-8", L::en},
      {"sv_SE", L::en}, {"C", L::en}};
  for (auto& c : cases) {
    Storage::DeleteAll();  // a new player
    SystemLanguage system(c.locale);
    DCopy::SetLanguage(DCopy::Language());  // as at each start of the game
    EXPECT_EQ(DCopy::Language(), c.language) << c.locale;
  }
}

TEST(Copy, ThePlayersChoiceReplacesTheSystemsLanguage) {
  for (const char* locale : {"en_US", /*not a language of the game*/ "sv_SE"}) {
    Storage::DeleteAll();  // a new player
    const SystemLanguage system(locale);
    DCopy::SetLanguage(L::ru);
    EXPECT_EQ(DCopy::Language(), L::ru) << locale;
    EXPECT_FALSE(DCopy::IsSystemLanguageCJK());
    EXPECT_EQ(DCopy::Language(), L::ru) << "asking for the system's language has undone the choice";
  }
}

TEST(Copy, DevelopersCanCycleThroughTheLanguages) {
  DCopy::SetLanguage(L::zt);  // the last one
  DCopy::DEBUG_CycleLanguages();
  EXPECT_EQ(DCopy::Language(), L::en);
}

TEST(Copy, LanguagesHaveNamesForPlayers) {
  EXPECT_EQ(DCopy::GetLanguageName("pt"), "Português");
  EXPECT_EQ(DCopy::GetLanguageName("xx"), "xx");
  EXPECT_EQ(DCopy::GetLanguagesArray().at(6), "German - [Deutsch] - [de]");
  EXPECT_THROW(DCopy::GetLanguageNameEnglish("DE"), std::invalid_argument);
}
