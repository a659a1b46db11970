#pragma once
#include <cstdint>
#include "game/data/store/DFreeGift.h"
#include "game/profile/Storage.h"
#include "game/profile/server/DServerCall.h"

// The free gifts. The three gifts of a set become claimable one after another; then the next set follows. Each gift of a set has a
// slot, from 0 to 2.
class UserGiftsData : public Storage {
 public:
  using Callback = delegateLoaded;  // takes the call or null, and ErrorCode::SUCCESS or the error

  // ---- the current set
  static constexpr int GiftsPerSet = 3;
  static constexpr int NoGiftLeft = 99;                                    // greater than all slots: their gifts have been claimed
  Row<DFreeGift> CurrentGifts() const { return currentGifts; }             // null: not known
  int NextGiftSlot() const { return nextGiftSlot; }                        // or NoGiftLeft; known once a session has started
  int64_t TimeNextGiftClaimable() const { return timeNextGiftClaimable; }  // ticks
  bool IsNextGiftClaimable() const;
  // When the next set begins, in ticks: a time long past while this set has gifts left. 0: not known.
  int64_t TimeGiftsReset() const { return timeGiftsReset; }
  bool IsResetCountingDown() const { return timeGiftsReset > 0; }

  // ---- server
  void ParseGiftsData(Row<DServerCall> item, int error);      // takes the gifts from any response that has them
  void RefreshFreeGiftsIfRequired(const Callback& callback);  // asks the server once TimeGiftsReset has passed
  void RefreshFreeGiftsForce(const Callback& callback);       // asks the server in any case, but at most every 3 s
  void ClaimFreeGift(int slot, const Callback& callback);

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
