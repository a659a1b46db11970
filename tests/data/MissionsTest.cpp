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

// ---- missions

TEST(Missions, IdsAreUniqueAcrossTheSheets) {
  std::set<std::string> ids;
  for (auto mission : AllMissions()) EXPECT_TRUE(ids.insert(mission->id).second) << mission->id;
}

TEST(Missions, EveryMissionHasItsTextDialogueAndPanel) {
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
    const eRaceMode mode = mission->race ? mission->race->raceMode : eRaceMode::NULL_;
    const bool hasRaceAmount = mode == eRaceMode::Takedown || mode == eRaceMode::Airtime || mode == eRaceMode::TimeTrial;
    const bool hasAmount = hasRaceAmount || mission->goalRequirementMax > 0;
    EXPECT_TRUE(hasAmount || !showsAmount) << mission->id;
  }
}

TEST(Missions, OnlyConditionalTakedownMissionsHaveATakedownCondition) {
  for (auto mission : AllMissions()) {
    const bool needsCondition = mission->condition == DMission::eGoalCondition::TakedownConditional;
    EXPECT_EQ(bool(mission->takedownCondition), needsCondition) << mission->id;
  }
}

// New missions are easily forgotten in their chapter.
TEST(Missions, EveryMissionOfAChapterIsListedThereOnce) {
  std::set<Row<DMission>> listed;
  for (auto arc : Data_Missions::MissionArcs())
    for (auto chapter : arc->chapters) {
      EXPECT_FALSE(chapter->fillerMissions.empty()) << chapter->id;
      for (const auto& missions : {chapter->storyMissions, chapter->fillerMissions})
        for (auto mission : missions) EXPECT_TRUE(listed.insert(mission).second) << mission->id << " is listed twice";
    }
  for (auto mission : AllMissions()) {
    const bool hasChapter = Data_Missions::MissionArcChapters().ContainsKey(ChapterOf(mission->id));
    EXPECT_EQ(listed.contains(mission), hasChapter) << mission->id;
  }
}

TEST(Missions, ChaptersAndTheirMissionsAreInOrder) {
  const auto fourthChapter = Data_Missions::MissionArcs().Campaign()->chapters.at(3);
  EXPECT_EQ(fourthChapter->storyMissions.at(6), Data_Missions::StoryMissions().Campaign_Chapter04_Mission07());
}

// ---- conversations

TEST(Missions, EveryLineHasASpeechOrADossier) {
  const std::regex speechAndButton(R"([^|]*\|[^|<{]*)");  // "speech|button"
  for (auto line : Data_Missions::MissionDialogue()) {
    EXPECT_TRUE(std::regex_match(line->en, speechAndButton)) << line->id << ": " << line->en;
    const bool isSilent = line->en == "|";
    EXPECT_EQ(isSilent, !line->dossierId.empty()) << line->id << ": only a line that shows a dossier needs no text";
  }
}

TEST(Missions, DossiersAreComplete) {
  for (auto line : Data_Missions::MissionDialogue()) {
    if (line->dossierId.empty()) continue;
    for (std::string field : {"_Alias", "_Status", "_LastSeen", "_Record", "_Activity", "_KnownAssociates"})
      EXPECT_TRUE(Data_Missions::DossierCopy().ContainsKey(line->dossierId + field)) << line->dossierId << field;
  }
}

// If a line could follow two others, lines could form a circle, and the conversation would never end.
TEST(Missions, EveryLineFollowsAtMostOneOther) {
  auto& lines = Data_Missions::MissionDialogue();
  std::set<Row<DMissionDialogue>> followers;
  for (auto line : lines) {
    if (line->nextConvo.empty()) continue;
    auto next = lines.Item(line->nextConvo);
    EXPECT_NE(next, line);
    EXPECT_TRUE(followers.insert(next).second) << next->id << " follows two lines";
    EXPECT_EQ(next->state, line->state) << line->id;
  }
}

TEST(Missions, LinesFormConversations) {
  auto& lines = Data_Missions::MissionDialogue();
  std::vector<std::string> conversation;
  for (auto line = lines.Story_Cerberus5_Win_01(); line; line = lines.Item(line->nextConvo)) conversation.push_back(line->id);
  const std::vector<std::string> expected{
      "Story_Cerberus5_Win_01", "Story_Cerberus5_Win_02", "Story_Cerberus5_Win_03", "Story_Cerberus5_Win_04"};
  EXPECT_EQ(conversation, expected);
}

// Characters address strangers and friends differently.
TEST(Missions, CharactersHaveALineForEveryRelationship) {
  auto& sets = Data_Missions::MissionDialogueSets();
  for (auto set :
      {sets.Vorlan_Generic(), sets.Selvane_Generic(), sets.Wrenna_Generic(), sets.Bastro_Generic(), sets.Dravin_Generic()}) {
    for (auto& list : {set->startDialogue, set->winDialogue}) {
      std::set<DMissionDialogue::eRelationship> relationships;
      for (auto line : list) {
        relationships.insert(line->relationship);
        EXPECT_EQ(line->storyCharacter, set->storyCharacter) << line->id;
      }
      EXPECT_EQ(relationships.size(), 3u) << set->id;
    }
  }
  EXPECT_EQ(sets.Vorlan_Generic()->startDialogue.size(), 6u) << "lines that the sheet lists twice must stay in the list twice";
}

// ---- values that code relies on

TEST(Missions, NamedRowsHaveTheValuesThatCodeExpects) {
  EXPECT_EQ(Data_Missions::MissionRaces().Tutorial_FirstMissionRace()->raceMode, eRaceMode::RaceAI);
  EXPECT_EQ(Data_Missions::MissionPanel().Panel_Wild()->iconColor, engine::Color::Hex(0x2BB3FF));
  EXPECT_EQ(Data_Missions::TutorialMissions().Tutorial_DailyDistance()->goalRequirementMin, 804);  // m, half a mile
  EXPECT_EQ(Data_Missions::MissionArcs().Influencers()->missionsSlotIndex, 1);
  EXPECT_EQ(Data_Missions::Settings().Globals()->totalNumOfMissions, 5);
}

TEST(Missions, AnalyticsIdentifyTutorialRacesByTheirIndex) {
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
