/*
 * Checks the contents of the mission sheets against the rules that the game expects of them.
 * AllMissions joins the rows of several sheets, so that one loop can test ids, texts and chapters
 * together. Races, chapters and the smaller sheets are walked directly. Many checks compare two
 * conditions for equality, which catches both a missing value and one that has no business being
 * there. The last tests pin single cells whose value or position matters elsewhere.
 */
#include <gtest/gtest.h>
#include <regex>
#include <set>
#include "game/data/sheets/missions/AdaptiveMissionRewards.h"
#include "game/data/sheets/missions/BossMissions.h"
#include "game/data/sheets/missions/FillerMissions.h"
#include "game/data/sheets/missions/MissionArcChapters.h"
#include "game/data/sheets/missions/MissionArcs.h"
#include "game/data/sheets/missions/MissionPanel.h"
#include "game/data/sheets/missions/MissionRaces.h"
#include "game/data/sheets/missions/RandomMissions.h"
#include "game/data/sheets/missions/Settings.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/data/sheets/missions/TakedownMissionCondition.h"
#include "game/data/sheets/missions/TutorialMissionSets.h"
#include "game/data/sheets/missions/TutorialMissions.h"

namespace {

using eRaceMode = DRace::eRaceMode;

// A sheet that isn't added here escapes all tests that loop over this list.
std::vector<Row<DMission>> AllMissions() {
  std::vector<Row<DMission>> missions;
  // The parameter is generic because each sheet has a type of its own.
  auto add = [&](const auto& sheet) {
    for (auto mission : sheet) missions.push_back(mission);
  };
  add(Data_Missions::RandomMissions());
  add(Data_Missions::BossMissions());
  add(Data_Missions::TutorialMissions());
  add(Data_Missions::StoryMissions());
  add(Data_Missions::FillerMissions());
  return missions;
}

// Returns whether the goal has a value: either a fixed one or a range.
bool HasGoal(float fixed, float min, float max) { return fixed > 0 || (min > 0 && max > 0); }

// Returns "Campaign_Chapter04" for "Campaign_Chapter04_Mission07".
std::string ChapterOf(const std::string& missionId) {
  // For "Campaign_Chapter04_Mission07", the chapter starts at 8, and the search from 9 finds the
  // next underscore at 18, where the id is cut. Without "_Chapter", npos + 1 wraps to 0, so the id
  // is cut at its first underscore: "Daily_Distance" gives "Daily". An id without any underscore
  // is returned whole.
  const size_t chapterStart = missionId.find("_Chapter");
  return missionId.substr(0, missionId.find('_', chapterStart + 1));
}

// Survival isn't included: it is won by place too, but its races must not list opponents.
bool IsAgainstRivals(eRaceMode mode) { return mode == eRaceMode::RaceAI || mode == eRaceMode::RaceWildcard; }

}  // namespace

// ---- races

TEST(Missions, RacesHaveTheGoalOfTheirMode) {
  for (auto race : Data_Missions::MissionRaces()) {
    // Adds the race's id to the failures of all checks in this pass.
    SCOPED_TRACE(race->id);
    const eRaceMode mode = race->raceMode;
    // Takedown and air time goals belong to one mode each. A goal in another mode fails as well,
    // because the race would seem to have two modes.
    EXPECT_EQ(HasGoal(race->requiredTakedowns, race->minTakedowns, race->maxTakedowns), mode == eRaceMode::Takedown);
    EXPECT_EQ(HasGoal(race->requiredAirTime, race->minAirTime, race->maxAirTime), mode == eRaceMode::Airtime);
    const bool hasTimeLimit = HasGoal(race->timeLimit, race->minTimeLimit, race->maxTimeLimit);
    // This check goes one way only: a time trial needs a limit, but other modes may have one too.
    EXPECT_TRUE(hasTimeLimit || mode != eRaceMode::TimeTrial);
    const bool isWonByPlace = IsAgainstRivals(mode) || mode == eRaceMode::Survival;
    EXPECT_EQ(race->requiredPlacement, isWonByPlace ? 1 : 0);
  }
}

TEST(Missions, RacesHaveTheOpponentsThatTheirModeNeeds) {
  for (auto race : Data_Missions::MissionRaces()) {
    // In a takedown race, the opponents are the targets, so it needs them although nobody competes
    // for a place.
    const bool needsOpponents = IsAgainstRivals(race->raceMode) || race->raceMode == eRaceMode::Takedown;
    EXPECT_EQ(!race->opponents.empty(), needsOpponents) << race->id;
  }
}

// ---- missions

TEST(Missions, IdsAreUniqueAcrossTheSheets) {
  // Missions are looked up by id alone, without naming the sheet. Of two missions with the same
  // id, one could never be found.
  std::set<std::string> ids;
  for (auto mission : AllMissions()) EXPECT_TRUE(ids.insert(mission->id).second) << mission->id;
}

TEST(Missions, EveryMissionHasItsTextDialogueAndPanel) {
  // One or two bars are allowed. The title may not be empty or contain a placeholder, so
  // "Win|Drive {0} m" passes and "Win {0}|Drive" fails. The objective may be empty.
  const std::regex titleAndDescription(R"([^|{<]+\|[^|]+(\|[^|]*)?)");  // "title|description", perhaps with "|objective"
  for (auto mission : AllMissions()) {
    EXPECT_TRUE(std::regex_match(mission->en, titleAndDescription)) << mission->id << ": " << mission->en;
    EXPECT_TRUE(mission->dialogue) << mission->id;
    EXPECT_TRUE(mission->missionPanel) << mission->id;
  }
}

// A text with a placeholder would show "0 seconds" if its mission had no amount.
TEST(Missions, TextsOnlyShowAnAmountThatTheMissionHas) {
  for (auto mission : AllMissions()) {
    const bool showsAmount = mission->en.find("{0}") != std::string::npos;
    if (!showsAmount) continue;
    // Not every mission has a race. NULL_ stands in for the mode then, and the amount has to come
    // from the mission's own goal.
    const eRaceMode mode = mission->race ? mission->race->raceMode : eRaceMode::NULL_;
    const bool hasRaceAmount = mode == eRaceMode::Takedown || mode == eRaceMode::Airtime || mode == eRaceMode::TimeTrial;
    EXPECT_TRUE(hasRaceAmount || mission->goalRequirementMax > 0) << mission->id;
  }
}

TEST(Missions, OnlyConditionalTakedownMissionsHaveATakedownCondition) {
  for (auto mission : AllMissions()) {
    const bool needsCondition = mission->condition == DMission::eGoalCondition::TakedownConditional;
    EXPECT_EQ(bool(mission->takedownCondition), needsCondition) << mission->id;
  }
}

// The chapters list their missions. It is easy to add a mission and to forget this list.
TEST(Missions, EveryMissionOfAChapterIsListedThereOnce) {
  // One set serves all arcs, so a mission is also caught if two different chapters or arcs list
  // it.
  std::set<Row<DMission>> listed;
  for (auto arc : Data_Missions::MissionArcs())
    for (auto chapter : arc->chapters) {
      for (const auto& missions : {chapter->storyMissions, chapter->fillerMissions})
        for (auto mission : missions) EXPECT_TRUE(listed.insert(mission).second) << mission->id << " is listed twice";
    }
  for (auto mission : AllMissions()) {
    const bool hasChapter = Data_Missions::MissionArcChapters().ContainsKey(ChapterOf(mission->id));
    // The id decides where a mission belongs. One that is named after a chapter must be listed,
    // and one that isn't must not be.
    EXPECT_EQ(listed.contains(mission), hasChapter) << mission->id;
  }
}

// Between its story missions, a chapter offers fillers.
TEST(Missions, EveryChapterHasFillers) {
  for (auto chapter : Data_Missions::MissionArcChapters()) EXPECT_FALSE(chapter->fillerMissions.empty()) << chapter->id;
}

// Their ids are numbered.
TEST(Missions, ChaptersAndTheirMissionsAreInOrder) {
  // Ids are compared as text, which fits the numbers only while they have leading zeros:
  // "Mission07" comes before "Mission10", but "Mission7" would come after it.
  const auto idOf = [](const auto& row) { return row->id; };
  for (auto arc : Data_Missions::MissionArcs()) {
    EXPECT_TRUE(std::ranges::is_sorted(arc->chapters, {}, idOf)) << arc->id;
    for (auto chapter : arc->chapters) EXPECT_TRUE(std::ranges::is_sorted(chapter->storyMissions, {}, idOf)) << chapter->id;
  }
}

// ---- other sheets

TEST(Missions, CellsAreReadExactly) {
  // These cells cover different kinds of values: an enumeration, a color and whole numbers. They
  // are copied from the sheets and must follow when a cell is changed on purpose.
  EXPECT_EQ(Data_Missions::MissionRaces().Tutorial_FirstMissionRace()->raceMode, eRaceMode::RaceAI);
  EXPECT_EQ(Data_Missions::MissionPanel().Panel_Wild()->iconColor, engine::Color::Hex(0x2BB3FF));
  EXPECT_EQ(Data_Missions::TutorialMissions().Tutorial_DailyDistance()->goalRequirementMin, 804);  // m, half a mile
  EXPECT_EQ(Data_Missions::MissionArcs().Influencers()->missionsSlotIndex, 1);
  EXPECT_EQ(Data_Missions::Settings().Globals()->totalNumOfMissions, 5);
}

TEST(Missions, AnalyticsIdentifyTutorialRacesByTheirIndex) {
  // The index selects the name, so moving a race within its set would report it under another
  // name.
  EXPECT_EQ(Data_Missions::TutorialMissionSets().Set_Version2()->ftueRaces.at(4), "Versus2");
  EXPECT_EQ(Data_Missions::TutorialMissionSets().Set_Tobrel()->ftueRaces.at(7), "Daily Takedown");
}

TEST(Missions, AdaptiveRewardsAreInTheOrderOfTheUpgradeLevel) {
  // Levels count from 1 and rows from 0, so level 1 must be in row 0. This order allows a reward
  // to be fetched by its level without a search.
  for (auto reward : Data_Missions::AdaptiveMissionRewards())
    EXPECT_EQ(Data_Missions::AdaptiveMissionRewards().Item(reward->upgradeLevel - 1), reward);
}

TEST(Missions, TakedownConditionsCountSomething) {
  // One of the three criteria is enough. With none, nothing would say which takedowns the mission
  // is about.
  for (auto condition : Data_Missions::TakedownMissionCondition())
    EXPECT_TRUE(!condition->styleType.empty() || !condition->targetType.empty() || condition->furyModeRequired)
        << condition->id << " counts nothing";
}
