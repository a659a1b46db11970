// Some texts consist of parts, such as a title and a body, separated by "|". Others are lists of items separated by ",".
#include <gtest/gtest.h>
#include <map>
#include <regex>
#include "game/data/sheets/ui/CarChallengeConvoPopup.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/ConvoPopup.h"
#include "game/data/sheets/ui/Copy.h"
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
#include "tests/data/Translations.h"

namespace {

// ---- regular expressions. A part can have tags such as <b>, and placeholders such as {0}.

const std::string plain = "[^|<{]+";
const std::string withTags = "[^|{]+";
const std::string withPlaceholders = "[^|<]+";
const std::string withBoth = "[^|]+";

std::string OrNothing(const std::string& part) { return "(" + part + ")?"; }
std::string Parts(const std::vector<std::string>& parts) {
  std::string joined;
  for (const std::string& part : parts) joined += (joined.empty() ? "" : "\\|") + part;
  return joined;
}
// Matches a list of that many items.
std::string Items(int count) { return "([^,]+,){" + std::to_string(count - 1) + "}[^,]+"; }

// Returns "x|x||" for a title, a body and two missing buttons.
std::string FilledParts(const std::string& text) {
  static const std::regex filled("[^|]+");
  return std::regex_replace(text, filled, "x");
}

// Returns the ids of the links in a text: {"terms"} for "See <link="terms">our terms</link>".
std::vector<std::string> LinksOf(const std::string& text) {
  static const std::regex link("<link=\"(\\w+)\">");
  std::vector<std::string> ids;
  for (std::sregex_iterator i(text.begin(), text.end(), link), end; i != end; ++i) ids.push_back((*i)[1]);
  return ids;
}

}  // namespace

TEST(TextFormats, AreThoseThatCodeExpects) {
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
    for (const Row<DCopy> row : rows) {
      for (const std::string& text : Translations(*row)) {
        SCOPED_TRACE(row->id + ": " + text);
        EXPECT_TRUE(std::regex_match(text, expected)) << "expected " << format;
        EXPECT_EQ(FilledParts(text), FilledParts(row->en)) << "other parts than in English";
      }
    }
  }
}

// The sheet Copy has texts of all formats. This test covers the texts that code splits, or inserts into other texts.
TEST(TextFormats, OfCopyAreThoseThatCodeExpects) {
  const std::string twoLines = Parts({withBoth, withBoth});
  const struct {
    const char* ids;  // a regular expression, too
    std::string format;
  } groups[] = {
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
      {"EventComplete_(Over|Complete|ItsYours)", twoLines},
      // Images that other texts insert
      {"Inline_.*", "<sprite name=\\w+>"},
      // Unused rows
      {"Garage_|Garage_ChanceToFindIn|Setup_Ladder_Hard", ""},
  };
  for (const auto& [ids, format] : groups) {
    const std::regex isInGroup(ids);
    const std::regex expected(format);
    int rowCount = 0;
    for (const Row<DCopy> row : Data_UI::Copy()) {
      if (!std::regex_match(row->id, isInGroup)) continue;
      ++rowCount;
      for (const std::string& text : Translations(*row)) EXPECT_TRUE(std::regex_match(text, expected)) << row->id << ": " << text;
    }
    EXPECT_GT(rowCount, 0) << ids;
  }
}

TEST(TextFormats, LinksAreInTheOrderThatCodeExpects) {
  const std::vector<std::string> allLinks{"policy", "terms", "eula"};
  const std::map<std::string, std::vector<std::string>> linksById{
      {"AgeGate_Terms", {"terms", "policy"}},
      {"PrivacyTerms_AgreeTerms", allLinks},
      {"PrivacyUnderage_Description", allLinks},
  };
  for (const Row<DCopy> row : Data_UI::Copy()) {
    const auto found = linksById.find(row->id);
    const std::vector<std::string> expected = found == linksById.end() ? std::vector<std::string>() : found->second;
    for (const std::string& text : Translations(*row)) EXPECT_EQ(LinksOf(text), expected) << row->id;
  }
}
