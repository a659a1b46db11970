#pragma once
#include <string>
#include <vector>
#include "engine/core/Value.h"
#include "game/data/Enums.h"

// Checks what the player must have achieved to unlock something. A criterion needs one or two values:
//   criterion  needed1                         needed2
//   Ladder     id of a ladder                  number of its races; the player must have completed more. "": all races
//   Challenge  id of a challenge, which the player's level must permit
//   UserLevel  lowest level of the player
//   Currency   a currency                      lowest amount that the player must have
//   CarTier    lowest tier of a car
//   CarPI      id of a car, or "" for any car  its lowest performance index
// NULL_ is always met. Criteria that aren't in this table are never met.
class UnlockCriteriaHelper {
 public:
  // Called when an amount in the player's inventory changes. Does nothing, since criteria don't unlock anything yet.
  static void CheckUnlockCriteriaChanged(eUnlockCriteria) {}

  // ---- not called by the game yet
  using Texts = std::vector<std::string>;
  // True if the player meets all criteria. Each list has an entry for each criterion; missing values count as "".
  static bool IsUnlockCriteriaMet(const Texts& criteria, const Texts& needed1, const Texts& needed2);
  // True if the player meets the criterion. CarTier and CarPI are never met, since they need a certain car.
  static bool IsUnlockCriteriaMet(eUnlockCriteria criterion, const std::string& needed1, const std::string& needed2);
  // True if value1 and value2 meet the criterion. They are those of the player or of a car, in the order of the table: for CarPI,
  // the car's id and its performance index.
  static bool IsUnlockCriteriaMet(eUnlockCriteria criterion, const std::string& needed1, const std::string& needed2,
      const engine::Value& value1, const engine::Value& value2);
};
