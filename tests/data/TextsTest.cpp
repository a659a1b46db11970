/*
 * Checks the texts that players read: whether they are translated, whether ranks get the right
 * endings, whether dialogues have speakers and are connected, and whether accessors lead to the
 * intended rows. Most tests go through whole sheets and print the id of a faulty row, so that a
 * new text is covered without a change here. Sheets with different row types are viewed as rows of
 * DCopy where just the texts matter, and are otherwise handled by generic lambdas.
 */
#include <gtest/gtest.h>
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
#include "game/data/sheets/ui/HotTips.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/data/sheets/ui/NotificationsCopy.h"
#include "game/data/sheets/ui/RaceConvoPopup.h"
#include "game/data/sheets/ui/RaceLoseReasons.h"
#include "game/data/sheets/ui/SeriesDialogue.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "tests/data/Translations.h"

// ---- translations

// Names and abbreviations are the same in all languages.
static bool NeedsTranslation(const DCopy& row) {
  static const std::regex idForDevelopers("(TEST|HERO_Test|VERSUS_Test)_.*");
  static const std::regex name("Facebook|Google Play|Game Center|Force Touch|@.*|Veltrix Crew Channel");
  if (std::regex_match(row.id, idForDevelopers) || std::regex_match(row.en, name)) return false;

  // Tags and placeholders are removed first, since the letters in a tag such as <sprite name=gold>
  // would count as a word. Three lower-case letters in a row then make a word: "<b>{0}</b> XP"
  // leaves " XP" and needs no translation, but "Race" contains "ace" and does.
  static const std::regex tagOrPlaceholder("<[^>]*>|\\{\\d\\}");
  static const std::regex word("[a-z]{3}");
  return std::regex_search(std::regex_replace(row.en, tagOrPlaceholder, ""), word);
}

// New texts need translations in sheets/languages/.
TEST(Texts, ForPlayersAreTranslated) {
  const Rows<DCopy> sheets[] = {
      Data_UI::Copy().As<DCopy>(),
      Data_UI::MessagePopup().As<DCopy>(),
      Data_UI::HotTips().As<DCopy>(),
      Data_UI::ConvoPopup().As<DCopy>(),
      Data_UI::TutorialPopup().As<DCopy>(),
      Data_UI::RaceConvoPopup().As<DCopy>(),
      Data_UI::SeriesDialogue().As<DCopy>(),
      Data_UI::NotificationsCopy().As<DCopy>(),
      Data_UI::RaceLoseReasons().As<DCopy>(),
      Data_Missions::RandomMissions().As<DCopy>(),
  };
  for (const Rows<DCopy>& rows : sheets) {
    for (const Row<DCopy> row : rows) {
      if (!NeedsTranslation(*row)) continue;
      // One differing text is enough, so a language that keeps the English words isn't reported as
      // long as another one differs.
      const bool isTranslated = std::ranges::any_of(Translations(*row), [&](auto& text) { return text != row->en; });
      EXPECT_TRUE(isTranslated) << row->id << " is in English everywhere: " << row->en;
    }
  }
}

TEST(Texts, TerritoriesAreNamedAfterTheStateThatTheyBelongTo) {
  auto& countries = Data_UI::Countries();
  const std::pair<const char*, const char*> sameNames[] = {
      {"AX", "FI"}, {"BV", "NO"}, {"SJ", "NO"}, {"GF", "FR"}, {"WF", "FR"}, {"UM", "US"}, /*two states*/ {"CD", "CG"}};
  for (auto [territory, state] : sameNames)
    EXPECT_EQ(Translations(*countries.Item(territory)), Translations(*countries.Item(state))) << territory;
}

TEST(Texts, RanksHaveTheEndingsOfTheLanguage) {
  using Language = DCopy::eLanguage;
  // The English cases cover the exceptions: 12 and 111 end in "th" despite their last digits,
  // because 11 and 12 are irregular, while 23 follows its last digit. In French, 1 has an ending
  // of its own, and 51 doesn't share it.
  const struct {
    Language language;
    int rank;
    std::string text;
  } cases[] = {
      {Language::en, 1, "1st"},
      {Language::en, 12, "12th"},
      {Language::en, 23, "23rd"},
      {Language::en, 111, "111th"},
      {Language::fr, 1, "1er"},
      {Language::fr, 51, "51e"},
  };
  for (const auto& [language, rank, text] : cases) {
    // The language is a global setting that the next call reads, so it has to be set first. After
    // the loop it is still French.
    DCopy::SetLanguage(language);
    EXPECT_EQ(DPrize::GetPositionExtension(rank), text);
  }
}

// ---- dialogues

// Some sheets refer to a character, others have its id as a text.
static bool IsCharacter(const std::string& id) { return Data_UI::Character().ContainsKey(id); }
// With this overload, the generic check below accepts both kinds of sheets, as the type of
// storyCharacter selects the function.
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
  int dialogues = 0;
  for (auto first : lines) {
    if (!first->id.ends_with("_Start01")) continue;
    ++dialogues;
    // The walk ends when Item finds no row for nextConvo. A mistyped id therefore ends a dialogue
    // early, and the lines behind it show up as missing in the last comparison.
    for (auto line = first; line; line = lines.Item(line->nextConvo)) {
      // The insertion fails if the line was reached before, which means that two lines lead to it.
      EXPECT_TRUE(reached.insert(line->id).second) << line->id;
      EXPECT_EQ(line->trackShowcaseOverride, first->trackShowcaseOverride) << line->id;
    }
  }
  EXPECT_EQ(dialogues, Data_Series::SeriesRaces().Length());
  // Together with the check for repeated lines, equal counts prove that no line is left out.
  EXPECT_EQ(int(reached.size()), lines.Length());
}

// ---- access by id. The C++ function that returns a row is named after the row's id.

TEST(Texts, AccessorsLeaveOutCharactersThatAreNotAllowedInNames) {
  EXPECT_EQ(Data_UI::Copy().Item("News_Deeplink_Help Centre"), UICopy::News_Deeplink_HelpCentre());
  auto& challenges = Data_UI::CarChallengeConvoPopup();
  EXPECT_EQ(challenges.Item("HeroGTX Lose_RoundEnd01"), challenges.HeroGTXLose_RoundEnd01());
  EXPECT_EQ(challenges.Item("Hero Iceram_Intro"), challenges.HeroIceram_Intro());
  // The Cyrillic letter looks like a Latin C, but the accessor leaves it out. Typing the id with a
  // Latin C would give a different text, so copy it when you change this line.
  EXPECT_EQ(challenges.Item("HeroСhallengersrt_Intro"), challenges.Herohallengersrt_Intro()) << "its fifth letter is Cyrillic";
}

TEST(Texts, AnIdFindsTheFirstOfTwoRowsAndTheAccessorWith01TheSecond) {
  const auto check = [](const auto& sheet, const std::string& id, Row<DCopy> second) {
    std::vector<Row<DCopy>> rows;
    for (auto row : sheet)
      if (row->id == id) rows.push_back(row);
    // The assertion leaves just the lambda, before rows[1] could be read from a shorter list. Rows
    // are collected in the order of the sheet, so rows[0] is the one that a search by id should
    // find.
    ASSERT_EQ(rows.size(), 2u) << id;
    EXPECT_EQ(Row<DCopy>(sheet.Item(id)), rows[0]) << id;
    EXPECT_EQ(second, rows[1]) << id;
  };
  // Both rows have the id "Garage_Upgrade". The 01 is part of the accessor's name alone, which
  // makes the accessor the way to reach the second row by name.
  check(Data_UI::Copy(), "Garage_Upgrade", UICopy::Garage_Upgrade01());
  check(Data_UI::CarChallengeConvoPopup(), "HeroCorvette_Intro", Data_UI::CarChallengeConvoPopup().HeroCorvette_Intro01());
}
