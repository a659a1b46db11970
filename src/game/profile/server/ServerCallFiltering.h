#pragma once
#include <string>
#include "engine/core/Static.h"

// Protects the server from a malfunctioning game. After MAX_QUERIES calls of one type without a pause of MAX_TIME between two of
// them, this type is blocked until there was a pause of BLOCK_TIME.
class ServerCallFiltering {
 public:
  // The limits, which the server can change when a session starts.
  static engine::Static<bool> ENABLED;
  static engine::Static<int> MAX_QUERIES;
  static engine::Static<float> MAX_TIME;    // s
  static engine::Static<float> BLOCK_TIME;  // s

  static bool TrackQuery(const std::string& callId);  // counts a call; true: block it
  // Call it to report a blocked call to the server. Returns true only the first time since the call was blocked. count: receives
  // the number of calls since the last pause.
  static bool ServerLoggedQuery(const std::string& callId, int& count);

  // ---- for the developer tool
  static engine::Static<bool> IsVerboseLog;  // logs each call
  static void ForceServerSpam();             // sends one call twice as often as allowed
};
