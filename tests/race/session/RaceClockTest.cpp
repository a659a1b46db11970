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

namespace {
struct Checkpoints : testing::Test {
  RaceBench bench;
  const Ref<KovraEngine::TrackPiece> checkpoint = SceneObject::Create("checkpoint")->Add<KovraEngine::TrackPiece>();
  Checkpoints() { bench.AddPlayer("civic"); }
};
}  // namespace

TEST_F(Checkpoints, GiveTime) {
  const float timeLeft = bench.race->TimeLeft();
  bench.race->TriggerCheckpoint(*checkpoint);
  EXPECT_NEAR(bench.race->TimeLeft(), timeLeft + 30, .1f);
}

TEST_F(Checkpoints, GiveLessTimeIfMuchIsLeft) {
  bench.race->AddTime(100);
  const float timeLeft = bench.race->TimeLeft();
  bench.race->TriggerCheckpoint(*checkpoint);
  EXPECT_NEAR(bench.race->TimeLeft(), timeLeft + 15, .1f);
}

TEST_F(Checkpoints, RepairTheCarOnlyIfTheyAreMadeForIt) {
  bench.player->AddHealth(-50);
  const float health = bench.player->Health();
  bench.race->TriggerCheckpoint(*checkpoint);
  EXPECT_FLOAT_EQ(bench.player->Health(), health);
  checkpoint->isHealthRestoreCheckpoint = true;
  bench.race->TriggerCheckpoint(*checkpoint);
  EXPECT_FLOAT_EQ(bench.player->Health(), health + 20);
}

TEST_F(Checkpoints, GiveIncreasingCashInChainEvents) {
  const Row<DChainEvent> event = Data_Events::ChainEvents().Item(0);
  const auto info = MakeShared<ChainEventInfo>(event);
  Storage::User().ProgressData().AddEventInfo(info);
  event->distanceCheckpointsCash = {100, 150};
  event->SetAsCurrent(event->races[0]);
  std::vector<float> shownCash;
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& message) {
    if (message.eventType == HUD_EVENT_TYPE::bonusCashAwarded) shownCash.push_back(message.eventParam);
  });
  for (int i = 0; i < 3; ++i) bench.race->TriggerCheckpoint(*checkpoint);
  EXPECT_THAT(shownCash, testing::ElementsAre(100, 150, 150));
  EXPECT_EQ(info->CashEarned(), 400);
}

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
  EXPECT_NEAR(shownDistance, 400, 5);  // the finish is 500 m from the start
  EXPECT_NEAR(shownTime, .5f, .05f);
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
