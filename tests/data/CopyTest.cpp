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

using L = DCopy::eLanguage;
using testing::ElementsAre;

namespace {

struct SystemLanguage {  // sets the system's language during its lifetime
  explicit SystemLanguage(const char* locale) { setenv("LC_ALL", locale, 1); }
  ~SystemLanguage() { unsetenv("LC_ALL"); }
};

void UseLanguage(L language) {
  DCopy::Language();  // the first call determines the system's language
  DCopy::SetLanguage(language);
  ASSERT_EQ(DCopy::Language(), language);
}

}  // namespace

TEST(Copy, TextsAreSplitTheSameWayInEachLanguage) {
  DCopy row;
  for (auto [text, words] :
      {std::pair(&row.en, "car"), {&row.de, "Auto"}, {&row.es, "coche"}, {&row.fr, "voiture"}, {&row.it, "auto"},
          {&row.pt, "carro"}, {&row.ru, "машина"}, {&row.ja, "車"}, {&row.ko, "차"}, {&row.zh, "车"}, {&row.zt, "車"}})
    *text = std::string(words) + " {0}| 1, 2 |";
  const struct {
    L language;
    const char *text, *name, *description, *item;
  } cases[] = {
      {L::en, "car 7| 1, 2 |", "car {0}", "1, 2", "2 |"}, {L::de, "Auto 7| 1, 2 |", "Auto {0}", "1, 2", "2 |"},
      {L::es, "coche 7| 1, 2 |", "coche {0}", "1, 2", "2 |"}, {L::fr, "voiture 7| 1, 2 |", "voiture {0}", "1, 2", "2 |"},
      {L::it, "auto 7| 1, 2 |", "auto {0}", "1, 2", "2 |"}, {L::pt, "carro 7| 1, 2 |", "carro {0}", "1, 2", "2 |"},
      {L::ja, "車 7| 1, 2 |", "車 {0}", "1, 2", "2 |"}, {L::ko, "차 7| 1, 2 |", "차 {0}", "1, 2", "2 |"},
      {L::zh, "车 7| 1, 2 |", "车 {0}", "1, 2", "2 |"}, {L::zt, "車 7| 1, 2 |", "車 {0}", "1, 2", "2 |"},
      {L::ru, "машина 7| 1, 2 | ", "машина {0} ", "1, 2 ", " 2 |  "},  // in Russian, each part gets a trailing space
  };
  for (auto& c : cases) {
    SCOPED_TRACE(c.text);
    UseLanguage(c.language);
    EXPECT_EQ(row.Vars(7), c.text);
    EXPECT_EQ(row.NameSplit(), c.name);
    EXPECT_EQ(row.DescriptionSplit(), c.description);
    EXPECT_EQ(row.InGameDisplaySplit(), "");
    EXPECT_EQ(row.Item(1), c.item);
    EXPECT_EQ(row.Item(5), row.copy());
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
      EXPECT_EQ(speech ? speech->NameSplit() : race->gameMode->NameSplit(), race->gameMode->NameSplit()) << race->id;
    }
  }
}

TEST(Copy, TextWithoutPartsIsItsOwnName) {
  DCopy row;
  row.en = " Garage ";
  EXPECT_THAT(row.Split(), ElementsAre(" Garage ", ""));
  EXPECT_EQ(row.NameSplit(), " Garage ");
  EXPECT_EQ(row.DescriptionSplit(), "");
  row.en = " ";
  EXPECT_EQ(row.NameSplit(), "");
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
  SystemLanguage english("en_US");
  DCopy::SetLanguage(L::ru);
  EXPECT_FALSE(DCopy::IsSystemLanguageCJK());
  EXPECT_EQ(DCopy::Language(), L::ru) << "asking for the system's language must not undo the player's choice";
  DCopy::SetLanguage(L::zt);
  DCopy::DEBUG_CycleLanguages();
  EXPECT_EQ(DCopy::Language(), L::en);
}

TEST(Copy, LanguagesHaveNamesForPlayers) {
  EXPECT_EQ(DCopy::GetLanguageName("pt"), "Português");
  EXPECT_EQ(DCopy::GetLanguageName("xx"), "xx");
  EXPECT_EQ(DCopy::GetLanguagesArray().at(6), "German - [Deutsch] - [de]");
  EXPECT_THROW(DCopy::GetLanguageNameEnglish("DE"), std::invalid_argument);
}
