// Checkpoints of endless races give time, health or cash.
#include <gmock/gmock.h>
#include "game/data/sheets/events/ChainEvents.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/track/TrackPiece.h"
#include "tests/race/RaceBench.h"
using namespace engine;

// The same values as in GameEngineClock.cpp.
static constexpr float checkpointTime = 30, minCheckpointTime = 15;  // s
static constexpr float checkpointHealth = 20;                        // of 100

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
  EXPECT_NEAR(bench.race->TimeLeft(), timeLeft + checkpointTime, .1f);
}

TEST_F(Checkpoints, GiveLessTimeIfMuchIsLeft) {
  bench.race->AddTime(100);
  const float timeLeft = bench.race->TimeLeft();
  bench.race->TriggerCheckpoint(*checkpoint);
  EXPECT_NEAR(bench.race->TimeLeft(), timeLeft + minCheckpointTime, .1f);
}

TEST_F(Checkpoints, RepairTheCarOnlyIfTheyAreMadeForIt) {
  bench.player->AddHealth(-50);
  const float health = bench.player->Health();
  bench.race->TriggerCheckpoint(*checkpoint);
  EXPECT_FLOAT_EQ(bench.player->Health(), health);
  checkpoint->isHealthRestoreCheckpoint = true;
  bench.race->TriggerCheckpoint(*checkpoint);
  EXPECT_FLOAT_EQ(bench.player->Health(), health + checkpointHealth);
}

TEST_F(Checkpoints, GiveIncreasingCashInChainEvents) {
  const Row<DChainEvent> event = Data_Events::ChainEvents().Item(0);  // any event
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
