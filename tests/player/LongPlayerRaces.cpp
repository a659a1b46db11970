// Missions and races of LongPlayer. LongPlayerEvents.cpp has the events.
#include "game/data/races/DLevel.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DMission.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/race/takedowns/TakedownScores.h"
#include "tests/player/LongPlayer.h"

using namespace engine;

// ---- missions

void LongPlayer::DriveMissions() {
  // As many races as a patient player would drive
  constexpr int maxRaces = 8;  // per visit
  constexpr int maxTries = 2;  // per mission
  // The limit of 8 is shared by all slots. With 6 races driven earlier in the day, the loops stop
  // once racesToday has reached 14.
  const int previousRaces = racesToday;
  const auto& missions = Storage::User().MissionsData().GetMissions();
  for (size_t slot = 0; slot < missions.size(); ++slot) {
    for (int tries = 0; tries < maxTries && racesToday - previousRaces < maxRaces; ++tries) {
      // Read again for each try, since a skip may have put another mission into the slot.
      const Mission mission = missions[slot];
      if (!mission || mission->IsClaimed() || mission->IsComplete()) break;
      const std::string id = mission->Mission()->id;
      // Remembers since when the slot has had this mission, for SkipStuckMission.
      auto& [startedMission, startDay] = missionStarts[slot];
      // A slot seen for the first time has an empty id here, so its mission also starts today.
      if (startedMission != id) {
        startedMission = id;
        startDay = day;
      }
      const Outcome outcome = DriveMission(mission);
      if (outcome == Outcome::NoRace) obstacles[id] = "there is no race for it, or the server has refused it";
      if (outcome == Outcome::NoCar) obstacles[id] = "no car may drive it, or all are damaged";
      SkipStuckMission(mission, startDay);
      const bool isImpossible = outcome == Outcome::NoRace || outcome == Outcome::NoCar;
      // A second try would meet the same obstacle, so the next slot follows. NotDriven doesn't end
      // the tries, but it costs no race.
      if (isImpossible) break;
    }
    // Runs after each slot, so that a finished mission is claimed before the next is driven. A new
    // mission in a slot already passed waits for the next visit.
    CollectRewards();
  }
  // The events and versus races that follow in this visit must not run with a mission still set as
  // the current one.
  Progress().currentMission = nullptr;
}

static std::string DescribeGoal(const MissionData& mission) {
  return std::to_string(mission.Progress()) + "/" + std::to_string(mission.Required());
}

LongPlayer::Outcome LongPlayer::DriveMission(const Mission& mission) {
  const Row<DMission> row = mission->Mission();
  // Set before the race, which is driven on behalf of this mission. Goals that need no race of
  // their own take it back below.
  Progress().currentMission = mission;
  if (row->MissionType == DMission::eMissionType::RaceMission) {
    row->SetMissionParameters(mission);
    return DriveRaceMission(row, mission->Difficulty());
  }
  // A mission of this type without a certain mode falls through and is treated like the other
  // goals.
  if (row->MissionType == DMission::eMissionType::GameModeMission && mission->RestrictedGameMode())
    return DriveModeMission(mission);
  // Other goals, such as drifting, are reached during any race.
  obstacles[row->id] = "goal " + DescribeGoal(*mission);
  Progress().currentMission = nullptr;
  return Outcome::NotDriven;
}

// Returns the columns that StoriesTest reads: the race, its difficulty, and the car with its upgrades.
static std::string StoryColumns(
    const DRace& race, float difficulty, const UserGarageData::Car& car, const std::string& shownDifficulty) {
  // The car is null if the race brings its own, as ChooseCar then selects none; the race's own car
  // and upgrades are shown instead.
  const std::string carId = car ? car->CarID() : race.carOverride;
  const int upgradeLevel = car ? car->GetUpgradeLevel() : race.carOverrideUpgrade;
  return race.id + "\t" + std::to_string(difficulty) + "\t" + carId + "\t" + std::to_string(upgradeLevel) + "\t" + shownDifficulty;
}

LongPlayer::Outcome LongPlayer::DriveRaceMission(Row<DMission> mission, float difficulty) {
  const Row<DRace> race = mission->race;
  race->SetAsCurrentRace();
  // The car has to be chosen before the lines below, which describe how it compares with the race.
  if (!ChooseCar(mission, race)) return Outcome::NoCar;
  const std::string shownDifficulty(EnumNames<DRace::eRaceDifficulty>::Of(race->CalculateDifficulty()));
  // Written before the race and replaced at each try, so SkipStuckMission shows the state at the
  // latest attempt.
  obstacles[mission->id] =
      shownDifficulty + " with " + std::to_string(mission->GetPlayerCarPI(race)) + " for " + std::to_string(race->GetIdealPI());
  if (mission->IsStoryMission())
    ReportOnce("story\t" + StoryColumns(*race, difficulty, mission->GetPlayerCarData(race), shownDifficulty), mission->id);
  return SimulateRace(mission, race) ? Outcome::Won : Outcome::Lost;
}

LongPlayer::Outcome LongPlayer::DriveModeMission(const Mission& mission) {
  const Row<DGameMode> mode = mission->RestrictedGameMode();
  // Noted before driving; if no race comes about, DriveMissions replaces it with the reason.
  obstacles[mission->Mission()->id] = "mode " + mode->id + " " + DescribeGoal(*mission);
  return mode->GameMode() == eGameMode::Versus ? DriveVersus() : DriveChallenge(mode);
}

void LongPlayer::SkipStuckMission(const Mission& mission, int startDay) {
  constexpr int patience = 3;  // days
  // A mission that appeared on day 4 is left alone until day 7, as 7 - 4 = 3 is no longer below
  // the patience.
  if (mission->IsComplete() || day - startDay < patience) return;
  const std::string id = mission->Mission()->id, start = std::to_string(startDay);
  // The start day is part of the id, so the same mission is reported again if it returns later and
  // gets stuck once more.
  ReportOnce("STUCK since day " + start + ": " + id + ", " + obstacles[id], "stuck " + id + start);
  UserMissionsData& missions = Storage::User().MissionsData();
  // Only a free skip is used, and story missions stay even if they are stuck.
  if (missions.IsSkipFree() && !mission->Mission()->IsStoryMission())
    Request("skipping a mission", [&](auto onAnswer) { missions.SpendMissionSkip(mission, onAnswer); });
}

// ---- races

bool LongPlayer::MakeDrivable(const Car& car) {
  constexpr int cashPerCost = 5;  // the player pays up to a fifth of the cash
  // With 1000 cash, a repair for 199 is made and one for 200 is not, since 200 * 5 is not below
  // 1000.
  const bool isRepairCheap = car->RepairCost() * cashPerCost < Storage::User().Cash();
  // A damaged car that can still drive is not repaired. The state is read again afterwards, so a
  // refused repair gives false.
  if (!car->IsCarDrivable() && isRepairCheap) Request("repairing a car", [&](auto onAnswer) { car->InstantRepairCar(onAnswer); });
  return car->IsCarDrivable();
}

// Chooses the first drivable car among the three that the race's list recommends, as a player does who doesn't compare them.
bool LongPlayer::ChooseCar(Row<DGameMode> mode, Row<DRace> race, bool isForVersus) {
  constexpr size_t recommendedCars = 3;
  mode->SelectCar(nullptr);
  // Such a race brings its own car. No car stays selected, which GetPlayerCarData's callers have
  // to expect.
  if (!race->carOverride.empty()) return true;
  std::vector<Car> cars;
  // If the mode belongs to a live event, the event's restrictions replace those of the race.
  const auto event = Progress().GetEventInfo<LiveEventInfo>(mode);
  const CarFilter filter = event ? CarFilters::Create(event.get()) : CarFilters::Create(race);
  for (auto& [guid, car] : Storage::User().GarageData().StoredCars()) {
    // Selected only for the test, because IsSelectedCarValid looks at the selected car. The loop
    // leaves some car selected, so the code below has to set the final choice or none.
    mode->SelectCar(car);
    // The server finds versus opponents for any car.
    if (isForVersus || (filter->Match(car->DCar()) && mode->IsSelectedCarValid(race))) cars.push_back(car);
  }
  std::ranges::sort(cars, std::greater(), [&](const Car& car) { return race->GetCarScore(car->DCar()); });
  // A fourth car is never tried, even if the first three are wrecked and too expensive to repair.
  if (cars.size() > recommendedCars) cars.resize(recommendedCars);
  for (const Car& car : cars) {
    if (!MakeDrivable(car)) continue;
    mode->SelectCar(car);
    // Settles on the first car that can drive. If the race is locked for it, the others are not
    // tried.
    return !mode->IsRaceLockedByPI(race);
  }
  mode->SelectCar(nullptr);
  return false;
}

bool LongPlayer::SimulateRace(Row<DGameMode> mode, Row<DRace> race) {
  // Counted before the start, so refused races use up the limits too and the loops that depend on
  // racesToday always end.
  ++racesToday;
  LevelGoalCheck::SetGoalParams(race);
  if (!Request("starting " + race->id, [&](auto onAnswer) { mode->StartRace(onAnswer); })) return false;
  if (race->RefreshedIdealPI()) race->SetupOpponents();  // the game also does this at every start of a race
  // The result and the statistics have to be in place before the race is ended, as the ending and
  // the cash build on them.
  const bool isWon = DrawResult(mode, race);
  const bool isEnded = Request("ending " + race->id,
      [&](auto onAnswer) { bench->level->StartRoutine(mode->SetRaceFinishedAsync(isWon, /*firstTimeComplete=*/false, onAnswer)); });
  if (!isEnded) return false;
  // EarnCash runs first, being an argument, so the plain amount is sent before the advert's share.
  TripleCash(mode->GameMode(), EarnCash(mode, race));
  mode->ClearCurrentRaceData(race);
  // Asks the goal check, as EarnCash does, and not the drawn result. A refused start or end has
  // returned false above.
  return LevelGoalCheck::DidWinRace();
}

bool LongPlayer::DrawResult(Row<DGameMode> mode, Row<DRace> race) {
  static constexpr float chances[] = {.95f, .8f, .6f, .3f};  // probability of a victory for each difficulty, from Easy to Extreme
  // The difficulty serves as the index, so its values have to run from 0 to 3 in the order of the
  // table.
  const bool isWon = random.Value() < chances[int(race->CalculateDifficulty())];
  const int place = isWon ? 1 : random.Range(2, 5);  // 2 to 4
  SetRaceStats(race);
  LevelGoalCheck::ReachedNode(place);
  LevelGoalCheck::SetLastRaceResult(isWon ? ENUM_RaceResultType::Won : ENUM_RaceResultType::Failed);
  KovraEngine::DriftCar& car = *bench->player;
  const Car usedCar = mode->GetPlayerCarData(race);
  // The bench's car is used for all races of the visit, so it first loses the traces of the
  // previous one.
  car.SetFullHealth();
  // A damage of 0.2 gives 20; with 2 to 14 for this race, the health falls from 100 to between 66
  // and 78. A race with its own car starts without damage.
  const float earlierDamage = 100 * (usedCar ? usedCar->Damage() : 0);  // percent, like the car's health
  car.AddHealth(-earlierDamage - random.Range(2.f, 14.f));
  // Counts from 0, unlike `place`.
  car.FinishPosition = place - 1;
  car.DidCrash = false;
  car.OverrideLaptime(random.Range(60.f, 90.f));
  GameEngine::lastPlayerPosition = random.Range(3000, 12000);  // m; only endless races use it
  return isWon;
}

void LongPlayer::SetRaceStats(Row<DRace> race) {
  auto& stats = Data_Gameplay::StatsTracking();
  StatsTrackingManager& tracker = GameEngine::StatsTracking();
  // Clears the previous race's values, so it has to come before the first SetStat.
  tracker = {};
  const struct {
    decltype(stats.DriftTime()) stat;
    float min, max;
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
  int takedowns = 0;
  // The required number is reached whatever was drawn, as this method doesn't know the result. The
  // random numbers exclude the upper end: 8 to 24 in endless runs and 0 to 3 elsewhere.
  if (race->IsModeTakedown()) takedowns = race->requiredTakedowns;
  else if (race->IsModeEndlessTakedown()) takedowns = random.Range(8, 25);
  else takedowns = random.Range(0, 4);
  tracker.SetStat(stats.Takedowns(), float(takedowns));
  // The goal check keeps its own count, which has to agree with the statistic above.
  for (int i = 0; i < takedowns; ++i) LevelGoalCheck::RegisterTakedown();
  // Replaces the usual value from the table, which may be below the goal: a required 12 becomes
  // 13. The same holds for destruction.
  if (race->IsModeAirtime()) tracker.SetStat(stats.AirTime(), race->requiredAirTime + 1);
  if (race->IsModeDestruction()) tracker.SetStat(stats.Destruction(), float(race->destructionTarget) + 1);
  if (race->IsModeEndless()) SetEndlessRunResults(race, race->IsModeEndlessTakedown() ? takedowns : random.Range(3, 9));
}

void LongPlayer::SetEndlessRunResults(Row<DRace> race, int count) {
  const auto scores = MakeShared<TakedownScores>();
  // The goal check shares the object, so the scores recorded below outlive this method.
  LevelGoalCheck::EndlessTakedownScores = scores;
  const std::vector<int> cash =
      race->endlessTakedownMode ? race->endlessTakedownMode->cashStandardTarget : Progress().GetCheckpointCash();
  for (int i = 0; i < count && !cash.empty(); ++i) {
    // The last amount is repeated once the list ends: 10, 20 and 30 with a count of 5 pay 10 + 20
    // + 30 + 30 + 30 = 120. An empty list skips the loop, which also avoids the index -1.
    const int paid = cash[std::min(size_t(i), cash.size() - 1)];
    const Row<DTakedown> style = Data_Gameplay::Takedowns().Random();
    // Only the cash matters here. The points are those of a plain takedown.
    if (race->IsModeEndlessTakedown())
      scores->RecordTakedown({.SourceCar = bench->player,
          .TargetCar = bench->player,
          .TakedownStyles = {{style, 100, paid}},
          .StreakCount = i % 4,
          .StreakPoints = 50 * (i % 4),
          .BasePoints = 100,
          .TotalCash = paid});
    else LevelGoalCheck::RegisterCheckpoint();
    Progress().TryAwardRaceCash(paid, "a run");
  }
}

int LongPlayer::EarnCash(Row<DGameMode> mode, Row<DRace> race) {
  const eGameMode gameMode = mode->GameMode();
  // Chain events are left out because the server calculates their cash. Elsewhere a defeat pays
  // nothing, except in versus races.
  const bool paysCash = gameMode != eGameMode::ChainEvent && (LevelGoalCheck::DidWinRace() || gameMode == eGameMode::Versus);
  if (!paysCash) return 0;
  int cash = 0;
  for (auto& [stat, result] : GameEngine::StatsTracking().GetFormattedRaceStats()) cash += result.cash;
  if (gameMode != eGameMode::Challenge) {
    int bonus = 0;
    std::string text;  // text about the bonus for the results screen
    // Fills in `bonus` and `text`; only the bonus is used here.
    mode->GetRaceBonuses(race, bonus, text, Progress().wasLastRaceFirstWin);
    cash += bonus;
  }
  Request("sending cash", [&](auto onAnswer) {
    Storage::User().InventoryData().SendRewardsToServer(Data_Common::CurrencyRewards().Cash(), cash, onAnswer);
  });
  const auto challenge = Progress().GetChallengeInfo(mode);
  // What a challenge has awarded is added to the returned amount only, not to the one sent above.
  return challenge ? cash + challenge->CashCapAwardedThisRace() : cash;
}
