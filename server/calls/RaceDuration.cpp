#include "server/calls/RaceDuration.h"

namespace server {

int64_t SecondsDriven(const Call& call) {
  constexpr int64_t longEnough = day;  // a duration that allows every result
  const int64_t duration = call.now - call.account["race"]["began"].AsLong();
  const bool isOnThisMachine = call.caller.empty();  // players on this machine are trusted
  return isOnThisMachine || duration < 0 ? longEnough : duration;
}

void CheckDuration(const Call& call, int64_t minSeconds) {
  const int64_t duration = SecondsDriven(call);
  if (duration < minSeconds) throw Refusal(ErrorCode::UNKNOWN_ERROR, "impossible result after " + std::to_string(duration) + " s");
}

}  // namespace server
