#include "game/data/missions/DMissionArc.h"
#include "game/data/sheets/missions/MissionArcs.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/data/sheets/missions/TutorialMissions.h"
#include "tests/World.h"

using Relationship = DMissionDialogue::eRelationship;

TEST(MissionRules, DifficultySetsTheGoalsOfAMissionsRace) {
  DMissionRace race;
  race.minTakedowns = 4;
  race.maxTakedowns = 10;
  race.minTimeLimit = 60;
  race.maxTimeLimit = 45.5f;
  race.minAIShortcutChance = .2f;
  race.maxAIShortcutChance = .4f;
  race.minDamageLimit = .5f;
  race.maxDamageLimit = .25f;
  race.requiredAirTime = 9;  // has no range, so it doesn't depend on the difficulty
  EXPECT_TRUE(race.IsModeTakedown());
  EXPECT_FALSE(race.HasOpponents());
  constexpr int seed = 3, carPI = 812;
  const struct {
    float difficulty;
    int takedowns;
    float seconds;  // rounded down
  } cases[] = {{.5f, 7, 52}, {/*above the range*/ 1.5f, 10, 45}, {0, 4, 60}};
  for (auto [difficulty, takedowns, seconds] : cases) {
    race.SetMissionParameters(difficulty, seed, carPI);
    EXPECT_EQ(race.requiredTakedowns, takedowns) << difficulty;
    EXPECT_EQ(race.timeLimit, seconds) << difficulty;
    EXPECT_EQ(race.requiredAirTime, 9) << difficulty;
    EXPECT_EQ(race.IdealPI, carPI) << difficulty;
  }
  // The last difficulty was 0.
  EXPECT_FLOAT_EQ(race.AIShortcutChance, .2f);
  EXPECT_FLOAT_EQ(race.damageLimit, .5f);
  race.timeLimit = 30;
  race.SetMissionParameters(0, seed, carPI);
  EXPECT_EQ(race.timeLimit, 30) << "the same mission again changes nothing";
}

TEST(MissionRules, WithoutAMaximumAMissionSuitsAnyHigherDifficulty) {
  DMission mission;
  mission.minDifficultyLevel = .3f;
  mission.Init();
  EXPECT_EQ(mission.maxDifficultyLevel, 1);
  EXPECT_TRUE(mission.IsWithinDifficultyRange(.3f));
  EXPECT_FALSE(mission.IsWithinDifficultyRange(.2f));
}

TEST(MissionRules, TheColumnsDecideTheTypeOfAMission) {
  DMission mission;
  DMissionRace race;
  mission.Init();
  EXPECT_EQ(mission.MissionType, DMission::eMissionType::GoalMission);
  mission.race = &race;
  mission.Init();
  EXPECT_EQ(mission.MissionType, DMission::eMissionType::RaceMission);
  mission.gameMode = "Daily_Distance";
  mission.Init();
  EXPECT_EQ(mission.MissionType, DMission::eMissionType::GameModeMission);
}

TEST(MissionRules, MissionsAreFoundInAllSheets) {
  const Row<DMission> tutorial = Data_Missions::TutorialMissions().Item(0);
  EXPECT_EQ(DMission::GetMission(tutorial->id), tutorial);
  EXPECT_TRUE(tutorial->IsTutorialMission());
  EXPECT_FALSE(tutorial->IsStoryMission());
  EXPECT_FALSE(DMission::GetMission("no such mission"));
}

TEST(MissionRules, DialoguesDependOnTheRelationshipToThePlayer) {
  DMissionDialogue stranger, friendly, warm;
  friendly.relationship = warm.relationship = Relationship::Friends;
  const std::vector<Row<DMissionDialogue>> lines = {&stranger, &friendly, &warm}, onlyFriends = {&friendly, &warm};
  std::set<DMissionDialogue*> heard;
  for (int seed = 0; seed < 20; ++seed) {
    EXPECT_EQ(DMissionDialogueSet::GetRandomDialogue(lines, seed, Relationship::Familiar), &stranger)
        << "without a line for this relationship, that for the closest lower one is used";
    EXPECT_EQ(DMissionDialogueSet::GetRandomDialogue(onlyFriends, seed, Relationship::Unfamiliar), &friendly)
        << "without a matching line, the first one is used";
    const Row<DMissionDialogue> line = DMissionDialogueSet::GetRandomDialogue(lines, seed, Relationship::Friends);
    EXPECT_EQ(line, DMissionDialogueSet::GetRandomDialogue(lines, seed, Relationship::Friends));
    heard.insert(line);
  }
  EXPECT_EQ(heard, (std::set<DMissionDialogue*>{&friendly, &warm}));
  EXPECT_FALSE(DMissionDialogueSet::GetRandomDialogue({}, 1, Relationship::Friends));
}

TEST(MissionRules, AMissionInTwoStoriesIsReported) {
  world::CapturedLog logged;
  const Row<DMissionArc> campaign = Data_Missions::MissionArcs().Campaign();
  const Row<DMission> mission = campaign->chapters[1]->storyMissions[0];
  EXPECT_EQ(mission->missionArc, campaign);
  EXPECT_EQ(mission->missionArcChapter, campaign->chapters[1]);
  campaign->Init();  // a reload of the data sheets also calls Init
  EXPECT_FALSE(logged.Has("already"));
  DMissionArc thief;
  thief.id = "Thief";
  thief.chapters = {campaign->chapters[1]};
  thief.Init();
  EXPECT_TRUE(logged.Has("already belongs to arc Campaign but is wanted by arc Thief"));
  EXPECT_EQ(mission->missionArc, &thief);
  campaign->Init();  // returns the mission to its campaign, since `thief` is about to be destroyed
}
