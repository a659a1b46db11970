/*
 * Raises a car by one upgrade level when a call pays for it, and derives levels, costs and other
 * level-dependent values from the sheets. A car stores only its share of the highest level, which
 * is converted back to a level whenever one is needed. Prices belong to the level that the car
 * leaves, so the checks and the payment come before the new share is stored.
 */
#include "server/calls/CarUpgrades.h"
#include "game/data/store/Prices.h"
#include "server/CallGroup.h"
#include "server/calls/Garage.h"
#include "server/calls/Wallet.h"

namespace server {
namespace {

// Converts an upgrade to a level. The game sends and stores upgrades as a share of the highest level, in ten-thousandths, which it
// rounds down.
int LevelOfUpgrade(int64_t upgrade) {
  constexpr int64_t fullUpgrade = 10'000;
  // With 7 levels, level 3 arrives as 4285: 4285 * 7 = 29995, which plain division would turn into
  // level 2. Adding 9999 first gives 39994 and thus 3.
  return int((upgrade * HighestUpgradeLevel() + fullUpgrade - 1) / fullUpgrade);  // rounded up
}

// ---- the price of the upgrade from a level to the next one

int64_t UpgradeCost(const Value& car, int level) {  // cash
  const double cost = ValueAtLevel(level, "upgrades/UpgradeCosts", ModelOf(car)["tier"], "costs");
  const auto upgrades = Table::Of("upgrades/UpgradeData").Find(car["name"].AsText());
  const float multiplier = upgrades ? float(upgrades.Number("costMultiplier")) : 1;
  return Prices::Upgrade(int(cost), multiplier);
}

int64_t UpgradeCards(const Value& car, int level) {
  return int64_t(ValueAtLevel(level, "upgrades/UpgradeCards", ModelOf(car)["rarity"], "cards"));
}

void CheckUpgradePrice(const Value& car, const Value& paidItems) {
  const int level = UpgradeLevelOf(car);
  // Payments are negative changes of items, so the sign is flipped before the comparison.
  const int64_t paidCards = -paidItems["u_" + car["name"].AsText()].AsLong();
  if (!PaysCash(paidItems, UpgradeCost(car, level)) || paidCards < UpgradeCards(car, level))
    throw Refusal(ErrorCode::UNKNOWN_ERROR, "the upgrade costs more than was paid");
}

// ---- the call

// Refuses all levels except the next one.
void CheckNewLevel(const Value& car, int64_t newLevel) {
  const int level = UpgradeLevelOf(car);
  const std::string levelText = "the car is at upgrade level " + std::to_string(level);
  if (newLevel < level) throw Refusal(ErrorCode::CAR_UPGRADE_CANNOT_DOWNGRADE, levelText);
  // Also refuses a repeated call for the current level, so that it isn't charged twice.
  if (newLevel != level + 1 || level >= HighestUpgradeLevel()) throw Refusal(ErrorCode::CAR_UPGRADE_ALREADY_AT_LEVEL, levelText);
}

void Upgrade(Call& call) {
  const std::string id = call.Text("carID");
  const int64_t upgrade = call.Number("carUpgrade"), newLevel = call.Number("carUpgradeLevel");
  // Only the share is stored, while the checks below use the level, so both must mean the same
  // level.
  if (LevelOfUpgrade(upgrade) != newLevel) throw Refusal(ErrorCode::UNKNOWN_ERROR, "carUpgrade and carUpgradeLevel differ");
  Value& car = FindCar(call, id);
  CheckNewLevel(car, newLevel);
  CheckUpgradePrice(car, call.parameters["items"]);
  Pay(call, call.parameters["items"]);
  car.Set("upgrade", upgrade);
  car.Set("pi", call.parameters["pi"].AsLong());
  RespondWithCar(call, id);
}

const CallGroup upgrades({.calls = {{"carUpgrade", Upgrade}}});

}  // namespace

int UpgradeLevelOf(const Value& car) { return LevelOfUpgrade(car["upgrade"].AsLong()); }
int HighestUpgradeLevel() { return int(Table::Of("upgrades/UpgradeData").First().Number("maxUpgradeLevel")); }

int64_t SpentOnUpgrades(const Value& car) {
  int64_t spent = 0;
  // A car at level 3 has paid the prices of levels 0, 1 and 2.
  for (int level = 0; level < UpgradeLevelOf(car); ++level) spent += UpgradeCost(car, level);
  return spent;
}

bool NeedsUpgradeCards(const Call& call, const Value& car) {
  return ItemCount(call, "u_" + car["name"].AsText()) < UpgradeCards(car, UpgradeLevelOf(car));
}

double ValueAtLevel(int level, std::string_view sheet, const std::string& row, std::string_view column) {
  const auto values = Table::Of(sheet).Find(row).List(column);
  // With 5 values, level 7 reads the last one, at index 4. An empty list must be handled first,
  // since it has no valid index.
  return values.empty() ? 0 : std::stod(values[size_t(std::clamp(level, 0, int(values.size()) - 1))]);
}

}  // namespace server
