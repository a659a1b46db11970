// How RegularPlayer chooses a car, and "drives" a race: only its start and its result reach the server.
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/session/StatsTrackingManager.h"
#include "tests/player/RandomRaceResult.h"
#include "tests/player/RegularPlayer.h"

using namespace engine;

// ---- the car

bool RegularPlayer::MakeDrivable(const Car& car) {
  const bool isRepairCheap = car->RepairCost() * 5 < Storage::User().Cash();
  if (!car->IsCarDrivable() && isRepairCheap) Request("repairing a car", [&](auto onAnswer) { car->InstantRepairCar(onAnswer); });
  return car->IsCarDrivable();
}

// Returns the player's cars that may drive the race, in the order in which the game recommends them. Selects other cars meanwhile.
static std::vector<UserGarageData::Car> RecommendedCars(Row<DGameMode> mode, Row<DRace> race) {
  const auto event = Progress().GetEventInfo<LiveEventInfo>(mode);
  const CarFilter filter = event ? CarFilters::Create(event.get()) : CarFilters::Create(race);
  const bool allowsAnyCar = mode->GameMode() == eGameMode::Versus;  // the server finds opponents for each of them
  std::vector<UserGarageData::Car> cars;
  for (auto& [guid, car] : Garage().StoredCars()) {
    mode->SelectCar(car);
    if (allowsAnyCar || (filter->Match(car->DCar()) && mode->IsSelectedCarValid(race))) cars.push_back(car);
  }
  std::ranges::sort(cars, std::greater(), [&](auto& car) { return race->GetCarScore(car->DCar()); });
  return cars;
}

// Takes the first drivable one among the three best cars, as a player does who doesn't compare them.
bool RegularPlayer::ChooseCar(Row<DGameMode> mode, Row<DRace> race) {
  constexpr size_t consideredCars = 3;
  mode->SelectCar(nullptr);
  const bool isCarLent = !race->carOverride.empty();
  if (isCarLent) return true;
  std::vector<Car> cars = RecommendedCars(mode, race);
  if (cars.size() > consideredCars) cars.resize(consideredCars);
  for (const Car& car : cars) {
    if (!MakeDrivable(car)) continue;
    mode->SelectCar(car);
    return !mode->IsRaceLockedByPI(race);
  }
  mode->SelectCar(nullptr);
  return false;
}

// ---- the race

bool RegularPlayer::SimulateRace(Row<DGameMode> mode, Row<DRace> race) {
  ++racesToday;
  LevelGoalCheck::SetGoalParams(race);
  if (!Request("starting " + race->id, [&](auto onAnswer) { mode->StartRace(onAnswer); })) return false;
  if (race->RefreshedIdealPI()) race->SetupOpponents();  // the game also does this at every start of a race

  SetRandomRaceResult(mode, race, *bench->player, random);
  const bool isWon = LevelGoalCheck::WonLastRace();
  const bool isEnded = Request("ending " + race->id,
      [&](auto onAnswer) { bench->level->StartRoutine(mode->SetRaceFinishedAsync(isWon, /*firstTimeComplete=*/false, onAnswer)); });
  if (!isEnded) return false;
  const int shownCash = EarnCash(mode, race);
  TripleCash(mode->GameMode(), shownCash);
  mode->ClearCurrentRaceData(race);
  return LevelGoalCheck::DidWinRace();
}

int RegularPlayer::EarnCash(Row<DGameMode> mode, Row<DRace> race) {
  const eGameMode gameMode = mode->GameMode();
  const bool paysCash = gameMode != eGameMode::ChainEvent && (LevelGoalCheck::DidWinRace() || gameMode == eGameMode::Versus);
  if (!paysCash) return 0;

  int cash = 0;
  for (auto& [stat, result] : GameEngine::StatsTracking().GetFormattedRaceStats()) cash += result.cash;
  if (gameMode != eGameMode::Challenge) cash += mode->GetRaceBonuses(race, Progress().wasLastRaceFirstWin).cash;
  Request("sending cash", [&](auto onAnswer) {
    Storage::User().InventoryData().SendRewardsToServer(Data_Common::CurrencyRewards().Cash(), cash, onAnswer);
  });
  const auto challenge = Progress().GetChallengeInfo(mode);
  return challenge ? cash + challenge->CashCapAwardedThisRace() : cash;
}
