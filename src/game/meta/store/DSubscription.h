#pragma once
#include "engine/core/Value.h"
#include "game/data/store/DPurchase.h"

// Gold every day for a time. Times are ticks; 0: none.
class DSubscription : public DPurchase {
 public:
  int daysAvailable = 0, dailyGold = 0;

  int currentDay = 0;         // id of the running period
  int64_t NextClaimTime = 0;  // the gold of the next period
  bool ClaimedToday = false;  // that of this one
  bool IsActive() const;
  bool ShouldShowInStore() const override { return !IsActive() && DPurchase::ShouldShowInStore(); }
  void ParseSubscriptionData(const engine::Value& offerData);
  void ResetData();
  void SetAlreadyClaimed() { ClaimedToday = true; }

 private:
  int64_t expiresAt = 0;
};
