// Which gauges the race screen shows in each mode of a race, and how they show its goal.
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/race/session/LevelGoalCheck.h"
#include "tests/race/RaceBench.h"
#include "tests/ui/hud/GameHud.h"

using namespace engine;
using namespace world;

// ---- rules that lead to each mode. GameHud has those of endless takedown races.

using SetRules = void (*)(DRace& rules);

// Sets no time limit, yet the expected gauges include the large timer, as endless races are
// recognised by their flag and mode.
static void SetEndlessDistance(DRace& rules) {
  rules.isEndless = true;
  rules.raceMode = DRace::eRaceMode::Distance;
}
// The same race as endless distance except for its game mode, so the mode is what distinguishes
// the two.
static void SetDailyChallenge(DRace& rules) {
  SetEndlessDistance(rules);
  rules.gameMode = Data_Gameplay::Challenges().Daily_Distance();
}
static void SetTakedown(DRace& rules) {
  rules.requiredTakedowns = 3;
  rules.timeLimit = 90;
}
static void SetRivals(DRace& rules) { rules.opponents = {"a"}; }
// Has rivals like an ordinary race, and only its game mode keeps the rank list away.
static void SetChainEvent(DRace& rules) {
  SetRivals(rules);
  rules.gameMode = Data_Events::ChainEvents().Item(0);
}
static void SetAirtime(DRace& rules) { rules.requiredAirTime = 5; }
static void SetDestruction(DRace& rules) { rules.destructionTarget = 9; }
static void SetSurvival(DRace& rules) { rules.raceMode = DRace::eRaceMode::Survival; }
// The limit is the only goal here, so the large timer is expected. Takedown races have a limit
// too, but their goal is the counter and the timer is small.
static void SetTimeTrial(DRace& rules) { rules.timeLimit = 60; }

// ---- gauges of each mode

TEST_F(GameHud, ShowsWhatTheModeOfTheRaceNeeds) {
  // Only gauges in this list are checked. A gauge that a case expects has to be here as well, or
  // the case fails.
  static constexpr const char* gaugesOfSomeModes[] = {"TimerMajor", "TimerMinor", "PBTimer", "ProgressMajor", "ProgressMinor",
      "RacePosition", "TakedownCounter", "TakedownScore", "DistanceScore", "AirtimeCounter", "DestructionCounter", "FuryMode"};
  const struct {
    const char* mode;
    SetRules setRules;
    std::set<std::string> gauges;
  } cases[] = {
      {"endless takedown", &SetEndlessTakedown, {"TimerMajor", "TakedownScore", "FuryMode"}},
      {"endless distance", &SetEndlessDistance, {"TimerMajor", "DistanceScore"}},
      {"takedown", &SetTakedown, {"TakedownCounter", "TimerMinor"}},
      {"airtime", &SetAirtime, {"AirtimeCounter", "TimerMinor", "ProgressMinor"}},
      {"rivals", &SetRivals, {"RacePosition", "TimerMinor", "ProgressMinor"}},
      {"destruction", &SetDestruction, {"DestructionCounter", "TimerMinor"}},
      {"survival", &SetSurvival, {"ProgressMajor", "ProgressMinor", "TimerMinor"}},
      {"time trial", &SetTimeTrial, {"TimerMajor", "ProgressMinor"}},
  };
  for (const auto& [mode, setRules, gauges] : cases) {
    SCOPED_TRACE(mode);
    // Fresh rules for each case, so that a goal of the mode before can't bring up a gauge of its
    // own.
    DRace rules;
    setRules(rules);
    Begin(rules);
    std::set<std::string> shown;
    for (const char* gauge : gaugesOfSomeModes)
      if (IsShown(gauge)) shown.insert(gauge);
    // Comparing sets reports superfluous gauges as well as missing ones.
    EXPECT_EQ(shown, gauges);
    for (const char* gauge : {"Speedo", "BoostBar", "PauseButton"}) EXPECT_TRUE(IsShown(gauge)) << gauge;
  }
}

TEST_F(GameHud, ShowsTheRankListOnlyWherePositionsCount) {
  const struct {
    const char* mode;
    SetRules setRules;
    bool hasRankList;
  } cases[] = {
      {"rivals", &SetRivals, true},
      {"takedown", &SetTakedown, false},
      {"airtime", &SetAirtime, false},
      {"survival", &SetSurvival, false},
      {"time trial", &SetTimeTrial, false},
      {"chain event", &SetChainEvent, false},
      {"daily challenge", &SetDailyChallenge, true},
  };
  // The player and a rival are there in all cases, so a hidden list is due to the mode and not to
  // a lack of cars.
  RaceBench bench;
  bench.AddRoad(1500);
  bench.AddPlayer("gtx");
  bench.AddRival("skylineR34", {0, 0, 60}, {.isTarget = false});
  for (const auto& [mode, setRules, hasRankList] : cases) {
    DRace rules;
    setRules(rules);
    Begin(rules);
    EXPECT_EQ(IsShown("RankList"), hasRankList) << mode;
  }
}

// Cash that the player wins during a race.
struct CashBonuses : GameHud {
  DRace rules;

  // The test fills the rules first. The HUD is made opaque by hand because no intro runs here, and
  // the second gives the bonus time to appear.
  void Win(int cash) {
    Begin(rules);
    hud->CanvasGroup()->SetAlpha(1);  // as after the intro
    SendHudEvent(HUD_EVENT_TYPE::bonusCashAwarded, float(cash));
    Play(1);
  }
};

TEST_F(CashBonuses, AreShown) {
  SetEndlessDistance(rules);
  Win(20);
  EXPECT_THAT(Shown(Find("CashBonus")), testing::HasSubstr("+20"));
}

TEST_F(CashBonuses, AreNotShownInEndlessTakedownRaces) {
  SetEndlessTakedown(rules);
  Win(20);
  // Only the amount must be missing; other text in this gauge would be fine.
  EXPECT_THAT(Shown(Find("CashBonus")), testing::Not(testing::HasSubstr("+20")));
}

TEST_F(GameHud, ASmallTimerShowsTheElapsedTimeOfARaceAgainstRivals) {
  RaceBench bench;
  bench.AddPlayer("gtx");
  SetRivals(bench.rules);
  Begin(bench.rules);
  bench.Run(2.5f);
  // The time is spread over several labels, which are joined here. After 2.5 s it begins with
  // "00:02:", and the fraction is left open because it depends on the exact frame.
  std::string time;
  for (const std::string& part : Texts(Find("TimerMinor"))) time += part;
  EXPECT_THAT(time, testing::StartsWith("00:02:"));
}

// ---- goals

// Gauges that show the current and the required score, such as "02 of 03".
struct GoalGauges : GameHud {
  DRace rules;

  // Joins both labels into one text, so that a single comparison covers the score and its target.
  std::string Goal(const char* gauge) {
    Play(.5);  // some gauges are updated only at intervals
    return TextOf(Find(gauge), "ScoreText") + " of " + TextOf(Find(gauge), "TargetText");
  }
};

TEST_F(GoalGauges, CountTakedowns) {
  SetTakedown(rules);
  Begin(rules);
  // Two of the three required takedowns, so the race isn't won. Both numbers are filled up to two
  // digits.
  for (int takedown = 0; takedown < 2; ++takedown) LevelGoalCheck::RegisterTakedown();
  EXPECT_EQ(Goal("TakedownCounter"), "02 of 03");
}

TEST_F(GoalGauges, MeasureTheTimeInTheAir) {
  SetAirtime(rules);
  Begin(rules);
  SendHudEvent(HUD_EVENT_TYPE::statsUpdate, 2.5f, Row<DStatsTracking>(Data_Gameplay::StatsTracking().AirTime()));
  // The tags are part of the raw text of the labels, which is compared before they are rendered.
  EXPECT_EQ(Goal("AirtimeCounter"), "2.50<sub>s<sub> of 5.00<sub>s<sub>");
}

TEST_F(GoalGauges, CountDestroyedObjects) {
  SetDestruction(rules);
  Begin(rules);
  // The event carries the score together with the target, here the same 9 as in the rules.
  SendHudEvent(HUD_EVENT_TYPE::destruction, std::array{4, 9});
  EXPECT_EQ(Goal("DestructionCounter"), "4 of 9");
}
