#pragma once
#include <string>
#include <vector>
#include "engine/core/OrderedMap.h"
#include "engine/core/Value.h"
#include "game/data/cars/DCar.h"
#include "game/data/cars/DCustomiseUnlock.h"

// Rewards for the player: the contents of a case, the reward of a mission, a purchase. Sums them up, lists the cars and parts that
// are new to the player, and converts everything to the server's format.
class RewardData {
 public:
  using Rewards = engine::OrderedMap<Row<DRewardable>, int>;  // in order of insertion

  const Rewards& AllRewards() const { return allRewards; }
  const Rewards& Inventory() const { return inventory; }  // AllRewards() without parts and removed rewards, for the server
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

  // ---- conversion for the server. Its items are amounts by id: "c_Gold", "u_civic" for a car's cards, "b_…" for a power-up.
  // Parameters of a server call. Those without contents are null.
  struct ServerParameters {
    engine::Value items;
    engine::Value newCars;   // look and performance index, by the car's id
    engine::Value carParts;  // lists of part ids, by the car's id
  };
  ServerParameters CompileRewardsForServer() const;
  // Gives each car a random look. The parts are those of these looks, and otherParts. There are no items.
  static ServerParameters CompileNewCarsForServer(
      const std::vector<Row<DCar>>& cars, const std::vector<Row<DCustomiseUnlock>>& otherParts = {});
  static engine::Value CompileCarPartsForServer(const std::vector<Row<DCustomiseUnlock>>& parts);  // lists of part ids, by car
  static engine::Value CompileItemsForServer(const Rewards& rewards);
  static engine::Value CompileItemsForServer(Row<DRewardable> reward, int amount);  // negative: the player pays it
  static std::string GetRewardServerIDString(Row<DRewardable> reward);              // "" for parts, which aren't items

  // ---- parsing the server's items. Each amount is a number or an object with a "qty".
  static Rewards ParseServerReturnedRewards(const engine::Value& items);  // throws std::invalid_argument for any other amount
  static Row<DRewardable> ParseServerItemID(const std::string& itemID);   // null if unknown

  // ---- not called by the game yet
  const std::vector<Row<DCustomiseUnlock>>& CarParts() const { return carParts; }  // only parts that the player doesn't have yet
  void CompileRewardsForServer(engine::Value::Map& parameters) const;              // adds "items", "newCars" and "carParts"

 private:
  Rewards allRewards;
  Rewards inventory;
  std::vector<Row<DCustomiseUnlock>> carParts;
  std::vector<Row<DCar>> newCars;
};
