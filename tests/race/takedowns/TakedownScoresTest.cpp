// Streaks, points and cash for takedowns.
#include <gmock/gmock.h>
#include <memory>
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

namespace {
struct ScoredRace : testing::Test, TakedownRace {
  using TakedownRace::Run;  // testing::Test has a private function of the same name
  TakedownEvent TakeDownTarget() {
    AddRival("skylineR34", {0, 0, 1000})->TakenDown();
    return takedowns.back();
  }
};
}  // namespace

// ---- streaks

namespace {

// A game mode in which a takedown is worth 20.
struct FixedCash : ITakedownEventCashProvider {
  static constexpr int baseValue = 20;
  bool canEarnCash = true;  // endless takedown races pay up to a limit
  bool CanEarnCash() const override { return canEarnCash; }
  int GetBaseValue(TakedownTargetType) const override { return baseValue; }
  float GetCashMultiplier(const DTakedown&) const override { return 1.5f; }  // the game rounds this down to 1
};

struct TakedownStreak : ScoredRace {
  const DEndlessTakedown& values = *Data_Gameplay::EndlessTakedown().Default();
  FixedCash cash;

  TakedownStreak() { race->TakedownEventManager()->CashProvider = &cash; }

  void PassGameTime(float seconds) {
    const float start = Timers::GameTime();
    Handling().RefillBoost(0);  // a full meter that isn't used triggers a hint, which nearly stops time
    RunUntil([&] { return Timers::GameTime() >= start + seconds; });
  }
  void Pause(float seconds) {
    race->togglePause(PauseSwitch::On);
    Run(seconds);
    race->togglePause(PauseSwitch::Off);
  }
};

}  // namespace

TEST_F(TakedownStreak, ContinuesFor7AndAHalfSecondsNotCountingPauses) {
  const struct {
    float secondsSinceLast;
    int streak;  // expected number of takedowns after the first one
  } cases[] = {
      {.secondsSinceLast = 0, .streak = 0},
      {.secondsSinceLast = 5, .streak = 1},
      {.secondsSinceLast = 7.4f, .streak = 2},
      {.secondsSinceLast = 7.6f, .streak = 0},
      {.secondsSinceLast = 1, .streak = 1},
  };
  for (const auto& [secondsSinceLast, streak] : cases) {
    PassGameTime(secondsSinceLast);
    Pause(5);
    EXPECT_EQ(TakeDownTarget().StreakCount, streak) << "after " << secondsSinceLast << " s";
  }
  const TakedownScores& scores = *race->TakedownEventManager()->Scores();
  EXPECT_EQ(scores.TotalStreaks(), 3) << "takedowns that continued a streak";
  EXPECT_EQ(scores.BestStreakCount(), 2);
}

TEST_F(TakedownStreak, EarnsPointsAndCashForEachTakedownAfterTheFirst) {
  for (const int streak : {0, 1, 2}) {
    const TakedownEvent takedown = TakeDownTarget();
    EXPECT_EQ(takedown.StreakPoints, streak * values.pointsPerCombo);
    EXPECT_EQ(takedown.TotalCash, FixedCash::baseValue + streak * values.cashPerCombo);
  }
}

TEST_F(TakedownStreak, PointsAreAddedToThoseOfTheTakedowns) {
  constexpr int pointsPerTakedown = 5 * FixedCash::baseValue;  // a takedown from behind is worth five times the value
  for (int i = 0; i < 3; ++i) TakeDownTarget();
  EXPECT_EQ(race->TakedownEventManager()->Scores()->TotalPoints(), 3 * pointsPerTakedown + (1 + 2) * values.pointsPerCombo);
}

TEST_F(TakedownStreak, EarnsOnlyPointsOnceTheLimitOfCashIsReached) {
  cash.canEarnCash = false;
  TakeDownTarget();
  const TakedownEvent second = TakeDownTarget();
  EXPECT_GT(second.StreakPoints, 0);
  EXPECT_EQ(second.StreakCash, 0);
}

TEST_F(TakedownStreak, DoesNotCountInFuryMode) {
  player->object->Add<Gameplay::EndlessTakedown::FuryMode>()->State().Start(/*poolPercentageOverride=*/1);
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(TakeDownTarget().StreakCount, 0);
    Run(.1f);
  }
}

// ---- cash

namespace {
// A race of a chain event, which pays cash for takedowns.
struct TakedownCash : ScoredRace {
  using CashProvider = Gameplay::EndlessTakedown::EndlessTakedownCashProvider;
  DEndlessTakedown payment;
  Shared<ChainEventInfo> eventInfo;
  std::unique_ptr<CashProvider> cashProvider;

  TakedownCash() {
    payment.cashStandardTarget = {10, 30};  // for the first takedown, and for each further one
    rules.endlessTakedownMode = &payment;
    const Row<DChainEvent> event = Data_Events::ChainEvents().Item(0);
    eventInfo = MakeShared<ChainEventInfo>(event);
    Storage::User().ProgressData().AddEventInfo(eventInfo);
    event->SetAsCurrent(event->races[0]);
    cashProvider = std::make_unique<CashProvider>();  // reads the current event and its payment
    race->TakedownEventManager()->CashProvider = cashProvider.get();
  }
};
}  // namespace

TEST_F(TakedownCash, DependsOnTheNumberOfPreviousTakedowns) {
  std::vector<int> cash;
  for (int i = 0; i < 3; ++i) {
    const TakedownEvent takedown = TakeDownTarget();
    cash.push_back(takedown.TotalCash - takedown.StreakCash);
  }
  EXPECT_THAT(cash, testing::ElementsAre(10, 30, 30));
}

TEST_F(TakedownCash, IsAddedToTheEventsCash) {
  int total = 0;
  for (int i = 0; i < 3; ++i) total += TakeDownTarget().TotalCash;
  EXPECT_GT(total, 0);
  EXPECT_EQ(eventInfo->CashEarned(), total);
}
