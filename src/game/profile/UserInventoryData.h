#pragma once
#include "engine/core/Event.h"
#include "engine/core/OrderedMap.h"
#include "game/data/Enums.h"
#include "game/profile/Storage.h"
#include "game/profile/server/DServerCall.h"

class DCar;
class DPowerup;
class DRewardable;
class RewardData;

// What the player has of each currency, car card and power-up. The server owns the amounts: the game sends changes, and
// takes over the totals that come back with almost every answer.
class UserInventoryData : public Storage {
 public:
  static constexpr int MAX_CURRENCY = 2'000'000'000;
  using Callback = delegateLoaded;  // the call or none; -1, or what went wrong

  int GetCurrencyAmount(eCurrencyType currency) const;
  bool DoesHaveEnoughCurrency(eCurrencyType currency, int amount) const { return GetCurrencyAmount(currency) >= amount; }
  int GetNumberOfCarCards(Row<DCar> card) const;
  int GetNumberOfCarCards(const std::string& cardID) const;
  bool IsCarCardOwned(Row<DCar> card) const { return GetNumberOfCarCards(card) > 0; }
  bool IsCarCardOwned(const std::string& cardID) const { return GetNumberOfCarCards(cardID) > 0; }
  int GetNumberOfPowerup(Row<DPowerup> part) const;
  int GetNumberOfPowerup(const std::string& powerupID) const;
  bool IsPowerupOwned(Row<DPowerup> part) const { return GetNumberOfPowerup(part) > 0; }
  bool IsPowerupOwned(const std::string& powerupID) const { return GetNumberOfPowerup(powerupID) > 0; }
  std::vector<Row<DPowerup>> GetAllPowerups() const;

  // ---- changes
  void ChangeCurrencyAmount(eCurrencyType currency, int change, const Callback& callback);
  void AttemptToPurchase(eCurrencyType currency, int cost, const Callback& callback) {
    ChangeCurrencyAmount(currency, -cost, callback);
  }
  void AttemptToPurchase(eCurrencyType currency, int cost, const std::vector<Row<DRewardable>>& rewards,
      const std::vector<int>& amounts,
      const Callback& callback);  // no amounts: one of each
  void SendRewardsToServer(Row<DRewardable> reward, int amount, const Callback& callback);
  void SendRewardsToServer(const RewardData& rewardData, const Callback& callback);
  void RefreshInventory(const Callback& callback);

  // Takes over what an answer says of the inventory, new cars and parts. False: the player can't pay; a popup has taken over
  // and calls back later, so whoever reads the answer stops.
  bool ParseInventoryItemsChanged(Row<DServerCall> item, int error);
  void ParseItem(Row<DRewardable> reward, int amount);  // a new total

  engine::Event<eCurrencyType> OnCurrencyChanged;
  // The player can't pay for that call. Whoever offers more says so with true, and sends it again afterwards.
  engine::Event<Row<DServerCall>, bool&> OnShortage;

  void LoadLocalCache() override;
  void DeleteLocalCache() override;

 private:
  void SetCurrencyAmount(eCurrencyType currency, int amount);
  void Call(Row<DServerCall> call, engine::Value::List values, const Callback& callback);

  std::map<eCurrencyType, int> currencies;                  // not stored: they come with the session
  engine::OrderedMap<std::string, int> carCards, powerups;  // by id
};
