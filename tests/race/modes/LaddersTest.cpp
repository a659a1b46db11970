#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DLadder.h"
#include "tests/World.h"

using engine::Value;

TEST(Ladders, ProgressFollowsTheCompletedRaces) {
  DRace races[12];
  DLadderRound rounds[3];
  DLadder ladder;
  for (int i = 0; i < 12; ++i) races[i].id = std::to_string(i);
  for (int i = 0; i < 3; ++i) {
    rounds[i].id = "round" + std::to_string(i);
    for (int k = 0; k < 4; ++k) rounds[i].races.push_back(&races[i * 4 + k]);
    ladder.rounds.push_back(&rounds[i]);
  }
  ladder.Init();
  EXPECT_EQ(ladder.GetRaceCount(), 12);
  EXPECT_EQ(ladder.GetRaceNumber(&races[5]), 6);
  EXPECT_EQ(ladder.FindRoundForRace(&races[5]), &rounds[1]);

  const struct {
    int done[3];
    int round;
    int races;
    int next;
    bool isComplete;
  } cases[] = {{{0, 0, 0}, 0, 0, 0, false}, {{3, 0, 0}, 0, 3, 3, false}, {{4, 0, 0}, 1, 4, 4, false}, {{4, 1, 0}, 1, 5, 5, false},
      {{4, 4, 0}, 2, 8, 8, false}, {{4, 4, 4}, 2, 12, 11, true}};
  for (auto& [done, round, sum, next, isComplete] : cases) {
    SCOPED_TRACE(sum);
    Value::Map progress;
    for (int i = 0; i < 3; ++i) progress[rounds[i].id] = Value::Map{{"progress", done[i]}};
    Storage::User().ProgressData().ParseLadderProgress(Value::Map{{"progress", progress}}, "ladder");
    EXPECT_EQ(ladder.GetRoundsProgress(), round);
    EXPECT_EQ(ladder.GetRacesProgress(), sum);
    EXPECT_EQ(ladder.GetNextRound()->GetNextRace(), &races[next]);
    EXPECT_EQ(ladder.AreAllRoundsComplete(), isComplete);
    EXPECT_EQ(ladder.IsRoundUnlocked(&rounds[2]), round == 2);
    for (int race : {3, 5}) EXPECT_EQ(rounds[race / 4].IsRaceUnlocked(&races[race]), sum >= race);
  }
}
