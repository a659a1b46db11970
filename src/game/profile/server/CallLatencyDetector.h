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
  // The duration of the last test is limited to MinTimeout and MaxTimeout. Four times this duration is the timeout of calls, so it
  // is between 20 and 240 s.
  static constexpr int MinTimeout = 5;   // s
  static constexpr int MaxTimeout = 60;  // s
  static constexpr float CallDurationMultiplier = 4;

  // The callback receives the test's result. It is called at once:
  //   with an error if the device has no network, and the server is on another machine
  //   with success if no test is due, or if one is already running: the caller then uses the previous timeout
  void CheckLatency(delegateLoaded callback, LatencyCheckOptions options = {});
  bool DoesNeedToRecheckLatency() const;
  void Reset() { idealTimeout = 0; }                 // deletes the measured time, so that a test is due
  int IdealTimeout() const { return idealTimeout; }  // timeout of calls in s; 0: not measured
  bool HasMeasured() const { return idealTimeout > 0; }

 private:
  void OnLatencyTestReturned(Row<DServerCall> row, int error);

  int idealTimeout = 0;       // s; 0: not measured
  double nextCheckTime = 0;   // in s, as Clock::realTime
  double checkStartTime = 0;  // in s, as Clock::realTime
  engine::Reachability lastCheckedReachability = engine::Reachability::None;
  bool isLatencyCheckInProgress = false;
  delegateLoaded onLatencyCheckedCallback;
};
