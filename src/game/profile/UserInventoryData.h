#pragma once
#include <map>
#include <string>
#include <vector>
#include "engine/core/Event.h"
#include "engine/core/OrderedMap.h"
#include "game/data/Enums.h"
#include "game/profile/Storage.h"
#include "game/profile/server/DServerCall.h"

class DCar;
class DPowerup;
class DRewardable;
class RewardData;

// The player's currencies, car cards and power-ups. The server owns the amounts: the game sends changes, and adopts the totals that
// almost every response contains.
class UserInventoryData : public Storage {
 public:
  static constexpr int MAX_CURRENCY = 2'000'000'000;
  using Callback = delegateLoaded;  // takes the call or null, and ErrorCode::SUCCESS or the error

  int GetCurrencyAmount(eCurrencyType currency) const;
  int GetNumberOfCarCards(Row<DCar> card) const;
  int GetNumberOfCarCards(const std::string& cardID) const;
  int GetNumberOfPowerup(Row<DPowerup> powerup) const;
  int GetNumberOfPowerup(const std::string& powerupID) const;

  // ---- changes. The server has to accept them. Positive amounts are given to the player, negative amounts are a price.
  void ChangeCurrencyAmount(eCurrencyType currency, int change, const Callback& callback);
  void AttemptToPurchase(eCurrencyType currency, int cost, const Callback& callback) {
    ChangeCurrencyAmount(currency, -cost, callback);
  }
  void SendRewardsToServer(Row<DRewardable> reward, int amount, const Callback& callback);
  void SendRewardsToServer(const RewardData& rewardData, const Callback& callback);

  // ---- server responses
  void RefreshInventory(const Callback& callback);  // requests all amounts
  // Applies the inventory changes, new cars and new parts in a response. Returns false if the player can't pay, and a popup offers
  // the missing currency and repeats the call: the caller then has to stop processing the response. All other errors are left to
  // the caller.
  bool ParseInventoryItemsChanged(Row<DServerCall> call, int error);
  void ParseItem(Row<DRewardable> reward, int total);  // adopts the new amount from the server

  engine::Event<eCurrencyType> OnCurrencyChanged;
  // The player can't pay for the call. A listener that offers more currency sets the bool to true, and repeats the call afterwards.
  engine::Event<Row<DServerCall>, bool&> OnShortage;

  void LoadLocalCache() override;
  void DeleteLocalCache() override;

  // ---- not called by the game yet
  // The player pays `cost` for the rewards. amounts: one for each reward; if empty, the player gets one of each.
  void AttemptToPurchase(eCurrencyType currency, int cost, const std::vector<Row<DRewardable>>& rewards,
      const std::vector<int>& amounts, const Callback& callback);
  bool DoesHaveEnoughCurrency(eCurrencyType currency, int amount) const { return GetCurrencyAmount(currency) >= amount; }
  bool IsCarCardOwned(Row<DCar> card) const { return GetNumberOfCarCards(card) > 0; }
  bool IsCarCardOwned(const std::string& cardID) const { return GetNumberOfCarCards(cardID) > 0; }
  bool IsPowerupOwned(Row<DPowerup> powerup) const { return GetNumberOfPowerup(powerup) > 0; }
  bool IsPowerupOwned(const std::string& powerupID) const { return GetNumberOfPowerup(powerupID) > 0; }
  std::vector<Row<DPowerup>> GetAllPowerups() const;

 private:
  void ParseItems(const engine::Value& items);  // items: the new amounts by id
  void SetCurrencyAmount(eCurrencyType currency, int amount);
  void Call(Row<DServerCall> call, engine::Value::List values, const Callback& callback);

  std::map<eCurrencyType, int> currencies;        // not stored on the device: each session begins with the server's amounts
  engine::OrderedMap<std::string, int> carCards;  // by id
  engine::OrderedMap<std::string, int> powerups;  // by id
};
