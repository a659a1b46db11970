#include <gtest/gtest.h>
#include <regex>
#include <set>
#include "game/data/sheets/missions/AdaptiveMissionRewards.h"
#include "game/data/sheets/missions/BossMissions.h"
#include "game/data/sheets/missions/DossierCopy.h"
#include "game/data/sheets/missions/FillerMissions.h"
#include "game/data/sheets/missions/MissionArcChapters.h"
#include "game/data/sheets/missions/MissionArcs.h"
#include "game/data/sheets/missions/MissionDialogue.h"
#include "game/data/sheets/missions/MissionDialogueSets.h"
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

std::vector<Row<DMission>> AllMissions() {
  std::vector<Row<DMission>> missions;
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

// "Campaign_Chapter04_Mission07" belongs to the chapter "Campaign_Chapter04".
std::string ChapterOf(const std::string& missionId) {
  const size_t chapterStart = missionId.find("_Chapter");
  return missionId.substr(0, missionId.find('_', chapterStart + 1));
}

}  // namespace

TEST(Missions, EveryRaceCanBeWon) {
  for (auto race : Data_Missions::MissionRaces()) {
    SCOPED_TRACE(race->id);
    const eRaceMode mode = race->raceMode;
    EXPECT_EQ(HasGoal(race->requiredTakedowns, race->minTakedowns, race->maxTakedowns), mode == eRaceMode::Takedown);
    EXPECT_EQ(HasGoal(race->requiredAirTime, race->minAirTime, race->maxAirTime), mode == eRaceMode::Airtime);
    const bool hasTimeLimit = HasGoal(race->timeLimit, race->minTimeLimit, race->maxTimeLimit);
    EXPECT_TRUE(hasTimeLimit || mode != eRaceMode::TimeTrial);

    const bool isAgainstRivals = mode == eRaceMode::RaceAI || mode == eRaceMode::RaceWildcard;
    const bool isWonByPlace = isAgainstRivals || mode == eRaceMode::Survival;
    EXPECT_EQ(race->requiredPlacement, isWonByPlace ? 1 : 0);
    const bool needsOpponents = isAgainstRivals || mode == eRaceMode::Takedown;
    EXPECT_EQ(!race->opponents.empty(), needsOpponents);
  }
}

// A text that shows an amount needs one; otherwise players would read "0 seconds".
TEST(Missions, TextsHaveTheirPartsAndTheirAmount) {
  const std::regex titleAndDescription(R"([^|{<]+\|[^|]+(\|[^|]*)?)");  // "title|description", perhaps with "|objective"
  std::set<std::string> ids;
  for (auto mission : AllMissions()) {
    EXPECT_TRUE(ids.insert(mission->id).second) << mission->id << " is in two sheets";
    EXPECT_TRUE(mission->dialogue) << mission->id;
    EXPECT_TRUE(mission->missionPanel) << mission->id;
    EXPECT_TRUE(std::regex_match(mission->en, titleAndDescription)) << mission->id << ": " << mission->en;
    const bool showsAmount = mission->en.find("{0}") != std::string::npos;
    const eRaceMode mode = mission->race ? mission->race->raceMode : eRaceMode::NULL_;
    const bool hasRaceAmount = mode == eRaceMode::Takedown || mode == eRaceMode::Airtime || mode == eRaceMode::TimeTrial;
    const bool hasAmount = hasRaceAmount || mission->goalRequirementMax > 0;
    EXPECT_TRUE(hasAmount || !showsAmount) << mission->id;
    EXPECT_EQ(mission->condition == DMission::eGoalCondition::TakedownConditional, bool(mission->takedownCondition)) << mission->id;
  }
}

TEST(Missions, ArcsTellTheStoryInOrder) {
  auto& arcs = Data_Missions::MissionArcs();
  std::set<Row<DMission>> listed;
  for (auto arc : arcs) {
    for (auto chapter : arc->chapters) {
      EXPECT_FALSE(chapter->fillerMissions.empty()) << chapter->id;
      for (auto mission : chapter->storyMissions) EXPECT_TRUE(listed.insert(mission).second) << mission->id;
      for (auto mission : chapter->fillerMissions) EXPECT_TRUE(listed.insert(mission).second) << mission->id;
    }
  }
  for (auto mission : AllMissions()) {  // new missions are easily forgotten in their chapter
    const bool hasChapter = Data_Missions::MissionArcChapters().ContainsKey(ChapterOf(mission->id));
    EXPECT_EQ(listed.contains(mission), hasChapter) << mission->id << " isn't among the missions of its chapter";
  }
  EXPECT_EQ(arcs.Campaign()->chapters.at(3)->storyMissions.at(6), Data_Missions::StoryMissions().Campaign_Chapter04_Mission07());
}

TEST(Missions, ConversationsEnd) {
  const std::regex speechAndButton(R"([^|]*\|[^|<{]*)");  // "speech|button"
  auto& lines = Data_Missions::MissionDialogue();
  std::set<Row<DMissionDialogue>> followers;
  for (auto line : lines) {
    EXPECT_TRUE(std::regex_match(line->en, speechAndButton)) << line->id << ": " << line->en;
    const bool isSilent = line->en == "|";
    EXPECT_EQ(isSilent, !line->dossierId.empty()) << line->id << ": only a line that shows a dossier needs no text";
    if (!line->dossierId.empty()) {
      for (std::string field : {"_Alias", "_Status", "_LastSeen", "_Record", "_Activity", "_KnownAssociates"})
        EXPECT_TRUE(Data_Missions::DossierCopy().ContainsKey(line->dossierId + field)) << line->dossierId << field;
    }
    if (line->nextConvo.empty()) continue;
    auto next = lines.Item(line->nextConvo);
    EXPECT_TRUE(followers.insert(next).second) << next->id << " follows two lines";
    EXPECT_EQ(next->state, line->state) << line->id;
    EXPECT_NE(next, line);
  }
  int lineCount = 0;
  for (auto line = lines.Story_Cerberus5_Win_01(); line; line = lines.Item(line->nextConvo)) ++lineCount;
  EXPECT_EQ(lineCount, 4) << "Story_Cerberus5_Win_01 to _04 don't form a conversation";
}

// Characters address strangers and friends differently.
TEST(Missions, CharactersHaveALineForEveryRelationship) {
  auto& sets = Data_Missions::MissionDialogueSets();
  for (auto set :
      {sets.Vorlan_Generic(), sets.Selvane_Generic(), sets.Wrenna_Generic(), sets.Bastro_Generic(), sets.Dravin_Generic()}) {
    for (auto& list : {set->startDialogue, set->winDialogue}) {
      std::set<DMissionDialogue::eRelationship> steps;
      for (auto line : list) {
        steps.insert(line->relationship);
        EXPECT_EQ(line->storyCharacter, set->storyCharacter) << line->id;
      }
      EXPECT_EQ(steps.size(), 3u) << set->id;
    }
  }
  EXPECT_EQ(sets.Vorlan_Generic()->startDialogue.size(), 6u) << "its three lines, twice";
}

TEST(Missions, NamedRowsHaveTheValuesThatCodeExpects) {
  EXPECT_EQ(Data_Missions::MissionRaces().Tutorial_FirstMissionRace()->raceMode, eRaceMode::RaceAI);
  EXPECT_EQ(Data_Missions::MissionPanel().Panel_Wild()->iconColor, engine::Color::Hex(0x2BB3FF));
  EXPECT_EQ(Data_Missions::TutorialMissions().Tutorial_DailyDistance()->goalRequirementMin, 804);  // m, half a mile
  EXPECT_EQ(Data_Missions::MissionArcs().Influencers()->missionsSlotIndex, 1);
  EXPECT_EQ(Data_Missions::Settings().Globals()->totalNumOfMissions, 5);

  // Analytics identify the races of the tutorial by their index in these lists.
  EXPECT_EQ(Data_Missions::TutorialMissionSets().Set_Version2()->ftueRaces.at(4), "Versus2");
  EXPECT_EQ(Data_Missions::TutorialMissionSets().Set_Tobrel()->ftueRaces.at(7), "Daily Takedown");
}

TEST(Missions, AdaptiveRewardsAreInTheOrderOfTheUpgradeLevel) {
  for (auto reward : Data_Missions::AdaptiveMissionRewards())
    EXPECT_EQ(Data_Missions::AdaptiveMissionRewards().Item(reward->upgradeLevel - 1), reward);
}

TEST(Missions, TakedownConditionsCountSomething) {
  for (auto condition : Data_Missions::TakedownMissionCondition())
    EXPECT_TRUE(!condition->styleType.empty() || !condition->targetType.empty() || condition->furyModeRequired)
        << condition->id << " counts nothing";
}
