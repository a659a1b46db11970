/*
 * Collects rewards and translates them to and from the server's items. AddRewards enters each
 * reward in allRewards, which the player sees, and sorts it into the lists for the server:
 * inventory, newCars and carParts. Whether the player has a car or part is checked at that moment,
 * not when the data is compiled. CompileRewardsForServer builds the parameters from these three
 * lists and ignores allRewards. ParseServerReturnedRewards goes the other way; its result can be
 * passed to AddRewards.
 */
#include "game/meta/cases/RewardData.h"
#include "core/QuonLog.h"
#include "core/extensions/ArrayExtensions.h"
#include "game/data/cars/DPowerup.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/upgrades/Powerups.h"
#include "game/data/store/DCurrency.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"

using ArrayExtensions::TryAdd;
using engine::Value;

static std::string NameOf(eRewardType type) { return std::string(engine::EnumNames<eRewardType>::Of(type)); }

// ---- rewards

void RewardData::AddRewards(Row<DRewardable> reward, int amount) {
  // Negative amounts pass, since CaseDraw lowers money with them: 100 cash and a multiplier of 0.5
  // add -50.
  if (!reward || !amount) return;
  // Each random reward goes through this method again, so it is sorted by its own type, and null
  // is dropped. A negative amount adds nothing here.
  if (reward->IsGeneric) {
    // "5 rare cards", for example, stands for 5 random rewards.
    for (int i = 0; i < amount; ++i) AddRewards(DRewardable::FindRandomRewardableOfRarity(reward->rewardType, reward->rarity), 1);
    return;
  }

  const UserGarageData& garage = Storage::User().GarageData();
  // Parts don't go into the inventory, because GetRewardServerIDString has no id for them.
  if (const Row<DCustomiseUnlock> unlock = dynamic_cast<DCustomiseUnlock*>(reward.Get())) {
    if (!garage.IsCustomisePartUnlocked(unlock->car, unlock->part)) TryAdd(carParts, unlock);
  } else {
    // 5 cards of a car that the player doesn't have count as 5 here, and also put the car in
    // newCars.
    inventory[reward] += amount;
    const Row<DCar> car = dynamic_cast<DCar*>(reward.Get());
    if (car && !garage.IsCarInGarage(car, LoanedCars::Include)) TryAdd(newCars, car);
  }
  allRewards[reward] += amount;  // players also see parts that they have already
}

void RewardData::AddRewards(const std::vector<Row<DRewardable>>& rewards, const std::vector<int>& amounts) {
  // If there are fewer amounts than rewards, at() throws std::out_of_range, but the rewards before
  // that have been added. Surplus amounts are ignored.
  for (size_t i = 0; i < rewards.size(); ++i) AddRewards(rewards[i], amounts.at(i));
}

// Rows are compared by address. Money that is removed only for the server still counts in
// GetCurrenyReward, which reads allRewards.
void RewardData::RemoveReward(Row<DRewardable> reward, bool removeFromAllRewards) {
  std::erase_if(carParts, [&](Row<DCustomiseUnlock> part) { return part.Get() == reward.Get(); });
  std::erase_if(newCars, [&](Row<DCar> car) { return car.Get() == reward.Get(); });
  inventory.erase(reward);
  if (removeFromAllRewards) allRewards.erase(reward);
}

// Checks the type as well as the id, so a car with the same id doesn't match. CaseDraw relies on
// the 0 for a currency that it hasn't drawn.
int RewardData::GetCurrenyReward(const std::string& currency) const {
  for (auto& [reward, amount] : allRewards)
    if (reward->rewardType == eRewardType::Currency && reward->id == currency) return amount;
  return 0;
}

std::string RewardData::ToString() const {
  std::string text;
  for (auto& [reward, amount] : allRewards) text += "[" + reward->ToString() + ", " + std::to_string(amount) + "]\r\n";
  return text;
}

// ---- conversion for the server

// In the server's format, the first letter of an item's id tells the kind of item.
static constexpr char currencyPrefix = 'c';
static constexpr char carPrefix = 'u';
static constexpr char powerupPrefix = 'b';

std::string RewardData::GetRewardServerIDString(Row<DRewardable> reward) {
  const auto withPrefix = [&](char prefix) { return std::string(1, prefix) + "_" + reward->id; };
  switch (reward->rewardType) {
    case eRewardType::Currency: return withPrefix(currencyPrefix);
    case eRewardType::Car: return withPrefix(carPrefix);
    case eRewardType::Powerup: return withPrefix(powerupPrefix);
    default: return "";
  }
}

Value RewardData::CompileItemsForServer(const Rewards& rewards) {
  Value items;
  for (auto& [reward, amount] : rewards) {
    // Null has to be skipped before the id is read from the reward.
    if (!reward || !amount) continue;
    const std::string id = GetRewardServerIDString(reward);
    if (id.empty())
      QuonLog::LogWarning("Item " + reward->id + " of type " + NameOf(reward->rewardType) + " will be ignored by inventory update");
    else items.Set(id, items[id].AsLong() + amount);
  }
  return items;
}
Value RewardData::CompileItemsForServer(Row<DRewardable> reward, int amount) {
  Rewards singleReward;
  singleReward[reward] = amount;
  return CompileItemsForServer(singleReward);
}

Value RewardData::CompileCarPartsForServer(const std::vector<Row<DCustomiseUnlock>>& parts) {
  Value compiled;
  for (Row<DCustomiseUnlock> unlock : parts) TryAdd(compiled.EditMap()[unlock->car->id].EditList(), Value(unlock->part->id));
  return compiled;
}

RewardData::ServerParameters RewardData::CompileNewCarsForServer(
    const std::vector<Row<DCar>>& cars, const std::vector<Row<DCustomiseUnlock>>& otherParts) {
  ServerParameters compiled;
  // Comes before the loop, which merges these parts with those of each look. Parts for cars that
  // aren't in `cars` stay in the result unchanged.
  compiled.carParts = CompileCarPartsForServer(otherParts);
  for (Row<DCar> car : cars) {
    // The first entry stays, so that the car's look and its list of parts still belong together.
    if (compiled.newCars.Has(car->id)) {
      QuonLog::LogError("App tried to submit duplicate cars: " + car->id);
      continue;
    }
    // Compiling the same rewards again can give other looks, and thus other parts. Use one result
    // for everything that has to match.
    const auto [preset, look] = car->GetRandomPresetDescriptor();
    compiled.newCars.Set(car->id,
        Value::Map{
            {"carName", car->id},
            {"carDisplay", look->Serialize()},
            {"preset", preset + 1},  // the server counts presets from 1
            {"pi", DUpgradeData::GetUpgradeData(car)->CalculatePI(/*level=*/0)},
        });

    const std::vector<std::string> partsOfLook = DCar::GetCosmeticPartsFromCar(look.get());
    Value::List partIDs(partsOfLook.begin(), partsOfLook.end());
    // Set replaces the car's list, so the other parts have to be copied first: a look with parts A
    // and B, and another part C, give A, B, C.
    for (const Value& id : compiled.carParts[car->id].AsList()) TryAdd(partIDs, id);
    compiled.carParts.Set(car->id, partIDs);
  }
  return compiled;
}

RewardData::ServerParameters RewardData::CompileRewardsForServer() const {
  // A new car is sent in two places: here with its look, and among the items with its cards.
  ServerParameters compiled = CompileNewCarsForServer(newCars, carParts);
  compiled.items = CompileItemsForServer(inventory);
  return compiled;
}
void RewardData::CompileRewardsForServer(Value::Map& parameters) const {
  const ServerParameters compiled = CompileRewardsForServer();
  // All three keys are written, even without contents, and replace entries that the map already
  // has under these names.
  parameters["items"] = compiled.items;
  parameters["newCars"] = compiled.newCars;
  parameters["carParts"] = compiled.carParts;
}

// ---- parsing the server's items

Row<DRewardable> RewardData::ParseServerItemID(const std::string& itemID) {
  // "c_Gold" gives "Gold". The length is checked because substr(2) throws for an id of fewer than
  // two characters.
  const std::string id = itemID.size() > 2 ? itemID.substr(2) : "";
  if (itemID.starts_with(powerupPrefix)) return Data_Upgrades::Powerups().Item(id);
  if (itemID.starts_with(carPrefix)) return Data_Cars::car().Item(id);
  if (itemID.starts_with(currencyPrefix)) return Data_Common::CurrencyRewards().Item(id);
  QuonLog::LogWarning("Inventory item " + itemID + " of unknown inventory category '" + itemID.substr(0, 1) + "'. Ignoring");
  return nullptr;
}

RewardData::Rewards RewardData::ParseServerReturnedRewards(const Value& items) {
  Rewards rewards;
  for (auto& [id, value] : items.AsMap()) {
    const Row<DRewardable> reward = ParseServerItemID(id);
    // {"c_Gold": 5} and {"c_Gold": {"qty": 5}} both give 5.
    const Value& amount = value.IsMap() ? value["qty"] : value;
    // Checked before the reward, so a wrong amount throws even if the item is unknown. An unknown
    // item with a valid amount is only left out.
    if (!amount.IsNumber()) throw std::invalid_argument("the amount of " + id + " isn't a number");
    if (reward) rewards[reward] = amount.AsInt();
  }
  return rewards;
}
