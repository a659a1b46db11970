// How a ladder counts and unlocks its races.
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DLadder.h"
#include "tests/World.h"

using engine::Value;

namespace {
// A ladder of three rounds with four races each.
struct Ladders : testing::Test {
  static constexpr int roundCount = 3;
  static constexpr int racesPerRound = 4;
  DRace races[roundCount * racesPerRound];
  DLadderRound rounds[roundCount];
  DLadder ladder;

  Ladders() {
    for (int race = 0; race < roundCount * racesPerRound; ++race) {
      races[race].id = std::to_string(race);
      rounds[race / racesPerRound].races.push_back(&races[race]);
    }
    for (int round = 0; round < roundCount; ++round) {
      rounds[round].id = "round" + std::to_string(round);
      ladder.rounds.push_back(&rounds[round]);
    }
    ladder.Init();
  }
  void SetCompletedRaces(const int (&perRound)[roundCount]) {
    Value::Map progress;
    for (int round = 0; round < roundCount; ++round) progress[rounds[round].id] = Value::Map{{"progress", perRound[round]}};
    Storage::User().ProgressData().ParseLadderProgress(Value::Map{{"progress", progress}}, /*ladderID=*/"ladder");
  }
};
}  // namespace

TEST_F(Ladders, NumberRacesAcrossAllRounds) {
  EXPECT_EQ(ladder.GetRaceCount(), 12);
  EXPECT_EQ(ladder.GetRaceNumber(&races[5]), 6);
  EXPECT_EQ(ladder.FindRoundForRace(&races[5]), &rounds[1]);
}

TEST_F(Ladders, ProgressFollowsTheCompletedRaces) {
  const struct {
    int completed[roundCount];  // races of each round
    int currentRound;
    int nextRace;  // the last race if all races are completed
    bool isComplete;
  } cases[] = {
      {{0, 0, 0}, 0, 0, false},
      {{3, 0, 0}, 0, 3, false},
      {{4, 0, 0}, 1, 4, false},
      {{4, 1, 0}, 1, 5, false},
      {{4, 4, 0}, 2, 8, false},
      {{4, 4, 4}, 2, 11, true},
  };
  for (const auto& [completed, currentRound, nextRace, isComplete] : cases) {
    SCOPED_TRACE(testing::PrintToString(completed));
    SetCompletedRaces(completed);
    EXPECT_EQ(ladder.GetRacesProgress(), completed[0] + completed[1] + completed[2]);
    EXPECT_EQ(ladder.GetRoundsProgress(), currentRound);
    EXPECT_EQ(ladder.GetNextRound()->GetNextRace(), &races[nextRace]);
    EXPECT_EQ(ladder.AreAllRoundsComplete(), isComplete);
  }
}

TEST_F(Ladders, WithoutRoundsRacesAreCompletedInOrder) {
  DLadder event;
  event.id = "event";
  for (int race = 0; race < 3; ++race) event.races.push_back(&races[race]);
  Storage::User().ProgressData().ParseLadderProgress(
      Value::Map{{"progress", Value::Map{{"event", Value::Map{{"progress", 2}}}}}}, /*ladderID=*/"ladder");
  EXPECT_TRUE(event.IsRaceCompleted(&races[1]));
  EXPECT_FALSE(event.IsRaceCompleted(&races[2]));
}

TEST_F(Ladders, RacesAndRoundsUnlockOneAfterTheOther) {
  SetCompletedRaces({4, 1, 0});
  EXPECT_TRUE(rounds[0].IsRaceUnlocked(&races[3]));
  EXPECT_TRUE(rounds[1].IsRaceUnlocked(&races[5]));
  EXPECT_FALSE(rounds[1].IsRaceUnlocked(&races[6]));
  EXPECT_FALSE(rounds[2].IsRaceUnlocked(&races[8]));
  EXPECT_FALSE(ladder.IsRoundUnlocked(&rounds[2]));
  SetCompletedRaces({4, 4, 0});
  EXPECT_TRUE(rounds[2].IsRaceUnlocked(&races[8]));
  EXPECT_TRUE(ladder.IsRoundUnlocked(&rounds[2]));
}
