/*
 * Writes the outcome of a race that nobody drove into the places where the game keeps it: the
 * statistics tracker, LevelGoalCheck, GameEngine and the car. SetRandomRaceResult decides on
 * victory and place, has SetRaceStats fill in statistics, takedowns and cash, and then sets
 * result, health and lap time. Typical values come first, and those that the race mode demands
 * overwrite them. The draws share the caller's generator, so adding or moving one changes the
 * later results for the same seed.
 */
#include "tests/player/RandomRaceResult.h"
#include "game/data/races/DLevel.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/takedowns/TakedownScores.h"
#include "game/vehicle/physics/DriftCar.h"

using namespace engine;

// ---- statistics

// Sets the statistics of a typical race of one to two minutes.
static void SetUsualStats(StatsTrackingManager& tracker, RandomGenerator& random) {
  auto& stats = Data_Gameplay::StatsTracking();
  const struct {
    Row<DStatsTracking> stat;
    float min;
    float max;
  } usualRanges[] = {
      {stats.DriftTime(), 8, 25},
      {stats.AirTime(), 2, 8},
      {stats.BoostTime(), 10, 40},
      {stats.DistanceDriven(), 2500, 4500},
      {stats.Destruction(), 5, 30},
      {stats.DriveTime(), 60, 100},
      {stats.CloseCalls(), 3, 15},
  };
  for (auto& [stat, min, max] : usualRanges) tracker.SetStat(stat, random.Range(min, max));
}

// Returns exactly the required number in takedown races, whether or not the race was won. The
// upper limit of an integer range is excluded, so other races get 0 to 3, and endless ones 8 to
// 24.
static int DrawTakedowns(const DRace& race, RandomGenerator& random) {
  if (race.IsModeTakedown()) return race.requiredTakedowns;
  if (race.IsModeEndlessTakedown()) return random.Range(8, 25);
  return random.Range(0, 4);
}

// ---- endless races, in which each takedown or checkpoint pays cash

static void RecordTakedown(TakedownScores& scores, const Ref<KovraEngine::DriftCar>& car, int streakCount, int cash) {
  constexpr int points = 100;  // those of a plain takedown; only the cash matters here
  const Row<DTakedown> style = Data_Gameplay::Takedowns().Random();
  scores.RecordTakedown({
      .SourceCar = car,
      .TargetCar = car,
      .TakedownStyles = {{style, points, cash}},
      .StreakCount = streakCount,
      .StreakPoints = 50 * streakCount,
      .BasePoints = points,
      .TotalCash = cash,
  });
}

// count: number of takedowns or checkpoints, depending on the race
static void SetEndlessRaceResult(const DRace& race, KovraEngine::DriftCar& car, int count) {
  // The streak count runs 0, 1, 2, 3 and then starts again at 0.
  constexpr int streakLength = 4;  // takedowns
  const auto scores = MakeShared<TakedownScores>();
  // A new object for each endless race keeps earlier takedowns out of the scores. LevelGoalCheck
  // shares its ownership, so it outlives this function.
  LevelGoalCheck::EndlessTakedownScores = scores;
  const std::vector<int> cashByCount =
      race.endlessTakedownMode ? race.endlessTakedownMode->cashStandardTarget : Progress().GetCheckpointCash();
  // With an empty list, size() - 1 below would wrap around and the index would be out of range.
  if (cashByCount.empty()) return;
  for (int i = 0; i < count; ++i) {
    // With amounts of 100, 200 and 300, five awards pay 100, 200, 300, 300 and 300.
    const int cash = cashByCount[std::min(size_t(i), cashByCount.size() - 1)];  // the last amount is used for all later awards
    if (race.IsModeEndlessTakedown()) RecordTakedown(*scores, &car, i % streakLength, cash);
    else LevelGoalCheck::RegisterCheckpoint();
    Progress().TryAwardRaceCash(cash);
  }
}

// ---- the whole result

static void SetRaceStats(const DRace& race, KovraEngine::DriftCar& car, RandomGenerator& random) {
  auto& stats = Data_Gameplay::StatsTracking();
  StatsTrackingManager& tracker = GameEngine::StatsTracking();
  // The tracker is a reference, so this replaces the game's own statistics and leaves nothing from
  // the previous race.
  tracker = {};
  SetUsualStats(tracker, random);

  const int takedowns = DrawTakedowns(race, random);
  tracker.SetStat(stats.Takedowns(), float(takedowns));
  // LevelGoalCheck counts takedowns on its own, so it has to be told about each one besides the
  // statistic.
  for (int i = 0; i < takedowns; ++i) LevelGoalCheck::RegisterTakedown();

  // Replaces the usual air time, which could fall short of the goal; one more than required is
  // enough to reach it.
  if (race.IsModeAirtime()) tracker.SetStat(stats.AirTime(), race.requiredAirTime + 1);
  if (race.IsModeDestruction()) tracker.SetStat(stats.Destruction(), float(race.destructionTarget) + 1);
  if (race.IsModeEndless()) {
    // Endless takedown races reuse the number drawn above, so that the scores match the statistic.
    const int count = race.IsModeEndlessTakedown() ? takedowns : random.Range(3, 9);
    SetEndlessRaceResult(race, car, count);
  }
}

void SetRandomRaceResult(Row<DGameMode> mode, Row<DRace> race, KovraEngine::DriftCar& car, RandomGenerator& random) {
  static constexpr float victoryChances[] = {.95f, .8f, .6f, .3f};  // by difficulty, from Easy to Extreme
  // The difficulty is the index, so it has to convert to 0 to 3. At .6, about six of ten races are
  // won.
  const bool isWon = random.Value() < victoryChances[int(race->CalculateDifficulty())];
  const int place = isWon ? 1 : random.Range(2, 5);  // 2 to 4
  SetRaceStats(*race, car, random);
  LevelGoalCheck::ReachedNode(place);
  LevelGoalCheck::SetLastRaceResult(isWon ? ENUM_RaceResultType::Won : ENUM_RaceResultType::Failed);

  const auto usedCar = mode->GetPlayerCarData(race);
  // Without data for a used car, the race starts from an undamaged one.
  const float earlierDamage = 100 * (usedCar ? usedCar->Damage() : 0);  // percent, like the car's health
  // AddHealth changes the current value, so the car is first brought to a known state. Earlier
  // damage of 20 and new damage of 5 then take away 25 in total.
  car.SetFullHealth();
  car.AddHealth(-earlierDamage - random.Range(2.f, 14.f));
  // Counted from 0, unlike place: the winner gets 0.
  car.FinishPosition = place - 1;
  car.DidCrash = false;
  car.OverrideLaptime(random.Range(60.f, 90.f));
  GameEngine::lastPlayerPosition = random.Range(3000, 12000);  // m; only endless races use it
}
