#pragma once
#include <vector>
#include "engine/core/OrderedMap.h"
#include "engine/core/Value.h"
#include "game/profile/server/DServerCall.h"

class PrizeData;
enum class PrizeSource : int;

// The prizes that the player has won in events but hasn't claimed yet. Part of UserData.
class UnclaimedPrizes {
 public:
  using Prize = engine::Shared<PrizeData>;

  void ParsePrizes(Row<DServerCall> item, int error);
  void SetPrizeCaseAddedToPending(int prizeID);  // removes the prize: the player has received its case

  // ---- not called by the game yet
  bool ArePrizesWaitingToBeClaimed() const { return !prizeData.empty(); }
  // These functions return null if there is no such prize.
  Prize GetNextPrize() const;
  Prize GetPrize(PrizeSource source) const;
  Prize GetPrize(int prizeID) const;
  const std::vector<int>& InvalidPrizes() const { return invalidPrizes; }  // ids of prizes that the game couldn't parse

 protected:
  void ClearPrizes();

 private:
  engine::OrderedMap<int, Prize> prizeData;  // by id
  std::vector<int> invalidPrizes;
};
