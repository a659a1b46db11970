// How the game handles the server's answer to the results of a race.
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/EventInfos.h"
#include "tests/profile/RaceEnds.h"
#include "toolkit/framework/UIPopupManager.h"

// A race without any event.
struct PlainRaceEnds : RaceEnds {
  using Reason = ENUM_ServerInvalidationReason;
  static constexpr int64_t muchLater = sessionStart + 1'000'000;  // Unix time, long after the end of the test

  DGameMode mode;
  DRace race;
};

TEST_F(PlainRaceEnds, TheAnswerEndsTheRace) {
  SetUpFinish(&mode, &race);
  Finish(&mode);
  EXPECT_EQ(progress.previousRaceServerID, raceId);
  EXPECT_EQ(progress.currentRaceServerID, "");
}

TEST_F(PlainRaceEnds, TheAnswerContainsTheDamageOfTheCar) {
  const Value damage = Value::Map{{"damage", 30}, {"next", muchLater}, {"changeInterval", 36}};  // "next": when the repair begins
  Answer("raceEnd", Value::Map{{"carDamage", damage}});
  mode.SelectCar(car);
  SetUpFinish(&mode, &race);
  Finish(&mode);
  EXPECT_FLOAT_EQ(car->Damage(), .3f);
}

TEST_F(PlainRaceEnds, TheServerCanVoidAWin) {
  const struct {
    Value::Map answer;
    Reason reason;  // None: the win counts
  } cases[] = {
      {.answer = {}, .reason = Reason::None},
      {.answer = {{"won", 1}}, .reason = Reason::None},
      {.answer = {{"won", 0}}, .reason = Reason::Unknown},
      {.answer = {{"won", 1}, {"error", int(Reason::Takedown)}}, .reason = Reason::Takedown},
  };
  for (auto& [answer, reason] : cases) {
    SCOPED_TRACE(engine::WriteJson(answer));
    Answer("raceEnd", answer);
    SetUpFinish(&mode, &race);
    EXPECT_EQ(SendResults(&mode), ErrorCode::SUCCESS);

    const bool isValid = reason == Reason::None;
    EXPECT_EQ(LevelGoalCheck::ServerInvalidationReason(), reason);
    EXPECT_EQ(LevelGoalCheck::DidWinRace(), isValid);
    EXPECT_EQ(progress.wasLastRaceFirstWin, isValid);
  }
}

TEST_F(PlainRaceEnds, AnErrorVoidsAWinUnlessTheServerItselfHasFailed) {
  const std::pair<int, Reason> cases[] = {
      {ErrorCode::EVENT_NO_ROUND_SET, Reason::UnhandledError},      // the event is over
      {ErrorCode::RACE_PAST_GRACE_PERIOD, Reason::UnhandledError},  // the results have come too late
      {ErrorCode::UNKNOWN_ERROR, Reason::None},                     // the server has failed, so the game will send them again
  };
  for (auto& [error, reason] : cases) {
    SCOPED_TRACE(error);
    Refuse("raceEnd", error);
    SetUpFinish(&mode, &race);
    EXPECT_EQ(SendResults(&mode), error);
    EXPECT_EQ(LevelGoalCheck::ServerInvalidationReason(), reason);
    EXPECT_EQ(LevelGoalCheck::DidWinRace(), reason == Reason::None);
    UIPopupManager::CloseAllActivePopups();
  }
}

// ---- daily runs

TEST_F(RaceEnds, TheAnswerToADailyRunContainsItsLeaders) {
  const Row<DChallenge> daily = Data_Gameplay::Challenges().Daily_Distance();
  const auto today = engine::MakeShared<ChallengeInfo>(daily);
  progress.AddEventInfo(today);
  Answer("raceEnd", R"({"leaderboard": [{"userID": 5, "name": "Ada"}]})");
  SetUpFinish(daily, daily->races[0]);
  Finish(daily);
  ASSERT_TRUE(today->TopPlayers()[0]);
  EXPECT_EQ(today->TopPlayers()[0]->UserName(), "Ada");
}

TEST_F(RaceEnds, ALateDailyRunIsInvalidEvenIfLost) {
  const Row<DChallenge> daily = Data_Gameplay::Challenges().Daily_Distance();
  Refuse("raceEnd", ErrorCode::RACE_PAST_GRACE_PERIOD);
  SetUpFinish(daily, daily->races[0], RaceResult::Failed);
  SendResults(daily);
  EXPECT_FALSE(LevelGoalCheck::IsVailid());
}

// ---- skipped races

// The server refuses the old price, since the player has also skipped races on another device.
TEST_F(PlainRaceEnds, ARefusedSkipUpdatesItsPrice) {
  Refuse("raceSkip", ErrorCode::RACE_SKIP_OUT_OF_SYNC);
  const Value twoSkipsUsed = Value::Map{{"next", muchLater}, {"freeAvailable", 0}, {"numberUsed", 2}};
  Answer("raceGetSkipCount", Value::Map{{"skipDetails", twoSkipsUsed}});
  race.gameMode = &mode;
  ASSERT_EQ(progress.SkipCost(), 0) << "the first skip is free";

  const int error = AwaitAnswer([&](auto callback) { progress.SpendRaceSkip(&race, callback); });
  EXPECT_EQ(error, ErrorCode::RACE_SKIP_OUT_OF_SYNC);
  constexpr int priceAfterTwoSkips = 15;  // gold
  EXPECT_EQ(progress.SkipCost(), priceAfterTwoSkips);
}
