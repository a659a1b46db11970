#include <gtest/gtest.h>
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/track/TrackPiece.h"
#include "tests/race/RaceBench.h"
#include "tests/race/SheetRace.h"
using namespace engine;

TEST(RaceClock, CheckpointsGiveTimeHealthAndIncreasingCash) {
  RaceBench bench;
  bench.AddPlayer("civic");
  const Row<DChainEvent> event = Data_Events::ChainEvents().Item(0);
  const auto earned = MakeShared<ChainEventInfo>(event);
  Storage::User().ProgressData().AddEventInfo(earned);
  event->distanceCheckpointsCash = {100, 150};
  event->SetAsCurrent(event->races[0]);
  const Ref<KovraEngine::TrackPiece> piece = SceneObject::Create("piece")->Add<KovraEngine::TrackPiece>();
  piece->isHealthRestoreCheckpoint = true;
  bench.player->AddHealth(-50);
  const float health = bench.player->Health(), time = bench.race->TimeLeft();
  float shown = 0;  // cash
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::bonusCashAwarded) shown += event.eventParam;
  });
  for (int i = 0; i < 2; ++i) bench.race->TriggerCheckpoint(*piece);
  EXPECT_FLOAT_EQ(bench.player->Health(), health + 40);
  EXPECT_GE(bench.race->TimeLeft(), time + 30);
  EXPECT_EQ(earned->CashEarned(), 250);
  EXPECT_EQ(shown, 250);
  piece->isHealthRestoreCheckpoint = false;
  bench.race->AddTime(100);
  const float much = bench.race->TimeLeft();
  bench.race->TriggerCheckpoint(*piece);
  EXPECT_NEAR(bench.race->TimeLeft(), much + 15, .1f);  // a player with much time left gets less
  EXPECT_FLOAT_EQ(bench.player->Health(), health + 40);
}

TEST(RaceClock, ATimeTrialShowsTimeAndRemainingDistance) {
  RaceBench bench;
  bench.AddRoad(600);
  bench.rules.timeLimit = 60;
  bench.AddPlayer("civic", middling, {0, 0, 100});
  float shown = 0, time = 0;
  Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::increasedProgress) shown = event.eventParam;
    if (event.eventType == HUD_EVENT_TYPE::laptimeUpdate) time = event.eventParam;
  });
  bench.Run(.5f);
  EXPECT_NEAR(shown, 400, 5);
  EXPECT_NEAR(time, .5f, .05f);
}

TEST(RaceClock, ADailyRunAnnouncesANewRecord) {
  SheetRace run(SheetRace::Named("Daily_Distance_Race01"));
  const Row<DGameMode> daily = Data_Gameplay::Challenges().Daily_Distance();
  const auto challenge = MakeShared<ChallengeInfo>(daily);
  challenge->UpdateYourPlayerLeaderboardData(Value::Map{{"scoreDetails", Value::Map{{"score", 150}}}});
  Storage::User().ProgressData().AddEventInfo(challenge);
  Storage::User().ProgressData().currentGameMode = daily;
  std::vector<float> records;  // m
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::highscoreUpdate) records.push_back(event.eventParam);
  });
  ASSERT_TRUE(run.StartAndWait());
  world::Play(8);
  ASSERT_FALSE(records.empty());
  EXPECT_NEAR(records.front(), 150, 5);
}

TEST(RaceClock, APauseStopsTheClockAndThenReturnsControl) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  bench.SetSpeed(40);
  const float time = bench.race->TimeElapsed();
  const Vector3 position = bench.Position();
  bench.race->togglePause();
  bench.Run(1);
  EXPECT_EQ(bench.race->TimeElapsed(), time);
  EXPECT_LT(Distance(bench.Position(), position), 3);
  bench.race->togglePause(PauseSwitch::Off);
  bench.Run(.1f);
  EXPECT_GT(bench.race->TimeElapsed(), time);
  EXPECT_TRUE(bench.Hands().InputEnabled);
}
