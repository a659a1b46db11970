/*
 * Tests the rules that turn mission rows into playable missions. A race gets its goals from
 * SetMissionParameters, a mission gets its type and difficulty range from Init, and an arc's Init
 * links missions to their story. Most objects are built by hand as local variables that point to
 * each other, so the sheets don't influence those results. The remaining tests look up real rows.
 */
#include "game/data/missions/DMissionArc.h"
#include "game/data/sheets/missions/MissionArcs.h"
#include "game/data/sheets/missions/StoryMissions.h"
#include "game/data/sheets/missions/TutorialMissions.h"
#include "tests/World.h"

// ---- the race of a mission: its goals depend on the mission's difficulty

struct RaceOfAMission : testing::Test {
  static constexpr int seed = 3;
  static constexpr int carPI = 812;
  DMissionRace race;

  RaceOfAMission() {
    // Min and max belong to the lowest and highest difficulty and needn't be in numeric order: a
    // harder race has less time, so its limit falls from 60 to 45.5.
    race.minTakedowns = 4;
    race.maxTakedowns = 10;
    race.minTimeLimit = 60;
    race.maxTimeLimit = 45.5f;
  }
  void SetDifficulty(float difficulty) { race.SetMissionParameters(difficulty, seed, carPI); }
};

// Goals are interpolated, then cut to whole numbers. At difficulty 0.5, takedowns are 4 + 0.5 * 6
// = 7, and the time limit is 60 - 0.5 * 14.5 = 52.75, which becomes 52. A difficulty of 1.5 is
// treated as 1.
TEST_F(RaceOfAMission, HasGoalsBetweenMinAndMax) {
  const struct {
    float difficulty;
    int takedowns;
    float timeLimit;  // s, rounded down
  } cases[] = {
      {0, 4, 60},
      {.5f, 7, 52},
      {1, 10, 45},
      {1.5f, 10, 45},
  };
  for (const auto& [difficulty, takedowns, timeLimit] : cases) {
    SetDifficulty(difficulty);
    EXPECT_EQ(race.requiredTakedowns, takedowns) << difficulty;
    EXPECT_EQ(race.timeLimit, timeLimit) << difficulty;
  }
}

TEST_F(RaceOfAMission, KeepsGoalsWithoutARange) {
  // Air time has no min and max here, so the fixed value must survive the preparation.
  race.requiredAirTime = 9;
  SetDifficulty(.5f);
  EXPECT_EQ(race.requiredAirTime, 9);
}

TEST_F(RaceOfAMission, RoundsTheDamageLimitButNotChances) {
  race.minAIShortcutChance = .2f;
  race.maxAIShortcutChance = .4f;
  race.minDamageLimit = 1.5f;
  race.maxDamageLimit = 4;
  // The chance is halfway between 0.2 and 0.4 and keeps its fraction. The damage limit would be
  // 2.75 and is cut to 2. Rounding a chance in the same way would always turn it into 0.
  SetDifficulty(.5f);
  EXPECT_FLOAT_EQ(race.AIShortcutChance, .3f);
  EXPECT_EQ(race.damageLimit, 2);
}

TEST_F(RaceOfAMission, IsMadeForTheRequestedPerformance) {
  SetDifficulty(.5f);
  EXPECT_EQ(race.IdealPI, carPI);
}

TEST_F(RaceOfAMission, IsPreparedOnceForEachMission) {
  SetDifficulty(0);
  // The value 30 is a marker: calculating the goals again with the same arguments would bring back
  // 60. Values changed after the preparation must therefore survive a repeated call.
  race.timeLimit = 30;
  SetDifficulty(0);
  EXPECT_EQ(race.timeLimit, 30);
}

TEST_F(RaceOfAMission, KnowsItsModeBeforeItIsPrepared) {
  // The fixture has set ranges but no required values yet, so the mode must follow from the ranges
  // alone. One race can have several modes at once.
  EXPECT_TRUE(race.IsModeTakedown());
  EXPECT_TRUE(race.IsModeTimeTrial());
  EXPECT_FALSE(race.HasOpponents());
}

// ---- missions

TEST(MissionRules, WithoutAMaximumAMissionSuitsAnyHigherDifficulty) {
  DMission mission;
  mission.minDifficultyLevel = .3f;
  mission.Init();
  // Init replaces a missing maximum with 1, the top of the scale. The minimum itself belongs to
  // the range.
  EXPECT_EQ(mission.maxDifficultyLevel, 1);
  EXPECT_TRUE(mission.IsWithinDifficultyRange(.3f));
  EXPECT_FALSE(mission.IsWithinDifficultyRange(.2f));
}

TEST(MissionRules, TheColumnsDecideTheTypeOfAMission) {
  DMission mission;
  mission.Init();
  EXPECT_EQ(mission.MissionType, DMission::eMissionType::GoalMission);
  DMissionRace race;
  // The race stays set when gameMode is added below, so the last check also shows that a game mode
  // takes precedence over a race. Init decides anew on each call.
  mission.race = &race;
  mission.Init();
  EXPECT_EQ(mission.MissionType, DMission::eMissionType::RaceMission);
  mission.gameMode = "Daily_Distance";
  mission.Init();
  EXPECT_EQ(mission.MissionType, DMission::eMissionType::GameModeMission);
}

TEST(MissionRules, MissionsAreFoundInAllSheets) {
  const Row<DMission> ofTutorial = Data_Missions::TutorialMissions().Item(0);
  const Row<DMission> ofStory = Data_Missions::StoryMissions().Item(0);
  // The lookup needs only the id, whichever of the two sheets holds the mission. It returns the
  // sheet's own row, not a copy, and null for an unknown id.
  EXPECT_EQ(DMission::GetMission(ofTutorial->id), ofTutorial);
  EXPECT_EQ(DMission::GetMission(ofStory->id), ofStory);
  EXPECT_EQ(DMission::GetMission("no such mission"), nullptr);
}

TEST(MissionRules, MissionsKnowTheirSheet) {
  const Row<DMission> ofTutorial = Data_Missions::TutorialMissions().Item(0);
  EXPECT_TRUE(ofTutorial->IsTutorialMission());
  EXPECT_FALSE(ofTutorial->IsStoryMission());
}

// ---- dialogues, which depend on the relationship between the player and the character

namespace {

// toStranger keeps the relationship that a new line starts with. The tests rely on it being lower
// than Familiar.
struct LinesOfACharacter : testing::Test {
  using Relationship = DMissionDialogue::eRelationship;
  using Lines = std::vector<Row<DMissionDialogue>>;
  DMissionDialogue toStranger;
  DMissionDialogue toFriend;
  DMissionDialogue alsoToFriend;

  LinesOfACharacter() {
    toFriend.relationship = Relationship::Friends;
    alsoToFriend.relationship = Relationship::Friends;
  }
};

}  // namespace

TEST_F(LinesOfACharacter, AreChosenBySeed) {
  const Lines lines{&toStranger, &toFriend, &alsoToFriend};
  std::set<Row<DMissionDialogue>> chosen;
  // Twenty seeds are enough to bring up both lines for friends. Asking twice with one seed must
  // give the same line, so a mission doesn't change its words when it is shown again.
  for (int seed = 0; seed < 20; ++seed) {
    const Row<DMissionDialogue> line = DMissionDialogueSet::GetRandomDialogue(lines, seed, Relationship::Friends);
    EXPECT_EQ(DMissionDialogueSet::GetRandomDialogue(lines, seed, Relationship::Friends), line) << seed;
    chosen.insert(line);
  }
  EXPECT_EQ(chosen, (std::set<Row<DMissionDialogue>>{&toFriend, &alsoToFriend}));
}

TEST_F(LinesOfACharacter, FallBackToTheNextLowerRelationship) {
  // The line for friends comes first, so that falling back to a lower relationship can't be
  // confused with taking the first line.
  const Lines lines{&toFriend, &toStranger};
  EXPECT_EQ(DMissionDialogueSet::GetRandomDialogue(lines, /*seed=*/1, Relationship::Familiar), &toStranger);
}

TEST_F(LinesOfACharacter, FallBackToTheFirstLine) {
  // Nothing suits a stranger and no lower relationship exists. The seed then has no influence: the
  // first line is taken, even though it is meant for friends.
  const Lines lines{&toFriend, &alsoToFriend};
  for (int seed = 0; seed < 20; ++seed)
    EXPECT_EQ(DMissionDialogueSet::GetRandomDialogue(lines, seed, Relationship::Unfamiliar), &toFriend) << seed;
}

TEST_F(LinesOfACharacter, CanBeMissing) {
  EXPECT_EQ(DMissionDialogueSet::GetRandomDialogue({}, /*seed=*/1, Relationship::Friends), nullptr);
}

// ---- stories

TEST(MissionRules, MissionsKnowTheirStory) {
  const Row<DMissionArc> campaign = Data_Missions::MissionArcs().Campaign();
  const Row<DMissionArcChapter> chapter = campaign->chapters.at(1);
  const Row<DMission> mission = chapter->storyMissions.at(0);
  // Missions have pointers back to their arc and chapter, although the lists are kept in the arc
  // and the chapter.
  EXPECT_EQ(mission->missionArc, campaign);
  EXPECT_EQ(mission->missionArcChapter, chapter);
}

TEST(MissionRules, AMissionInTwoStoriesIsReported) {
  DMission mission;
  DMissionArcChapter chapter;
  chapter.storyMissions = {&mission};
  DMissionArc campaign;
  campaign.id = "Campaign";
  campaign.chapters = {&chapter};
  DMissionArcChapter otherChapter;
  otherChapter.fillerMissions = {&mission};
  DMissionArc thief;
  thief.id = "Thief";
  thief.chapters = {&otherChapter};

  // The log must be captured before the first Init, since that is where conflicts are reported.
  world::CapturedLog log;
  campaign.Init();
  // The mission already points to this same arc, so linking it again is no conflict. Only a
  // different arc causes the message, and the later one then takes the mission.
  campaign.Init();  // as when the data sheets are reloaded
  EXPECT_FALSE(log.Has("already belongs"));
  thief.Init();
  EXPECT_TRUE(log.Has("already belongs to arc Campaign but is wanted by arc Thief"));
  EXPECT_EQ(mission.missionArc, &thief);
}
