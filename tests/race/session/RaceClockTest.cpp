// The time and distance that a race shows.
#include <gtest/gtest.h>
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "tests/race/RaceBench.h"
#include "tests/race/SheetRace.h"
using namespace engine;

TEST(RaceClock, ATimeTrialShowsTimeAndRemainingDistance) {
  RaceBench bench;
  bench.AddRoad(600);
  bench.rules.timeLimit = 60;
  bench.AddPlayer("civic", middling, {0, 0, 100});
  float shownDistance = 0;  // m
  float shownTime = 0;      // s
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::increasedProgress) shownDistance = event.eventParam;
    if (event.eventType == HUD_EVENT_TYPE::laptimeUpdate) shownTime = event.eventParam;
  });
  bench.Run(.5f);
  EXPECT_NEAR(shownDistance, 400, 5);  // the car stands at 100 m, and the finish is at 500 m
  EXPECT_NEAR(shownTime, .5f, .05f);
}

TEST(RaceClock, ADailyRunAnnouncesANewRecord) {
  constexpr int oldRecord = 150;  // m
  SheetRace run(SheetRace::Named("Daily_Distance_Race01"));
  const Row<DGameMode> daily = Data_Gameplay::Challenges().Daily_Distance();
  const auto challenge = MakeShared<ChallengeInfo>(daily);
  challenge->UpdateYourPlayerLeaderboardData(Value::Map{{"scoreDetails", Value::Map{{"score", oldRecord}}}});
  Storage::User().ProgressData().AddEventInfo(challenge);
  Storage::User().ProgressData().currentGameMode = daily;
  std::vector<float> records;  // m
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::highscoreUpdate) records.push_back(event.eventParam);
  });
  ASSERT_TRUE(run.StartAndWait());
  world::Play(8);  // past the old record
  ASSERT_FALSE(records.empty());
  EXPECT_NEAR(records.front(), oldRecord, 5);
}

TEST(RaceClock, APauseStopsTheClockAndThenReturnsControl) {
  RaceBench bench;
  bench.AddPlayer();
  bench.SetSpeed(40);
  const float time = bench.race->TimeElapsed();
  const Vector3 position = bench.Position();
  bench.race->togglePause(PauseSwitch::On);
  bench.Run(1);
  EXPECT_EQ(bench.race->TimeElapsed(), time);
  EXPECT_LT(Distance(bench.Position(), position), 3);
  bench.race->togglePause(PauseSwitch::Off);
  bench.Run(.1f);
  EXPECT_GT(bench.race->TimeElapsed(), time);
  EXPECT_TRUE(bench.Controls().InputEnabled);
}
