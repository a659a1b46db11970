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
  if (!reward || !amount) return;
  if (reward->IsGeneric) {
    // "5 rare cards", for example, stands for 5 random rewards.
    for (int i = 0; i < amount; ++i) AddRewards(DRewardable::FindRandomRewardableOfRarity(reward->rewardType, reward->rarity), 1);
    return;
  }
  const UserGarageData& garage = Storage::User().GarageData();
  if (const Row<DCustomiseUnlock> unlock = dynamic_cast<DCustomiseUnlock*>(reward.Get())) {
    if (!garage.IsCustomisePartUnlocked(unlock->car, unlock->part)) TryAdd(carParts, unlock);
  } else {
    inventory[reward] += amount;
    const Row<DCar> car = dynamic_cast<DCar*>(reward.Get());
    if (car && !garage.IsCarInGarage(car, LoanedCars::Include)) TryAdd(newCars, car);
  }
  allRewards[reward] += amount;  // players also see parts that they have already
}

void RewardData::AddRewards(const std::vector<Row<DRewardable>>& rewards, const std::vector<int>& amounts) {
  for (size_t i = 0; i < rewards.size(); ++i) AddRewards(rewards[i], amounts.at(i));
}

void RewardData::RemoveReward(Row<DRewardable> reward, bool removeFromAllRewards) {
  std::erase_if(carParts, [&](Row<DCustomiseUnlock> part) { return part.Get() == reward.Get(); });
  std::erase_if(newCars, [&](Row<DCar> car) { return car.Get() == reward.Get(); });
  inventory.erase(reward);
  if (removeFromAllRewards) allRewards.erase(reward);
}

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

// ---- conversion for the server. The ids of its items begin with a letter for their type.

static constexpr char currencyPrefix = 'c', carPrefix = 'u', powerupPrefix = 'b';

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

// Adds the ids that the list doesn't have yet.
static void AddMissing(Value& ids, const Value& others) {
  for (const Value& other : others.AsList())
    if (!std::ranges::count(ids.AsList(), other)) ids.Add(other);
}

// A new car gets the parts of its look, and the parts in otherParts that are made for this car.
void RewardData::CompileNewCarsForServer(const std::vector<Row<DCar>>& cars, Value& compiledCars, Value& compiledParts,
    const std::vector<Row<DCustomiseUnlock>>& otherParts) {
  compiledCars = nullptr;
  compiledParts = CompileCarPartsForServer(otherParts);
  for (Row<DCar> car : cars) {
    if (compiledCars.Has(car->id)) {
      QuonLog::LogError("App tried to submit duplicate cars: " + car->id);
      continue;
    }
    const auto [preset, look] = car->GetRandomPresetDescriptor();
    compiledCars.Set(car->id,
        Value::Map{
            {"carName", car->id},
            {"carDisplay", look->Serialize()},
            {"preset", preset + 1},  // the server counts presets from 1
            {"pi", DUpgradeData::GetUpgradeData(car)->CalculatePI(/*level=*/0)},
        });
    const std::vector<std::string> parts = DCar::GetCosmeticPartsFromCar(look.get());
    Value partIDs = Value::List(parts.begin(), parts.end());
    AddMissing(partIDs, compiledParts[car->id]);
    compiledParts.Set(car->id, partIDs);
  }
}

Value RewardData::CompileCarPartsForServer(const std::vector<Row<DCustomiseUnlock>>& parts) {
  Value compiled;
  for (Row<DCustomiseUnlock> unlock : parts) {
    Value::List& ids = compiled.EditMap()[unlock->car->id].EditList();
    if (!std::ranges::count(ids, Value(unlock->part->id))) ids.push_back(unlock->part->id);
  }
  return compiled;
}

void RewardData::CompileRewardsForServer(Value& items, Value& cars, Value& parts) const {
  items = CompileItemsForServer(inventory);
  CompileNewCarsForServer(newCars, cars, parts, carParts);
}
void RewardData::CompileRewardsForServer(Value::Map& parameters) const {
  CompileRewardsForServer(parameters["items"], parameters["newCars"], parameters["carParts"]);
}

// ---- parsing

Row<DRewardable> RewardData::ParseServerItemID(const std::string& itemID) {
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
    const Value& amount = value.IsMap() ? value["qty"] : value;
    if (!amount.IsNumber()) throw std::invalid_argument("the amount of " + id + " isn't a number");
    if (reward) rewards[reward] = amount.AsInt();
  }
  return rewards;
}
