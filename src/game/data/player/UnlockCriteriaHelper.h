#pragma once
#include <string>
#include <vector>
#include "engine/core/Value.h"
#include "game/data/Enums.h"

// Checks what the player must have achieved to unlock something. A criterion has up to two values:
//   Ladder     id of a ladder, number of races after which it is met; "": all but the last
//   Challenge  id of a challenge, which the player's level must permit
//   UserLevel  the player's level
//   Currency   a currency, the amount that the player has
//   CarTier    the tier of a car
//   CarPI      id of a car, or "" for any; its performance index
class UnlockCriteriaHelper {
 public:
  // Called when one of the player's values has changed. Does nothing, since code that shows unlocked items checks for itself.
  static void CheckUnlockCriteriaChanged(eUnlockCriteria) {}

  // ---- not called by the game yet
  using Texts = std::vector<std::string>;
  // True if the player meets all criteria. The lists have an entry for each criterion.
  static bool IsUnlockCriteriaMet(const Texts& criteria, const Texts& needed1, const Texts& needed2);
  // True if the player meets the criterion. Those for a single car are never met, as it isn't known which one is meant.
  static bool IsUnlockCriteriaMet(eUnlockCriteria criterion, const std::string& needed1, const std::string& needed2);
  // True if these values meet the criterion.
  static bool IsUnlockCriteriaMet(eUnlockCriteria criterion, const std::string& needed1, const std::string& needed2,
      const engine::Value& value1, const engine::Value& value2);
};
