#pragma once
#include <string>
#include <vector>
#include "engine/core/Value.h"
#include "game/data/Enums.h"

// Checks what the player must have achieved to unlock something. A criterion has up to two values:
//   Ladder     id of a ladder, number of races that the player must have exceeded; "": all but the last
//   Challenge  id of a challenge, which the player's level must permit
//   UserLevel  the player's level
//   Currency   a currency, the amount that the player has
//   CarTier    the tier of a car
//   CarPI      id of a car, or "" for any; its performance index
class UnlockCriteriaHelper {
 public:
  // The place for reactions to a change of the player's values. There are none: screens check the criteria when they open.
  static void CheckUnlockCriteriaChanged(eUnlockCriteria) {}

  // ---- not called by the game yet
  using Texts = std::vector<std::string>;
  // True if the player meets all criteria. The lists have an entry for each criterion. needed1 and needed2: see the table above.
  static bool IsUnlockCriteriaMet(const Texts& criteria, const Texts& needed1, const Texts& needed2);
  // True if the player meets the criterion. Those for a single car are never met, as it isn't known which one is meant.
  static bool IsUnlockCriteriaMet(eUnlockCriteria criterion, const std::string& needed1, const std::string& needed2);
  // True if value1 and value2, which have the same meanings as needed1 and needed2, meet the criterion.
  static bool IsUnlockCriteriaMet(eUnlockCriteria criterion, const std::string& needed1, const std::string& needed2,
      const engine::Value& value1, const engine::Value& value2);
};
