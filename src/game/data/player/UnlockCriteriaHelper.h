#pragma once
#include <string>
#include <vector>
#include "engine/core/Value.h"
#include "game/data/Enums.h"

// Checks what the player must have achieved to unlock something. Sheets define it as a list of criteria with two values each.
class UnlockCriteriaHelper {
 public:
  using Texts = std::vector<std::string>;
  // True if all criteria are met.
  static bool IsUnlockCriteriaMet(const Texts& unlockCriteria, const Texts& unlockValue1, const Texts& unlockValue2);
  static bool IsUnlockCriteriaMet(eUnlockCriteria criteria, const std::string& unlockValue1, const std::string& unlockValue2);
  // Compares with the player's values: an id or an amount, and a related amount.
  static bool IsUnlockCriteriaMet(eUnlockCriteria criteria, const std::string& unlockValue1, const std::string& unlockValue2,
      const engine::Value& value1, const engine::Value& value2);
  // Called when one of the player's values has changed. Does nothing, since code that shows unlocked items checks for itself.
  static void CheckUnlockCriteriaChanged(eUnlockCriteria) {}
};
