#pragma once
#include "game/data/store/DFreeGift.h"
#include "game/profile/Storage.h"
#include "game/profile/server/DServerCall.h"

// The free gifts: three of a set, one after another, each when its time has come; then another set.
class UserGiftsData : public Storage {
 public:
  using Callback = delegateLoaded;  // the call or none; -1, or what went wrong
  static constexpr int NoGiftLeft = 99;

  Row<DFreeGift> CurrentGifts() const { return currentGifts; }  // none: not known
  int NextGiftSlot() const { return nextGiftSlot; }             // from 0; or NoGiftLeft
  int64_t TimeGiftsReset() const { return timeGiftsReset; }     // ticks; 0: not known
  int64_t TimeNextGiftClaimable() const { return timeNextGiftClaimable; }
  bool IsResetCountingDown() const { return timeGiftsReset > 0; }
  bool IsNextGiftClaimable() const;

  void ParseGiftsData(Row<DServerCall> item, int error);
  void RefreshFreeGiftsIfRequired(const Callback& callback);  // when the set's time is over
  void RefreshFreeGiftsForce(const Callback& callback);
  void ClaimFreeGift(int slot, const Callback& callback);

  void LoadLocalCache() override;
  void DeleteLocalCache() override;

 private:
  void OnClaimed(Row<DServerCall> item, int error, int slot, const Callback& callback);
  void Track(int slot) const;

  Row<DFreeGift> currentGifts;
  int nextGiftSlot = 0;
  int64_t timeGiftsReset = 0, timeNextGiftClaimable = 0;
  double nextRequest = -1;  // s of real time
};
