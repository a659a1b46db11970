#pragma once
#include <string>
#include <vector>
#include "engine/core/OrderedMap.h"
#include "engine/core/Value.h"
#include "game/data/cars/DCar.h"
#include "game/data/cars/DCustomiseUnlock.h"

// Rewards for the player: the contents of a case, the reward of a mission, a purchase. Sums them up, lists the cars and parts that
// are new to the player, and converts everything to the server's format: amounts by id, such as "c_Gold", "u_civic" for a car's
// cards, and "b_…" for a power-up.
class RewardData {
 public:
  using Rewards = engine::OrderedMap<Row<DRewardable>, int>;  // in order of insertion

  const Rewards& AllRewards() const { return allRewards; }
  const Rewards& Inventory() const { return inventory; }  // rewards for the server's inventory: all but parts and removed rewards
  const std::vector<Row<DCar>>& NewCars() const { return newCars; }
  int TotalCount() const { return int(allRewards.size()); }  // number of different rewards
  int GetCurrenyReward(const std::string& currency) const;   // amount of a currency; currency: its id
  std::string ToString() const;

  // A generic reward, such as "any rare card", is replaced by `amount` random rewards of its kind.
  void AddRewards(Row<DRewardable> reward, int amount);
  void AddRewards(const Rewards& rewards) {
    for (auto& [reward, amount] : rewards) AddRewards(reward, amount);
  }
  void AddRewards(const std::vector<Row<DRewardable>>& rewards, const std::vector<int>& amounts);
  // Excludes a reward from the data for the server. The player still sees the reward, unless removeFromAllRewards is true.
  void RemoveReward(Row<DRewardable> reward, bool removeFromAllRewards);

  // ---- conversion for the server. Results are null if there is nothing to send.
  void CompileRewardsForServer(engine::Value& items, engine::Value& newCars, engine::Value& carParts) const;
  void CompileRewardsForServer(engine::Value::Map& parameters) const;   // as "items", "newCars" and "carParts"
  static std::string GetRewardServerIDString(Row<DRewardable> reward);  // "" if the server's inventory can't hold it
  static engine::Value CompileItemsForServer(const Rewards& rewards);
  static engine::Value CompileItemsForServer(Row<DRewardable> reward, int amount);  // negative: the player pays it
  // Gives each car a random look. compiledParts receives the parts of these looks and those in otherParts.
  static void CompileNewCarsForServer(const std::vector<Row<DCar>>& cars, engine::Value& compiledCars, engine::Value& compiledParts,
      const std::vector<Row<DCustomiseUnlock>>& otherParts = {});

  // ---- parsing the server's amounts, which are numbers or objects with a "qty". Throws if an amount isn't a number.
  static Rewards ParseServerReturnedRewards(const engine::Value& items);
  static Row<DRewardable> ParseServerItemID(const std::string& itemID);  // null if unknown

  // ---- not called by the game yet
  const std::vector<Row<DCustomiseUnlock>>& CarParts() const { return carParts; }  // only parts that the player doesn't have yet

 private:
  static engine::Value CompileCarPartsForServer(const std::vector<Row<DCustomiseUnlock>>& parts);

  Rewards allRewards;
  Rewards inventory;
  std::vector<Row<DCustomiseUnlock>> carParts;
  std::vector<Row<DCar>> newCars;
};
