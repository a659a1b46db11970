#pragma once
#include <cstdint>
#include "game/data/store/DFreeGift.h"
#include "game/profile/Storage.h"
#include "game/profile/server/DServerCall.h"

// The free gifts. The three gifts of a set become claimable one after another; then the next set follows.
class UserGiftsData : public Storage {
 public:
  using Callback = delegateLoaded;  // takes the call, or null if none was needed or possible; and ErrorCode::SUCCESS or the error
  static constexpr int NoGiftLeft = 99;
  static constexpr int GiftsPerSet = 3;
  Row<DFreeGift> CurrentGifts() const { return currentGifts; }  // null: not known
  // The place of the next gift in the set, from 0 to 2, or NoGiftLeft. It is known once a session has started.
  int NextGiftSlot() const { return nextGiftSlot; }
  int64_t TimeGiftsReset() const { return timeGiftsReset; }  // when the next set replaces the current set, in ticks; 0: not known
  int64_t TimeNextGiftClaimable() const { return timeNextGiftClaimable; }  // ticks
  bool IsResetCountingDown() const { return timeGiftsReset > 0; }
  bool IsNextGiftClaimable() const;

  void ParseGiftsData(Row<DServerCall> item, int error);      // takes the gifts from any response that has them
  void RefreshFreeGiftsIfRequired(const Callback& callback);  // if the current set has expired
  void RefreshFreeGiftsForce(const Callback& callback);       // asks the server, at most every 3 s
  void ClaimFreeGift(int slot, const Callback& callback);     // slot: from 0

  void LoadLocalCache() override;
  void DeleteLocalCache() override;

 private:
  void OnClaimed(Row<DServerCall> item, int error, int slot, const Callback& callback);
  void TrackClaim(int slot) const;

  Row<DFreeGift> currentGifts;
  int nextGiftSlot = 0;
  int64_t timeGiftsReset = 0;         // ticks
  int64_t timeNextGiftClaimable = 0;  // ticks
  double nextRequest = 0;             // earliest time of the next request, in s of real time
};
