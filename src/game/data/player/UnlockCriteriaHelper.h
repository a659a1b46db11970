#pragma once
#include <string>
#include <vector>
#include "engine/core/Value.h"
#include "game/data/Enums.h"

// Checks what the player must have achieved to unlock something. The criteria have one or two values. Criteria that aren't in this
// table are never met.
//   criterion  needed1                         needed2
//   Ladder     id of a ladder                  the player must have completed more of its races than this; "": all of them
//   Challenge  id of a challenge, which the player's level must permit
//   UserLevel  lowest level of the player
//   Currency   a currency                      lowest amount that the player must have
//   CarTier    lowest tier of a car
//   CarPI      id of a car, or "" for any car  its lowest performance index
class UnlockCriteriaHelper {
 public:
  // Called when a value of the player changes. Does nothing, since screens check the criteria when they open.
  static void CheckUnlockCriteriaChanged(eUnlockCriteria) {}

  // ---- not called by the game yet
  using Texts = std::vector<std::string>;
  // True if the player meets all criteria. The lists have an entry for each criterion. needed1 and needed2: see the table above.
  static bool IsUnlockCriteriaMet(const Texts& criteria, const Texts& needed1, const Texts& needed2);
  // True if the player meets the criterion. CarTier and CarPI are never met, since they need a certain car.
  static bool IsUnlockCriteriaMet(eUnlockCriteria criterion, const std::string& needed1, const std::string& needed2);
  // True if value1 and value2 meet the criterion: what the player or the car has, in the same order as in the table. Only this
  // function can check a single car.
  static bool IsUnlockCriteriaMet(eUnlockCriteria criterion, const std::string& needed1, const std::string& needed2,
      const engine::Value& value1, const engine::Value& value2);
};
