// Streaks, points and cash for takedowns.
#include <gmock/gmock.h>
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/takedowns/EndlessTakedownCashProvider.h"
#include "game/race/takedowns/FuryMode.h"
#include "tests/race/takedowns/TakedownRace.h"

using namespace engine;
using namespace KovraEngine;
using testing::ElementsAre;

namespace {

// A game mode that pays 20 per takedown.
struct FixedCash : ITakedownEventCashProvider {
  bool canEarnCash = true;  // endless takedown races pay up to a limit
  bool CanEarnCash() const override { return canEarnCash; }
  int GetBaseValue(TakedownTargetType) const override { return 20; }
  float GetCashMultiplier(const DTakedown&) const override { return 1.5f; }  // rounded down to 1
};

const TakedownEvent& TakeDownTarget(TakedownRace& race) {
  race.AddRival("skylineR34", {0, 0, 1000})->TakenDown();
  return race.takedowns.back();
}

// Runs the race until `seconds` of game time have passed.
void PassTime(TakedownRace& race, float seconds) {
  const float startTime = Timers::GameTime();
  race.Handling().RefillBoost(0);  // a full meter that isn't used triggers a hint, which nearly stops time
  race.RunUntil([&] { return Timers::GameTime() >= startTime + seconds; });
}

}  // namespace

TEST(TakedownStreak, ContinuesFor7AndAHalfSecondsNotCountingPauses) {
  const struct {
    float secondsSinceLast;
    int streak;  // expected number of takedowns after the first one
  } takedowns[] = {
      {.secondsSinceLast = 0, .streak = 0},
      {.secondsSinceLast = 5, .streak = 1},
      {.secondsSinceLast = 7.4f, .streak = 2},
      {.secondsSinceLast = 7.6f, .streak = 0},
      {.secondsSinceLast = 1, .streak = 1},
  };
  TakedownRace race;
  for (const auto& [secondsSinceLast, streak] : takedowns) {
    PassTime(race, secondsSinceLast);
    race.race->togglePause(PauseSwitch::On);
    race.Run(5);
    race.race->togglePause(PauseSwitch::Off);
    EXPECT_EQ(TakeDownTarget(race).StreakCount, streak) << "after " << secondsSinceLast << " s";
  }
  const TakedownScores& scores = *race.race->TakedownEventManager()->Scores();
  EXPECT_EQ(scores.TotalStreaks(), 3) << "takedowns that continued a streak";
  EXPECT_EQ(scores.BestStreakCount(), 2);
}

TEST(TakedownStreak, EarnsPointsAndCashForEachTakedownAfterTheFirst) {
  const DEndlessTakedown& values = *Data_Gameplay::EndlessTakedown().Default();
  TakedownRace race;
  FixedCash cash;
  race.race->TakedownEventManager()->CashProvider = &cash;
  for (const int streak : {0, 1, 2}) {
    const TakedownEvent& takedown = TakeDownTarget(race);
    EXPECT_EQ(takedown.StreakPoints, streak * values.pointsPerCombo);
    EXPECT_EQ(takedown.TotalCash, 20 + streak * values.cashPerCombo);
  }
  constexpr int pointsPerTakedown = 5 * 20;  // a takedown from behind multiplies the value of 20 by 5
  EXPECT_EQ(race.race->TakedownEventManager()->Scores()->TotalPoints(), 3 * pointsPerTakedown + (1 + 2) * values.pointsPerCombo);

  cash.canEarnCash = false;
  const TakedownEvent& unpaid = TakeDownTarget(race);
  EXPECT_GT(unpaid.StreakPoints, 0);
  EXPECT_EQ(unpaid.StreakCash, 0);
}

TEST(TakedownStreak, DoesNotCountInFuryMode) {
  TakedownRace race;
  race.player->object->Add<Gameplay::EndlessTakedown::FuryMode>()->State().Start(1);
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(TakeDownTarget(race).StreakCount, 0);
    race.Run(.1f);
  }
}

TEST(TakedownCash, DependsOnTheNumberOfPreviousTakedowns) {
  // The current race belongs to a chain event, which pays cash.
  TakedownRace race;
  DEndlessTakedown rules;
  rules.cashStandardTarget = {10, 30};  // cash for the first takedown, and for each further one
  race.rules.endlessTakedownMode = &rules;
  const Row<DChainEvent> event = Data_Events::ChainEvents().Item(0);
  const auto eventInfo = MakeShared<ChainEventInfo>(event);
  Storage::User().ProgressData().AddEventInfo(eventInfo);
  event->SetAsCurrent(event->races[0]);
  Gameplay::EndlessTakedown::EndlessTakedownCashProvider cashProvider;
  race.race->TakedownEventManager()->CashProvider = &cashProvider;

  std::vector<int> cashPerTakedown;
  int totalCash = 0;
  for (int i = 0; i < 3; ++i) {
    const TakedownEvent& takedown = TakeDownTarget(race);
    cashPerTakedown.push_back(takedown.TotalCash - takedown.StreakCash);
    totalCash += takedown.TotalCash;
  }
  EXPECT_THAT(cashPerTakedown, ElementsAre(10, 30, 30));
  EXPECT_EQ(eventInfo->CashEarned(), totalCash);
}
