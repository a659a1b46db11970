// Formats and translations of the texts in the data sheets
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
// Returns the pattern of a list of that many items, separated by commas.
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
    Rows<DCopy> rows;
    const char* format;
    std::string pattern;
  } sheets[] = {
      {Data_UI::Character().As<DCopy>(), "name|role", Parts({plain, plain})},
      {Data_UI::HotTips().As<DCopy>(), "title|body", Parts({plain, withBoth})},
      {Data_UI::SeriesDialogue().As<DCopy>(), "line|button", Parts({withTags, plain})},
      {Data_UI::RaceConvoPopup().As<DCopy>(), "title|body|button",
          Parts({withPlaceholders, withTags, OrNothing(withPlaceholders)})},
      {Data_UI::ConvoPopup().As<DCopy>(), "title|body|button",
          Parts({OrNothing(withPlaceholders), withTags, OrNothing(withPlaceholders)})},
      {Data_UI::TutorialPopup().As<DCopy>(), "title|body|button, or nothing",
          OrNothing(Parts({OrNothing(withPlaceholders), withTags, OrNothing(withPlaceholders)}))},
      {Data_UI::CarChallengeConvoPopup().As<DCopy>(), "title|body|", Parts({withPlaceholders, withTags, ""})},
      {Data_UI::MessagePopup().As<DCopy>(), "title|body|confirm|cancel|other",
          Parts({withPlaceholders, withBoth, OrNothing(plain), OrNothing(plain), OrNothing(plain)})},
      {Data_UI::NotificationsCopy().As<DCopy>(), "title, line feed, body", R"([^|<\n]+\n[^|<\n]+)"},
      {Data_UI::RaceDescriptions().As<DCopy>(), "a plain line", R"([^|<\n]+)"},
      {Data_UI::RaceLoseReasons().As<DCopy>(), "a plain line", R"([^|<{\n]+)"},
      {Data_UI::Countries().As<DCopy>(), "a plain name without blanks around it", R"([^|<{\n, ]([^|<{\n,]*[^|<{\n, ])?)"},
      {Data_UI::LegalCopy().As<DCopy>(), "a paragraph, perhaps a bold one", R"([^|<{\n]*|<b>[^|<{\n]+</b>)"},
      {Data_UI::CreditsCopy().As<DCopy>(), "lines, perhaps under a bold one", R"((<b>[^|<{\n]+</b>)?[^|<{]*)"},
  };
  for (auto& [rows, format, pattern] : sheets) {
    const std::regex expected(pattern);
    for (auto row : rows)
      for (auto& text : Texts(*row)) {
        EXPECT_TRUE(std::regex_match(text, expected)) << "expected " << format << "\n" << row->id << ": " << text;
        EXPECT_EQ(FilledParts(text), FilledParts(row->en)) << "other parts than in English\n" << row->id << ": " << text;
      }
  }
}

// New texts need translations in sheets/languages/. Names and abbreviations are the same in all languages.
TEST(Texts, TextsForPlayersHaveATranslation) {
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
      {"Setup_Ladder_RaceModes", Items(15)},            // one text for each eRaceMode, the daily challenge and endless takedowns
      {"Game_Screen_Unit_(Distance|Speed)", Items(2)},  // metric, imperial
      {"Setup_Versus_LeaguePositionNth", Parts({withBoth, withBoth, withBoth, withBoth})},
      {"Garage_Card_Unlock(AtLevel|Versus)", Parts({withTags, R"([^|]*\{0\}[^|]*)"})},  // the number is in the second line
      {"Garage_Card_Unlock(Default|Hero)", withBoth},
      {"Garage_Card_UnlockSpecialEvent|Setup_Races_Chapter_Reward|Setup_CarRemoval_Header", twoLines},
      {"EventComplete_(Over|Complete|ItsYours)", twoLines}, {"Inline_.*", "<sprite name=\\w+>"},  // images that other texts insert
      {"Garage_|Garage_ChanceToFindIn|Setup_Ladder_Hard", ""},                                    // unused rows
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
  const std::vector<std::string> allLinks{"policy", "terms", "eula"};
  const std::map<std::string, std::vector<std::string>> linksById{
      {"AgeGate_Terms", {"terms", "policy"}}, {"PrivacyTerms_AgreeTerms", allLinks}, {"PrivacyUnderage_Description", allLinks}};
  for (auto row : Data_UI::Copy()) {
    const auto found = linksById.find(row->id);
    const std::vector<std::string> expected = found == linksById.end() ? std::vector<std::string>() : found->second;
    for (auto& text : Texts(*row)) EXPECT_EQ(LinksOf(text), expected) << row->id;
  }
}

// Some sheets refer to a character, others have its id as a text.
static bool IsCharacter(const std::string& id) { return Data_UI::Character().ContainsKey(id); }
static bool IsCharacter(Row<DStoryCharacter> character) { return bool(character); }

// Without a speaker, a popup would have no portrait and no name. Only some steps of the tutorial are meant to have none.
TEST(Texts, ConversationsHaveASpeaker) {
  const auto check = [](const auto& rows) {
    for (auto row : rows) EXPECT_TRUE(IsCharacter(row->storyCharacter)) << row->id;
  };
  check(Data_UI::ConvoPopup());
  check(Data_UI::RaceConvoPopup());
  check(Data_UI::CarChallengeConvoPopup());
  check(Data_UI::SeriesDialogue());
  for (auto tip : Data_UI::HotTips()) EXPECT_TRUE(tip->character) << tip->id;
}

// Each race of the series has its own first line of dialogue. Every other line of dialogue follows exactly one line.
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
  const std::pair<const char*, const char*> sameNames[] = {
      {"AX", "FI"}, {"BV", "NO"}, {"SJ", "NO"}, {"GF", "FR"}, {"WF", "FR"}, {"UM", "US"}, /*two states*/ {"CD", "CG"}};
  for (auto [territory, state] : sameNames)
    EXPECT_EQ(Texts(*countries.Item(territory)), Texts(*countries.Item(state))) << territory;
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
