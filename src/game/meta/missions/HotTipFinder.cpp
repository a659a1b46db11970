/*
 * Picks tips in two ways: by testing the race that has just ended against a table of conditions,
 * or by drawing them at random from the HotTips sheet. Neither way looks at what the player has
 * seen. A caller can hand the tips found to LongestUnseen to choose one of them, and then pass
 * that one to MarkAsSeen, which changes the next choice. These two methods share a list of ids in
 * the device's storage.
 */
#include "game/meta/missions/HotTipFinder.h"
#include <map>
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "game/data/sheets/gameplay/StatsTracking.h"
#include "game/data/sheets/ui/HotTips.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/race/replays/DGhost.h"
#include "game/race/session/StatsTrackingManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/widgets/ForKeyboard.h"

using namespace engine;
using Type = DHotTip::eHotTipType;

// ---- tips for a race

static bool LendsCar(Row<DRace> race) { return !race->carOverride.empty(); }

// Returns the car's model, which is in its "ghost": the record of driver and car. The player's car has one, too.
static Row<DCar> Model(HotTipFinder::Car car) { return car->ghost ? car->ghost->DCar() : nullptr; }

// The garage is searched without loaned cars, so the result is false for a model that the player
// drives but doesn't own.
bool HotTipFinder::IsPlayerCarUpgradable(Car playerCar, Row<DRace> race) {
  const Row<DCar> model = Model(playerCar);
  if (!model || LendsCar(race)) return false;
  const auto ownedCar = Storage::User().GarageData().GetTypeOfCarFromGarage(model, LoanedCars::Exclude);
  return ownedCar && ownedCar->CanCarBeUpgraded();
}

// Several tips can apply at once; they are returned in the order of the table below. The result
// can also be empty: a takedown in a lent car that isn't a muscle car, started at full health and
// with 2 s of boost, matches no row. LongestUnseen must not be called with such a result.
HotTipFinder::Tips HotTipFinder::FindConditionalHotTips(
    Car playerCar, const StatsTrackingManager& playerStats, Row<DRace> race, bool onlyIncludeCarUpgradeableIfValid) {
  auto& tips = Data_UI::HotTips();
  const bool isUpgradable = IsPlayerCarUpgradable(playerCar, race);
  // An upgrade helps more than any other tip.
  if (onlyIncludeCarUpgradeableIfValid && isUpgradable) return {tips.your_car_is_ready_for_upgrade()};

  constexpr float lowHealth = 70;    // %
  constexpr float minBoostTime = 2;  // s
  const bool wasDamagedAtStart = playerCar->HealthStarting() < lowHealth;
  const bool hasBoosted = playerStats.GetStat(Data_Gameplay::StatsTracking().BoostTime()) >= minBoostTime;
  const bool isMuscleCar = Model(playerCar) && Model(playerCar)->carType == eCarType::Muscle;
  // A mode that isn't excluded here counts as regular, so a new mode with a tip of its own has to
  // be added, or it gets both tips.
  const bool isRegularRace = !race->IsModeTakedown() && !race->IsModeEndlessDistance() && !race->IsModeAirtime() &&
      !race->IsModeSurvival() && !race->IsModeTimeTrial();

  const std::pair<Row<DHotTip>, bool> conditions[] = {
      {tips.takedown_without_muscle(), race->IsModeTakedown() && !isMuscleCar && !LendsCar(race)},
      {tips.start_race_low_health(), wasDamagedAtStart && playerCar->CrashCount > 0},
      {tips.your_car_is_ready_for_upgrade(), isUpgradable},
      {tips.takedown_with_muscle(), race->IsModeTakedown() && isMuscleCar},
      {tips.airtime_defeat(), race->IsModeAirtime()},
      {tips.timeTrial_defeat(), race->IsModeTimeTrial()},
      {tips.survial_defeat(), race->IsModeSurvival()},
      {tips.regular_race(), isRegularRace},
      {tips.no_boost_used(), !hasBoosted},
  };
  Tips found;
  for (auto& [tip, applies] : conditions)
    if (applies) found.push_back(tip);
  return found;
}

// ---- random tips

HotTipFinder::Tips HotTipFinder::FindRandomHotTipsOfType(Type type, int amount, const std::vector<std::string>& charactersFilter) {
  if (type == Type::Condition) {
    LogError("Condition based hot tips should be retrieved via FindConditionalHotTips");
    return {};
  }
  // With a filter, a tip without a character is rejected; without one, it is permitted.
  const auto isPermitted = [&](const DHotTip& tip) {
    return charactersFilter.empty() || (tip.character && std::ranges::count(charactersFilter, tip.character->id) > 0);
  };

  // Puts the permitted tips in random order, and returns the first `amount` tips.
  std::multimap<int, Row<DHotTip>> shuffled;
  // The map sorts the tips by their random keys, which shuffles them. It has to be a multimap,
  // since a map would drop a tip whose key was drawn twice.
  for (const Row<DHotTip> tip : Data_UI::HotTips())
    if (tip->hotTipType == type && isPermitted(*tip)) shuffled.emplace(Random::Range(0, std::numeric_limits<int>::max()), tip);

  Tips found;
  for (auto& [place, tip] : shuffled)
    if (int(found.size()) < amount) found.push_back(ForKeyboard(Data_UI::HotTips(), tip));
  return found;
}

// ---- tips that the player has seen

static const std::string seenTips = "hotTips_seen";  // storage key of the ids of seen tips, the latest last

// Compares positions in the stored list: if "a,b,c" were seen, the tips c and a have the values 2
// and 0, so the index of a is returned. If several tips were never seen, the first of them wins.
int HotTipFinder::LongestUnseen(const Tips& tips) {
  const std::vector<std::string> seen = Storage::GetStringArray(seenTips, ',');
  const auto recency = [&](Row<DHotTip> tip) {  // -1: never seen
    const auto position = std::ranges::find(seen, tip->id);
    return position == seen.end() ? -1 : position - seen.begin();
  };
  return int(std::ranges::min_element(tips, {}, recency) - tips.begin());
}

// The id is removed before it is appended, so it occurs once and its position tells when it was
// last seen: marking a in "a,b,c" gives "b,c,a".
void HotTipFinder::MarkAsSeen(Row<DHotTip> tip) {
  std::vector<std::string> seen = Storage::GetStringArray(seenTips, ',');
  std::erase(seen, tip->id);
  seen.push_back(tip->id);
  Storage::SetStringArray(seenTips, seen, ',');
}
