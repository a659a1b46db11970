#pragma once
#include <string>
#include <vector>
#include "engine/core/Value.h"
#include "game/data/Enums.h"

// What the player must have reached for something to be open, as sheets write it: criteria, each with two values.
class UnlockCriteriaHelper {
 public:
  using Texts = std::vector<std::string>;
  // all of them
  static bool IsUnlockCriteriaMet(const Texts& unlockCriteria, const Texts& unlockValue1, const Texts& unlockValue2);
  static bool IsUnlockCriteriaMet(eUnlockCriteria criteria, const std::string& unlockValue1, const std::string& unlockValue2);
  // With what the player has: an id or an amount, and an amount that belongs to it.
  static bool IsUnlockCriteriaMet(eUnlockCriteria criteria, const std::string& unlockValue1, const std::string& unlockValue2,
      const engine::Value& value1, const engine::Value& value2);
  // The player has more or less of it. Whoever shows what is open looks for themselves, so nobody has to be told.
  static void CheckUnlockCriteriaChanged(eUnlockCriteria) {}
};
