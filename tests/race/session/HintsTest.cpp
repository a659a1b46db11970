#include <gtest/gtest.h>
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "tests/race/RaceBench.h"
using namespace engine;
using namespace KovraEngine;

static auto Count(HUD_EVENT_TYPE wanted, int& told) {
  return GameEvents::EngineHUDEventTriggered.Add([=, &told](const EngineHUDEvent& event) { told += event.eventType == wanted; });
}

TEST(Hints, APlayerWhoNeverBoostsIsRemindedOnce) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  int reminders = 0;
  const Subscription subscription = Count(HUD_EVENT_TYPE::tutorial_boostReminder, reminders);
  bench.Handling().RefillBoost(1);
  bench.Run(9);
  EXPECT_EQ(reminders, 0);
  bench.Run(2);
  EXPECT_EQ(reminders, 1);
  int ended = 0;
  const Subscription endSubscription = Count(HUD_EVENT_TYPE::sequenceEnded, ended);
  bench.Run(5);
  EXPECT_LT(Timers::GameTimeScale(), .1f) << "time doesn't slow down for the hint";
  EXPECT_EQ(ended, 0);
  bench.Handling().TriggerBoost();
  bench.Run(1);
  EXPECT_EQ(Timers::GameTimeScale(), 1);
  EXPECT_EQ(ended, 1) << "the hint doesn't end exactly once";
  bench.Handling().RefillBoost(1);
  bench.Run(15);
  EXPECT_EQ(reminders, 1);
}

TEST(Hints, AreNotShownDuringTheFirstLesson) {
  RaceBench bench;
  GameEngine::currentRace = Data_Gameplay::TrainingRaces().Item(0);
  bench.AddPlayer("skylineR34");
  int reminders = 0;
  const Subscription subscription = Count(HUD_EVENT_TYPE::tutorial_boostReminder, reminders);
  bench.Handling().RefillBoost(1);
  bench.Run(12);
  EXPECT_EQ(reminders, 0);
}

TEST(Hints, APlayerWhoKeepsHittingWallsIsToldOnceHowToSteer) {
  RaceBench bench;
  bench.AddPlayer("skylineR34");
  int hintsShown = 0;
  const Subscription subscription = Count(HUD_EVENT_TYPE::tutorial_drivingTrouble, hintsShown);
  DrivingHints hints;
  hints.Begin();
  for (const auto& [pace, crashes, hears] : {std::tuple{.9f, 1.f, 0}, {.2f, 7.f, 1}, {.2f, 7.f, 1}}) {
    for (int second = 0; second < 20; ++second) hints.RateDriving(pace, crashes, 1);
    EXPECT_EQ(hintsShown, hears) << pace;
  }
}

TEST(Hints, PassingTheLastTargetRemindsOfTheBrakes) {
  for (const bool isLast : {false, true}) {
    Reset();
    RaceBench bench;
    bench.RaceForTakedowns(2);
    bench.AddRoad(6000);
    bench.AddPlayer("skylineR34", middling, {0, 0, 1000});
    int reminders = 0;
    const Subscription subscription = Count(HUD_EVENT_TYPE::brake_reminder, reminders);
    bench.AddRival("gtx", {4, 0, 960});
    if (!isLast) bench.AddRival("gtx", {-4, 0, 1200});
    bench.Run(.2f);
    EXPECT_EQ(reminders, int(isLast));
  }
}
