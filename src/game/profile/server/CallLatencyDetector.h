#pragma once
#include "engine/device/Device.h"
#include "game/profile/server/DServerCall.h"

struct LatencyCheckOptions {
  bool force = false;  // runs a test even if none is due
};

// Measures the server's response time, and derives the timeout of calls from it. A test is due before the first call of a run,
// every half hour, and when the device's network has changed. Failed tests are repeated.
class CallLatencyDetector {
 public:
  static constexpr int DefaultTimeout = 20;  // s, until a test has succeeded
  // The timeout of calls is a multiple of the last test's duration, which is limited to this range.
  // So timeouts are between 20 and 240 s.
  static constexpr int MinTimeout = 5;   // s
  static constexpr int MaxTimeout = 60;  // s
  static constexpr float CallDurationMultiplier = 4;

  // The callback receives the test's result. It is called at once, with success, if no test is due, or if one is already running:
  // the caller then uses the previous timeout.
  void CheckLatency(delegateLoaded callback, LatencyCheckOptions options = {});
  bool DoesNeedToRecheckLatency() const;
  void Reset() { IdealTimeout = 0; }  // makes a test due

  bool HasMeasured() const { return IdealTimeout > 0; }

  int IdealTimeout = 0;  // s; 0: not measured

 private:
  void OnLatencyTestReturned(Row<DServerCall> row, int error);

  static constexpr double checkInterval = 30 * 60;  // s
  double nextCheckTime = 0;                         // s of real time
  double checkStartTime = 0;                        // s of real time
  engine::Reachability lastCheckedReachability = engine::Reachability::None;
  bool isLatencyCheckInProgress = false;
  delegateLoaded onLatencyCheckedCallback;
};
