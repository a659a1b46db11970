#pragma once
#include <string>
#include "engine/core/Static.h"

// Protects the server from a malfunctioning game: a call that is sent too often without a pause is blocked until it has paused long
// enough. The session start may change the limits.
class ServerCallFiltering {
 public:
  static engine::Static<int> MAX_QUERIES;             // maximum number of calls without such a pause
  static engine::Static<float> MAX_TIME, BLOCK_TIME;  // length in s of the pause that resets the count, normally and while blocked
  static engine::Static<bool> ENABLED, IsVerboseLog;  // IsVerboseLog: log each call

  static bool TrackQuery(const std::string& callId);                     // counts a call; true: block it
  static bool ServerLoggedQuery(const std::string& callId, int& count);  // true once for each time that the call gets blocked
  static void ForceServerSpam();                                         // for testing: sends one call twice as often as allowed
};
