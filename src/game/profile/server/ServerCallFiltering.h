#pragma once
#include <string>
#include "engine/core/Static.h"

// Protects the server from a malfunctioning game. After MAX_QUERIES calls of one type without a pause of MAX_TIME between two of
// them, further calls of this type are blocked until the game has made none for BLOCK_TIME.
class ServerCallFiltering {
 public:
  // The limits, which the server can change when a session starts.
  static engine::Static<bool> ENABLED;
  static engine::Static<int> MAX_QUERIES;
  static engine::Static<float> MAX_TIME;    // s; after a pause of this length, counting starts again
  static engine::Static<float> BLOCK_TIME;  // s; after a pause of this length, a blocked type is allowed again

  static bool TrackQuery(const std::string& callId);  // counts a call, and returns true if it has to be blocked
  // Returns true the first time that it is called after a type was blocked: the caller then has to report this to the server.
  // count: receives the number of calls since the last pause.
  static bool ServerLoggedQuery(const std::string& callId, int& count);

  // ---- for the developer tool
  static engine::Static<bool> IsVerboseLog;  // logs each call
  static void ForceServerSpam();             // sends one call twice as often as allowed
};
