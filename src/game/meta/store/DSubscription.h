#pragma once
#include <cstdint>
#include "engine/core/Value.h"
#include "game/data/store/DPurchase.h"

// A subscription that pays gold every day for a limited time. Times are ticks of engine::Clock; 0: none.
class DSubscription : public DPurchase {
 public:
  int daysAvailable = 0;  // duration
  int dailyGold = 0;

  // ---- not called by the game yet, which doesn't sell subscriptions. The server divides the time into claim periods of a day.
  int currentDay = 0;         // number of the current claim period, counted by the server
  int64_t NextClaimTime = 0;  // start of the next claim period
  bool ClaimedToday = false;  // in the current claim period
  bool IsActive() const;      // true while the player can still claim gold, according to the server's last answer
  bool ShouldShowInStore() const override { return !IsActive() && DPurchase::ShouldShowInStore(); }
  void ParseSubscriptionData(const engine::Value& offerData);
  void SetAlreadyClaimed() { ClaimedToday = true; }
  void ResetData();

 private:
  int64_t expiresAt = 0;
};
