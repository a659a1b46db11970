/*
 * Times a test call to the server and turns its duration into the timeout for other calls.
 * CheckLatency starts the test and keeps the callback; OnLatencyTestReturned updates the timeout
 * and hands the result on.
 */
#include "game/profile/server/CallLatencyDetector.h"
#include "engine/core/Frame.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"

using engine::Clock, engine::Device, engine::Reachability;

static constexpr double testInterval = 30 * 60;  // s

bool CallLatencyDetector::DoesNeedToRecheckLatency() const {
  if (isLatencyCheckInProgress) return false;
  return !HasMeasured() || nextCheckTime < Clock::realTime || Device::GetReachability() != lastCheckedReachability;
}

void CallLatencyDetector::CheckLatency(delegateLoaded callback, LatencyCheckOptions options) {
  const bool isDue = options.force || DoesNeedToRecheckLatency();
  if (isLatencyCheckInProgress || !isDue) return callback(nullptr, ErrorCode::SUCCESS);
  const Reachability network = Device::GetReachability();
  if (network == Reachability::None && !Storage::ServerSettings().IsServerLocal())
    return callback(nullptr, ErrorCode::CALL_ERROR_ID_NORESPONSE);

  lastCheckedReachability = network;
  onLatencyCheckedCallback = std::move(callback);
  checkStartTime = Clock::realTime;
  // Set before the call, which asks for a latency check itself before it is sent and would
  // otherwise start another test.
  isLatencyCheckInProgress = true;
  Data_Common::ServerCalls().sessionLatencyTest()->Call(
      engine::Value::List(), engine::To<&CallLatencyDetector::OnLatencyTestReturned>(this));
}

void CallLatencyDetector::OnLatencyTestReturned(Row<DServerCall> row, int error) {
  isLatencyCheckInProgress = false;
  const bool hasServerAnswered = !ErrorCode::IsClientError(error);  // even if it refuses the call
  if (hasServerAnswered) {
    const double limitedDuration = std::clamp<double>(Clock::realTime - checkStartTime, MinTimeout, MaxTimeout);
    // A test of 7.2 s gives 28.8, rounded up to 29 s; one of 0.3 s counts as 5 and gives 20 s.
    idealTimeout = int(std::ceil(limitedDuration * CallDurationMultiplier));
    nextCheckTime = Clock::realTime + testInterval;
  }
  // The member is emptied first, so that the callback can start a new check without that check's
  // callback being lost.
  std::exchange(onLatencyCheckedCallback, {})(row, error);
}
