#pragma once
#include <string>
#include "engine/core/Static.h"

// Keeps a game gone wild from its server: a kind of call that comes too often without a pause is refused until it has been
// silent for a while. The session start may bring other limits.
class ServerCallFiltering {
 public:
  static engine::Static<int> MAX_QUERIES;             // calls without such a pause, the last that go through
  static engine::Static<float> MAX_TIME, BLOCK_TIME;  // s of silence after which counting begins anew; once refused
  static engine::Static<bool> ENABLED, IsVerboseLog;  // the second: each call is logged

  static bool TrackQuery(const std::string& callId);                     // counts a call; true: refuse it
  static bool ServerLoggedQuery(const std::string& callId, int& count);  // true once for each refusal that begins
  static void ForceServerSpam();                                         // to watch it: one call twice as often as allowed
};
