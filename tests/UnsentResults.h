#pragma once
#include <string>
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"

// Returns the results of a won race as the game stores them on the device until the server has accepted them, see RaceSettlement.
inline engine::Value UnsentResults(const std::string& raceId) {
  using engine::Value;
  // step: the last step of reporting the race that is done; 0: none
  return Value::Map{{"user", Storage::User().UserID()}, {"call", "raceEnd"},
      {"results", Value::Map{{"raceID", raceId}, {"won", 1}}}, {"step", 0}};
}
// Stores results as if the game had been closed before it sent them.
inline void StoreUnsentResults(const engine::Value& results) { Storage::Set("raceSettlement", engine::WriteJson(results)); }
