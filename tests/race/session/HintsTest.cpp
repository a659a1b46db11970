// Hints for players who forget to boost or to brake, or who keep hitting walls.
#include <gtest/gtest.h>
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "tests/race/RaceBench.h"
using namespace engine;
using namespace KovraEngine;

namespace {
// Counts the HUD events of one type.
struct EventCounter {
  explicit EventCounter(HUD_EVENT_TYPE type)
      : subscription(GameEvents::EngineHUDEventTriggered.Add(
            [this, type](const EngineHUDEvent& event) { count += event.eventType == type; })) {}
  int count = 0;
  Subscription subscription;
};
}  // namespace

// The reminder appears after ten seconds with a full meter.
TEST(Hints, APlayerWhoNeverBoostsIsRemindedOnce) {
  RaceBench bench;
  bench.AddPlayer();
  EventCounter reminders(HUD_EVENT_TYPE::tutorial_boostReminder);
  bench.Handling().RefillBoost(1);
  bench.Run(9);
  EXPECT_EQ(reminders.count, 0);
  bench.Run(2);
  EXPECT_EQ(reminders.count, 1);
  bench.Handling().TriggerBoost();
  bench.Run(1);
  bench.Handling().RefillBoost(1);
  bench.Run(15);
  EXPECT_EQ(reminders.count, 1);
}

TEST(Hints, TimeSlowsDownUntilTheRemindedPlayerBoosts) {
  RaceBench bench;
  bench.AddPlayer();
  bench.Handling().RefillBoost(1);
  bench.Run(11);
  EventCounter endedHints(HUD_EVENT_TYPE::sequenceEnded);
  bench.Run(5);
  EXPECT_LT(Timers::GameTimeScale(), .1f);
  EXPECT_EQ(endedHints.count, 0);
  bench.Handling().TriggerBoost();
  bench.Run(1);
  EXPECT_EQ(Timers::GameTimeScale(), 1);
  EXPECT_EQ(endedHints.count, 1);
}

TEST(Hints, AreNotShownDuringTheFirstLesson) {
  RaceBench bench;
  GameEngine::currentRace = Data_Gameplay::TrainingRaces().Item(0);
  bench.AddPlayer();
  EventCounter reminders(HUD_EVENT_TYPE::tutorial_boostReminder);
  bench.Handling().RefillBoost(1);
  bench.Run(12);
  EXPECT_EQ(reminders.count, 0);
}

TEST(Hints, APlayerWhoKeepsHittingWallsIsToldOnceHowToSteer) {
  RaceBench bench;
  bench.AddPlayer();
  EventCounter shownHints(HUD_EVENT_TYPE::tutorial_drivingTrouble);
  DrivingHints hints;
  hints.Begin();
  const auto driveFor20Seconds = [&](float speedRatio, float crashesPerMinute) {
    for (int second = 0; second < 20; ++second) hints.RateDriving(speedRatio, crashesPerMinute, /*time=*/1);
  };
  driveFor20Seconds(/*speedRatio=*/.9f, /*crashesPerMinute=*/1);
  EXPECT_EQ(shownHints.count, 0);
  driveFor20Seconds(/*speedRatio=*/.2f, /*crashesPerMinute=*/7);
  EXPECT_EQ(shownHints.count, 1);
  driveFor20Seconds(/*speedRatio=*/.2f, /*crashesPerMinute=*/7);
  EXPECT_EQ(shownHints.count, 1) << "the hint is shown again";
}

TEST(Hints, PassingTheLastTargetRemindsOfTheBrakes) {
  for (const bool isLast : {false, true}) {
    Reset();
    RaceBench bench;
    bench.RaceForTakedowns(2);
    bench.AddRoad(6000);
    bench.AddPlayerAt({0, 0, 1000});
    EventCounter reminders(HUD_EVENT_TYPE::brake_reminder);
    bench.AddRival("gtx", {4, 0, 960});                 // just behind the player
    if (!isLast) bench.AddRival("gtx", {-4, 0, 1200});  // this rival is still ahead of the player
    bench.Run(.2f);
    EXPECT_EQ(reminders.count, int(isLast));
  }
}
