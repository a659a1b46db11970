// How a ladder counts and unlocks its races.
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DLadder.h"
#include "tests/World.h"

using engine::Value;

namespace {

constexpr int roundCount = 3, racesPerRound = 4;

// A ladder with rounds. Rounds and races are numbered from 0.
struct Ladders : testing::Test {
  DRace races[roundCount][racesPerRound];
  DLadderRound rounds[roundCount];
  DLadder ladder;

  Ladders() {
    for (int round = 0; round < roundCount; ++round) {
      rounds[round].id = "round" + std::to_string(round);
      for (DRace& race : races[round]) {
        race.id = rounds[round].id + "race" + std::to_string(rounds[round].races.size());
        rounds[round].races.push_back(&race);
      }
      ladder.rounds.push_back(&rounds[round]);
    }
    ladder.Init();
  }
  // id: of a round, or of a ladder without rounds
  static void SetCompletedRaces(const std::string& id, int count) {
    const Value progress = Value::Map{{id, Value::Map{{"progress", count}}}};
    Storage::User().ProgressData().ParseLadderProgress(Value::Map{{"progress", progress}}, /*ladderID=*/"ladder");
  }
  void SetCompletedRaces(const int (&perRound)[roundCount]) {
    for (int round = 0; round < roundCount; ++round) SetCompletedRaces(rounds[round].id, perRound[round]);
  }
};

}  // namespace

TEST_F(Ladders, NumberRacesAcrossAllRounds) {
  DRace& race = races[1][1];
  EXPECT_EQ(ladder.GetRaceCount(), roundCount * racesPerRound);
  EXPECT_EQ(ladder.GetRaceNumber(&race), racesPerRound + 2);
  EXPECT_EQ(ladder.FindRoundForRace(&race), &rounds[1]);
}

TEST_F(Ladders, ProgressFollowsTheCompletedRaces) {
  const struct {
    int completed[roundCount];  // races of each round
    int currentRound;
    int nextRace;  // of the current round; the last one if all races are completed
    bool isComplete = false;
  } cases[] = {
      {.completed = {0, 0, 0}, .currentRound = 0, .nextRace = 0},
      {.completed = {3, 0, 0}, .currentRound = 0, .nextRace = 3},
      {.completed = {4, 0, 0}, .currentRound = 1, .nextRace = 0},
      {.completed = {4, 1, 0}, .currentRound = 1, .nextRace = 1},
      {.completed = {4, 4, 0}, .currentRound = 2, .nextRace = 0},
      {.completed = {4, 4, 4}, .currentRound = 2, .nextRace = 3, .isComplete = true},
  };
  for (const auto& [completed, currentRound, nextRace, isComplete] : cases) {
    SCOPED_TRACE(testing::PrintToString(completed));
    SetCompletedRaces(completed);
    EXPECT_EQ(ladder.GetRacesProgress(), completed[0] + completed[1] + completed[2]);
    EXPECT_EQ(ladder.GetRoundsProgress(), currentRound);
    EXPECT_EQ(ladder.GetNextRound()->GetNextRace(), &races[currentRound][nextRace]);
    EXPECT_EQ(ladder.AreAllRoundsComplete(), isComplete);
  }
}

TEST_F(Ladders, RacesUnlockOneAfterTheOther) {
  SetCompletedRaces({4, 1, 0});
  EXPECT_TRUE(rounds[0].IsRaceUnlocked(&races[0][3])) << "completed races stay unlocked";
  EXPECT_TRUE(rounds[1].IsRaceUnlocked(&races[1][1]));
  EXPECT_FALSE(rounds[1].IsRaceUnlocked(&races[1][2]));
}

TEST_F(Ladders, RoundsUnlockOneAfterTheOther) {
  for (const bool isSecondRoundComplete : {false, true}) {
    SetCompletedRaces({4, isSecondRoundComplete ? 4 : 1, 0});
    EXPECT_EQ(ladder.IsRoundUnlocked(&rounds[2]), isSecondRoundComplete);
    EXPECT_EQ(rounds[2].IsRaceUnlocked(&races[2][0]), isSecondRoundComplete);
  }
}

TEST_F(Ladders, WithoutRoundsRacesAreCompletedInOrder) {
  DLadder event;
  event.id = "event";
  for (DRace& race : races[0]) event.races.push_back(&race);
  SetCompletedRaces(event.id, 2);
  EXPECT_TRUE(event.IsRaceCompleted(&races[0][1]));
  EXPECT_FALSE(event.IsRaceCompleted(&races[0][2]));
}
