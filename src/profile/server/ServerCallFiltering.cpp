/*
 * Counts calls per id and tells when an id has exceeded its limit. TrackQuery counts a call and
 * answers whether to refuse it; ServerLoggedQuery then answers true once per track, so that a
 * refusal is reported a single time.
 */
#include "profile/server/ServerCallFiltering.h"
#include "engine/core/Frame.h"

engine::Static<int> ServerCallFiltering::MAX_QUERIES{40};
engine::Static<float> ServerCallFiltering::MAX_TIME{60}, ServerCallFiltering::BLOCK_TIME{147};
engine::Static<bool> ServerCallFiltering::ENABLED{true};

namespace {

// The calls of one kind since its last pause.
struct TimeTrack {
  double MostRecentTime = 0;  // s
  int Count = 0;
  bool ServerLogged = false;  // the server has heard that it is refused

  bool Block() const { return Count > ServerCallFiltering::MAX_QUERIES; }
  bool Expired(double now) const {
    // Measured from the latest call, refused ones included: with the defaults the 41st call
    // blocks, and only a gap of over 147 s clears it.
    return now - MostRecentTime > (Block() ? ServerCallFiltering::BLOCK_TIME : ServerCallFiltering::MAX_TIME);
  }
};
engine::Static<std::unordered_map<std::string, TimeTrack>> queries;

}  // namespace

bool ServerCallFiltering::TrackQuery(const std::string& callId) {
  const double now = engine::Clock::realTime;
  TimeTrack& track = queries[callId];
  if (track.Expired(now)) track = {};
  track.MostRecentTime = now;
  ++track.Count;
  return track.Block();
}

bool ServerCallFiltering::ServerLoggedQuery(const std::string& callId, int& count) {
  TimeTrack& track = queries[callId];
  count = track.Count;
  return !std::exchange(track.ServerLogged, true);
}
