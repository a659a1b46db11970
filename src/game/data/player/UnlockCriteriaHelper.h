#pragma once
#include <string>
#include <vector>
#include "engine/core/Value.h"
#include "game/data/Enums.h"

// Checks what the player must have achieved to unlock something. A criterion has up to two values:
//   criterion  needed1                         needed2
//   Ladder     id of a ladder                  number of its races that the player must have exceeded; "": all but the last
//   Challenge  id of a challenge, which the player's level must permit
//   UserLevel  the player's level
//   Currency   a currency                      the amount that the player has
//   CarTier    the tier of a car
//   CarPI      id of a car, or "" for any car  its performance index
class UnlockCriteriaHelper {
 public:
  // Does nothing: called when the player's values change, but screens check the criteria themselves when they open.
  static void CheckUnlockCriteriaChanged(eUnlockCriteria) {}

  // ---- not called by the game yet
  using Texts = std::vector<std::string>;
  // True if the player meets all criteria. The lists have an entry for each criterion. needed1 and needed2: see the table above.
  static bool IsUnlockCriteriaMet(const Texts& criteria, const Texts& needed1, const Texts& needed2);
  // True if the player meets the criterion. CarTier and CarPI are never met, since they need a certain car.
  static bool IsUnlockCriteriaMet(eUnlockCriteria criterion, const std::string& needed1, const std::string& needed2);
  // True if value1 and value2, which have the same meanings as needed1 and needed2, meet the criterion. Only this function can
  // check a single car.
  static bool IsUnlockCriteriaMet(eUnlockCriteria criterion, const std::string& needed1, const std::string& needed2,
      const engine::Value& value1, const engine::Value& value2);
};
