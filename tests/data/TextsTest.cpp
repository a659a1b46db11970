#include <gtest/gtest.h>
#include <map>
#include <regex>
#include <set>
#include "game/data/events/DPrize.h"
#include "game/data/sheets/missions/RandomMissions.h"
#include "game/data/sheets/series/SeriesRaces.h"
#include "game/data/sheets/ui/CarChallengeConvoPopup.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/ConvoPopup.h"
#include "game/data/sheets/ui/Copy.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/data/sheets/ui/Copy/News.h"
#include "game/data/sheets/ui/Countries.h"
#include "game/data/sheets/ui/CreditsCopy.h"
#include "game/data/sheets/ui/HotTips.h"
#include "game/data/sheets/ui/LegalCopy.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/data/sheets/ui/NotificationsCopy.h"
#include "game/data/sheets/ui/RaceConvoPopup.h"
#include "game/data/sheets/ui/RaceDescriptions.h"
#include "game/data/sheets/ui/RaceLoseReasons.h"
#include "game/data/sheets/ui/SeriesDialogue.h"
#include "game/data/sheets/ui/TutorialPopup.h"

namespace {

constexpr std::string DCopy::*languages[] = {&DCopy::en, &DCopy::de, &DCopy::es, &DCopy::zh, &DCopy::zt, &DCopy::ja, &DCopy::ko,
    &DCopy::fr, &DCopy::it, &DCopy::pt, &DCopy::ru};

std::vector<std::string> Texts(const DCopy& row) {
  std::vector<std::string> texts;
  for (auto language : languages) texts.push_back(row.*language);
  return texts;
}

// Returns "x|x||" for a title, a body and two missing buttons.
std::string FilledParts(const std::string& text) {
  static const std::regex filled("[^|]+");
  return std::regex_replace(text, filled, "x");
}

// ---- patterns. Code reads the parts of a text between "|", the items of a list between ",".

const std::string plain = "[^|<{]+";            // neither tags such as <b> nor placeholders such as {0}
const std::string withTags = "[^|{]+";          // but no placeholders
const std::string withPlaceholders = "[^|<]+";  // but no tags
const std::string withBoth = "[^|]+";

std::string OrNothing(const std::string& pattern) { return "(" + pattern + ")?"; }
std::string Parts(const std::vector<std::string>& patterns) {
  std::string joined;
  for (const std::string& pattern : patterns) joined += (joined.empty() ? "" : "\\|") + pattern;
  return joined;
}
std::string Items(int count) { return "([^,]+,){" + std::to_string(count - 1) + "}[^,]+"; }

// ---- links

std::vector<std::string> LinksOf(const std::string& text) {
  static const std::regex link("<link=\"(\\w+)\">");
  std::vector<std::string> ids;
  for (std::sregex_iterator i(text.begin(), text.end(), link), end; i != end; ++i) ids.push_back((*i)[1]);
  return ids;
}

}  // namespace

TEST(Texts, EveryTextHasTheFormatThatCodeExpects) {
  const struct {
    const char* sheet;
    Rows<DCopy> rows;
    std::string form;
  } sheets[] = {
      {"Character, name|role", Data_UI::Character().As<DCopy>(), Parts({plain, plain})},
      {"HotTips, title|body", Data_UI::HotTips().As<DCopy>(), Parts({plain, withBoth})},
      {"SeriesDialogue, line|button", Data_UI::SeriesDialogue().As<DCopy>(), Parts({withTags, plain})},
      {"RaceConvoPopup, title|body|button", Data_UI::RaceConvoPopup().As<DCopy>(),
          Parts({withPlaceholders, withTags, OrNothing(withPlaceholders)})},
      {"ConvoPopup, title|body|button", Data_UI::ConvoPopup().As<DCopy>(),
          Parts({OrNothing(withPlaceholders), withTags, OrNothing(withPlaceholders)})},
      {"TutorialPopup, title|body|button or nothing", Data_UI::TutorialPopup().As<DCopy>(),
          OrNothing(Parts({OrNothing(withPlaceholders), withTags, OrNothing(withPlaceholders)}))},
      {"CarChallengeConvoPopup, title|body|", Data_UI::CarChallengeConvoPopup().As<DCopy>(),
          Parts({withPlaceholders, withTags, ""})},
      {"MessagePopup, title|body|confirm|cancel|other", Data_UI::MessagePopup().As<DCopy>(),
          Parts({withPlaceholders, withBoth, OrNothing(plain), OrNothing(plain), OrNothing(plain)})},
      {"NotificationsCopy, title, line feed, body", Data_UI::NotificationsCopy().As<DCopy>(), R"([^|<\n]+\n[^|<\n]+)"},
      {"RaceDescriptions, a plain line", Data_UI::RaceDescriptions().As<DCopy>(), R"([^|<\n]+)"},
      {"RaceLoseReasons, a plain line", Data_UI::RaceLoseReasons().As<DCopy>(), R"([^|<{\n]+)"},
      {"Countries, a plain name without blanks around it", Data_UI::Countries().As<DCopy>(),
          R"([^|<{\n, ]([^|<{\n,]*[^|<{\n, ])?)"},
      {"LegalCopy, a paragraph, perhaps a bold one", Data_UI::LegalCopy().As<DCopy>(), R"([^|<{\n]*|<b>[^|<{\n]+</b>)"},
      {"CreditsCopy, lines, perhaps under a bold one", Data_UI::CreditsCopy().As<DCopy>(), R"((<b>[^|<{\n]+</b>)?[^|<{]*)"},
  };
  for (auto& [sheet, rows, form] : sheets) {
    const std::regex expected(form);
    for (auto row : rows)
      for (auto& text : Texts(*row)) {
        EXPECT_TRUE(std::regex_match(text, expected)) << sheet << "\n" << row->id << ": " << text;
        EXPECT_EQ(FilledParts(text), FilledParts(row->en)) << "other buttons than in English\n" << row->id << ": " << text;
      }
  }
}

// New texts need translations in sheets/languages/. Names and abbreviations are the same in all languages.
TEST(Texts, TextsForPlayersAreTranslated) {
  const std::regex word("[a-z]{3}");
  const std::regex tagOrPlaceholder("<[^>]*>|\\{\\d\\}");
  const std::regex name("Facebook|Google Play|Game Center|Force Touch|@.*|Veltrix Crew Channel");
  const std::regex idForDevelopers("(TEST|HERO_Test|VERSUS_Test)_.*");
  for (const Rows<DCopy>& rows : {Data_UI::Copy().As<DCopy>(), Data_UI::MessagePopup().As<DCopy>(), Data_UI::HotTips().As<DCopy>(),
           Data_UI::ConvoPopup().As<DCopy>(), Data_UI::TutorialPopup().As<DCopy>(), Data_UI::RaceConvoPopup().As<DCopy>(),
           Data_UI::SeriesDialogue().As<DCopy>(), Data_UI::NotificationsCopy().As<DCopy>(), Data_UI::RaceLoseReasons().As<DCopy>(),
           Data_Missions::RandomMissions().As<DCopy>()})
    for (auto row : rows) {
      const bool hasWords = std::regex_search(std::regex_replace(row->en, tagOrPlaceholder, ""), word);
      const bool needsTranslation = hasWords && !std::regex_match(row->en, name) && !std::regex_match(row->id, idForDevelopers);
      const auto texts = Texts(*row);
      const bool isTranslated = std::ranges::any_of(texts, [&](auto& text) { return text != row->en; });
      EXPECT_TRUE(isTranslated || !needsTranslation) << row->id << " is in English everywhere: " << row->en;
    }
}

// Checks the format of texts that the game splits into parts, such as lists whose items have an index, and headlines of two lines.
// Also checks the images that the game inserts into other texts.
TEST(Texts, SplitCopyHasAllItsParts) {
  const std::string twoLines = Parts({withBoth, withBoth});
  const std::pair<const char*, std::string> rows[] = {
      {"General_PositionExtensions", Items(4)},         // 1st, 2nd, 3rd, all others
      {"General_Time_Unit", Items(4)},                  // seconds to days
      {"General_Rarity(_Plural|_Card)?", Items(5)},     // one text for each eRarity
      {"Garage_Categories", Items(5)},                  // one text for each eUpgradeInfoType
      {"Setup_Ladder_RaceModes", Items(15)},            // one text for each eRaceMode, and two more
      {"Game_Screen_Unit_(Distance|Speed)", Items(2)},  // metric, imperial
      {"Setup_Versus_LeaguePositionNth", Parts({withBoth, withBoth, withBoth, withBoth})},
      {"Garage_Card_Unlock(AtLevel|Versus)", Parts({withTags, R"([^|]*\{0\}[^|]*)"})},  // the number is in the second line
      {"Garage_Card_Unlock(Default|Hero)", withBoth},
      {"Garage_Card_UnlockSpecialEvent|Setup_Races_Chapter_Reward|Setup_CarRemoval_Header", twoLines},
      {"EventComplete_(Over|Complete|ItsYours)", twoLines},
      {"Inline_.*", "<sprite name=\\w+>"},
      {"Garage_|Garage_ChanceToFindIn|Setup_Ladder_Hard", /*empty*/ ""},
  };
  for (const auto& [ids, form] : rows) {
    const std::regex wanted(ids), expected(form);
    int found = 0;
    for (auto row : Data_UI::Copy()) {
      if (!std::regex_match(row->id, wanted)) continue;
      ++found;
      for (auto& text : Texts(*row)) EXPECT_TRUE(std::regex_match(text, expected)) << row->id << ": " << text;
    }
    EXPECT_TRUE(found) << ids;
  }
}

TEST(Texts, PrivacyLinksAreInTheOrderThatCodeExpects) {
  const std::vector<std::string> all{"policy", "terms", "eula"};
  const std::map<std::string, std::vector<std::string>> bound{
      {"AgeGate_Terms", {"terms", "policy"}}, {"PrivacyTerms_AgreeTerms", all}, {"PrivacyUnderage_Description", all}};
  for (auto row : Data_UI::Copy()) {
    const auto here = bound.find(row->id);
    for (auto& text : Texts(*row))
      EXPECT_EQ(LinksOf(text), here == bound.end() ? std::vector<std::string>() : here->second) << row->id;
  }
}

// Some sheets refer to a character, others have its id as a text.
static std::string IdOf(const std::string& characterId) { return characterId; }
static std::string IdOf(Row<DStoryCharacter> character) { return character ? character->id : "none"; }

TEST(Texts, ConversationsHaveTheirSpeakers) {
  using Speakers = std::set<std::string>;
  const auto speakers = [](const auto& rows) {
    Speakers ids;
    for (auto row : rows) ids.insert(IdOf(row->storyCharacter));
    return ids;
  };
  EXPECT_EQ(speakers(Data_UI::ConvoPopup()), (Speakers{"Char_Vorlan", "Char_Wrenna"}));
  EXPECT_EQ(speakers(Data_UI::RaceConvoPopup()),
      (Speakers{"Char_Vorlan", "Char_Wrenna", "Char_Dresk", "Char_Bastro", "Char_Zephra", "Char_Calvex"}));
  EXPECT_EQ(speakers(Data_UI::TutorialPopup()), (Speakers{"Char_Wrenna", "Char_Vorlan", "Char_Bastro", "none"}));
  EXPECT_EQ(speakers(Data_UI::CarChallengeConvoPopup()), (Speakers{"Char_Vorlan", "Char_Calvex", "Char_Pindral"}));
  Speakers tipSpeakers;
  for (auto tip : Data_UI::HotTips()) tipSpeakers.insert(tip->character->id);
  EXPECT_EQ(tipSpeakers, (Speakers{"Char_Ivarde", "Char_Wrenna", "Char_Bastro", "Char_Dravin", "Char_Vorlan"}));
  EXPECT_EQ(
      speakers(Data_UI::SeriesDialogue()), (Speakers{"Char_Bastro", "Char_Vorlan", "Char_Wrenna", "Char_Dravin", "Char_Ivarde"}));
}

// Each race of the series has its own first line; every further line follows exactly one other.
TEST(Texts, SeriesDialoguesReachEveryLineOnce) {
  auto& lines = Data_UI::SeriesDialogue();
  std::set<std::string> reached;
  int starts = 0;
  for (auto first : lines) {
    if (!first->id.ends_with("_Start01")) continue;
    ++starts;
    for (auto line = first; line; line = lines.Item(line->nextConvo)) {
      EXPECT_TRUE(reached.insert(line->id).second) << line->id;
      EXPECT_EQ(line->trackShowcaseOverride, first->trackShowcaseOverride) << line->id;
    }
  }
  EXPECT_EQ(starts, Data_Series::SeriesRaces().Length());
  EXPECT_EQ(int(reached.size()), lines.Length());
}

// The C++ function that returns a row is named after the row's id, without the characters that C++ doesn't allow in names, such as
// spaces.
TEST(Texts, RowsWithOddIdsAreFound) {
  EXPECT_EQ(Data_UI::Copy().Item("News_Deeplink_Help Centre"), UICopy::News_Deeplink_HelpCentre());
  auto& challenges = Data_UI::CarChallengeConvoPopup();
  EXPECT_EQ(challenges.Item("HeroGTX Lose_RoundEnd01"), challenges.HeroGTXLose_RoundEnd01());
  EXPECT_EQ(challenges.Item("Hero Iceram_Intro"), challenges.HeroIceram_Intro());
  EXPECT_EQ(challenges.Item("HeroСhallengersrt_Intro"), challenges.Herohallengersrt_Intro()) << "its fifth letter is Cyrillic";
}

TEST(Texts, AnIdFindsTheFirstOfTwoRowsAndTheAccessorWith01TheSecond) {
  const auto check = [](const auto& sheet, const std::string& id, Row<DCopy> second) {
    std::vector<Row<DCopy>> rows;
    for (auto row : sheet)
      if (row->id == id) rows.push_back(row);
    ASSERT_EQ(rows.size(), 2u) << id;
    EXPECT_EQ(Row<DCopy>(sheet.Item(id)), rows[0]) << id;
    EXPECT_EQ(second, rows[1]) << id;
  };
  check(Data_UI::Copy(), "Garage_Upgrade", UICopy::Garage_Upgrade01());
  check(Data_UI::CarChallengeConvoPopup(), "HeroCorvette_Intro", Data_UI::CarChallengeConvoPopup().HeroCorvette_Intro01());
}

TEST(Texts, TerritoriesAreNamedAfterTheStateThatTheyBelongTo) {
  auto& countries = Data_UI::Countries();
  const std::pair<const char*, const char*> same[] = {
      {"AX", "FI"}, {"BV", "NO"}, {"SJ", "NO"}, {"CD", "CG"}, {"GF", "FR"}, {"WF", "FR"}, {"UM", "US"}};
  for (auto [territory, state] : same) EXPECT_EQ(Texts(*countries.Item(territory)), Texts(*countries.Item(state))) << territory;
}

TEST(Texts, RanksHaveTheEndingsOfTheLanguage) {
  const struct {
    DCopy::eLanguage language;
    int rank;
    std::string text;
  } cases[] = {{DCopy::eLanguage::en, 1, "1st"}, {DCopy::eLanguage::en, 12, "12th"}, {DCopy::eLanguage::en, 23, "23rd"},
      {DCopy::eLanguage::en, 111, "111th"}, {DCopy::eLanguage::fr, 1, "1er"}, {DCopy::eLanguage::fr, 51, "51e"}};
  for (const auto& [language, rank, text] : cases) {
    DCopy::SetLanguage(language);
    EXPECT_EQ(DPrize::GetPositionExtension(rank), text);
  }
}
