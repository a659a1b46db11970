#pragma once
#include <string>
#include "engine/core/Static.h"

// Protects the server from a malfunctioning game: a call that is sent too often without a pause is blocked until it has paused long
// enough. The session start may change the limits.
class ServerCallFiltering {
 public:
  // The limits, which the server can change.
  static engine::Static<bool> ENABLED;
  static engine::Static<int> MAX_QUERIES;   // number of calls of one type without a long enough pause
  static engine::Static<float> MAX_TIME;    // s; length of that pause
  static engine::Static<float> BLOCK_TIME;  // s; the same for a call that is already blocked

  static bool TrackQuery(const std::string& callId);                     // counts a call; true: block it
  static bool ServerLoggedQuery(const std::string& callId, int& count);  // true once for each time that the call gets blocked

  // ---- for the developer tool
  static engine::Static<bool> IsVerboseLog;  // logs each call
  static void ForceServerSpam();             // sends one call twice as often as allowed
};
