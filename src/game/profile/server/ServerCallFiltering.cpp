#include "game/profile/server/ServerCallFiltering.h"
#include "core/QuonLog.h"
#include "engine/core/Frame.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/ProfileRoutines.h"
#include "game/profile/server/ErrorCode.h"

engine::Static<bool> ServerCallFiltering::ENABLED{true};
engine::Static<int> ServerCallFiltering::MAX_QUERIES{40};
engine::Static<float> ServerCallFiltering::MAX_TIME{60};
engine::Static<float> ServerCallFiltering::BLOCK_TIME{147};
engine::Static<bool> ServerCallFiltering::IsVerboseLog;

namespace {

// The calls of one type since their last pause.
struct TimeTrack {
  double MostRecentTime = 0;  // of the last call, in s of real time
  int Count = 0;
  bool ServerLogged = false;  // the server knows that the call is blocked

  bool Block() const { return Count > ServerCallFiltering::MAX_QUERIES; }  // true if the last call is blocked
  // Returns true if the last call was so long ago that counting starts again. Blocked calls count as well, so a call that is
  // repeated without a pause stays blocked.
  bool Expired(double now) const {
    const double longEnough = Block() ? ServerCallFiltering::BLOCK_TIME : ServerCallFiltering::MAX_TIME;  // s
    return now - MostRecentTime > longEnough;
  }
};
engine::Static<std::unordered_map<std::string, TimeTrack>> queries;

void LogCall(const std::string& event, const std::string& callId, int count) {
  if (ServerCallFiltering::IsVerboseLog)
    QuonLog::Log("ServerCallFiltering::" + event + ": [" + callId + "] " + std::to_string(count), QuonLog::Importance::Always);
}

}  // namespace

bool ServerCallFiltering::TrackQuery(const std::string& callId) {
  const double now = engine::Clock::realTime;
  TimeTrack& track = queries[callId];
  if (track.Expired(now)) track = {};
  track.MostRecentTime = now;
  ++track.Count;
  LogCall("TrackQuery", callId, track.Count);
  return track.Block();
}

bool ServerCallFiltering::ServerLoggedQuery(const std::string& callId, int& count) {
  TimeTrack& track = queries[callId];
  count = track.Count;
  const bool wasLogged = std::exchange(track.ServerLogged, true);
  return !wasLogged;
}

// ---- for the developer tool: tests the filter with more calls than allowed

static engine::Static<bool> isTestSpamming;
static engine::Static<int> spamTestCount;  // number of responses

static void OnRefreshGiftsReturned(Row<DServerCall> item, int error) {
  if (error != ErrorCode::SUCCESS) return;
  ++spamTestCount.value;
  LogCall("OnRefreshGiftsReturned", item->id, spamTestCount.value);
}

static engine::Routine Spam() {
  constexpr float pause = .0174f;  // s, about one frame
  spamTestCount = 0;
  for (int calls = 2 * ServerCallFiltering::MAX_QUERIES; calls > 0; --calls) {
    Data_Common::ServerCalls().giftsGet()->Call(
        engine::Value::List{}, {ProfileRoutines::Instance().Get(), &OnRefreshGiftsReturned});
    co_await engine::Seconds(pause);
  }
  isTestSpamming = false;
}

void ServerCallFiltering::ForceServerSpam() {
  if (isTestSpamming.value) return;
  isTestSpamming = true;
  ProfileRoutines::Start(Spam());
}
