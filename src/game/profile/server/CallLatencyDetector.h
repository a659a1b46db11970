#pragma once
#include "engine/device/Device.h"
#include "game/profile/server/DServerCall.h"

// Measures how long the server takes to answer, and how long a call may therefore wait: before the first call of a run, every
// half hour, and when the device has changed its network. A test that failed stays due.
class CallLatencyDetector {
 public:
  static constexpr int DefaultTimeout = 20, MinTimeout = 5, MaxTimeout = 60;  // s
  static constexpr float CallDurationMultiplier = 4;

  // The callback hears how the test ended; at once, with success, when none is due or one already runs.
  void CheckLatency(delegateLoaded callback, bool force);
  bool DoesNeedToRecheckLatency() const;
  void Reset() { IdealTimeout = -1; }  // a test is due

  int IdealTimeout = 0;  // s; 0 or less before the first test

 private:
  void OnLatencyTestReturned(Row<DServerCall> row, int error);

  double nextCheckTime = 0, checkStartTime = 0;  // s of real time
  engine::Reachability lastCheckedReachability = engine::Reachability::None;
  bool isLatencyCheckInProgress = false;
  delegateLoaded onLatencyCheckedCallback;
};
