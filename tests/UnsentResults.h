#pragma once
#include <string>
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"

// Returns a record as RaceSettlement stores it on the device: a won race that hasn't been reported to the server.
inline engine::Value UnsentResults(const std::string& raceId) {
  using engine::Value;
  constexpr int firstStep = 0;  // no part of the report has reached the server yet
  return Value::Map{
      {"user", Storage::User().UserID()},
      {"call", "raceEnd"},
      {"results", Value::Map{{"raceID", raceId}, {"won", 1}}},
      {"step", firstStep},
  };
}

// Stores results as if the game had been closed before it sent them.
inline void StoreUnsentResults(const engine::Value& results) { Storage::Set("raceSettlement", engine::WriteJson(results)); }
