/*
 * Parses a recording once and then places a vehicle along it. AtFirstFrame creates the replay
 * system, shares it with the gizmos and starts the playback; from then on, Move passes it the
 * current time plus the head start. That time comes from the race in AfterFrame, or from
 * SetPlaybackTime.
 */
#include "tools/replays/ReplayPlayback.h"
#include "engine/core/Log.h"
#include "engine/core/Value.h"
#include "game/race/session/GameEngine.h"

namespace KovraEngine::Replays {

// ---- reading

// Reads a recording, and returns false if the text is invalid. Reads into a copy, so that `replay` is never incomplete.
template <class F> static bool TryRead(Replay& replay, const char* format, F read) {
  try {
    Replay complete;
    read(complete);
    replay = std::move(complete);
    return true;
  } catch (const std::exception& fault) {
    engine::LogError(std::string("Failed to deserialize ") + format + " replay data. " + fault.what());
    return false;
  }
}

// The JSON is only a wrapper: its ghostData text goes to the same Deserialize as the Base64 text.
bool ReplayPlayback::TryParseJSON(Replay& replay, const std::string& json) {
  return !json.empty() &&
      TryRead(replay, "JSON", [&](Replay& target) { target.Deserialize(engine::ReadJson(json)["ghostData"].AsText()); });
}

bool ReplayPlayback::TryParseBase64(Replay& replay, const std::string& text) {
  return TryRead(replay, "Base64", [&](Replay& target) { target.Deserialize(text); });
}

engine::Shared<Replay> ReplayPlayback::ParseReplay() const {
  engine::Shared<Replay> replay = engine::MakeShared<Replay>();
  const bool isJson = TryParseJSON(*replay, m_GhostJson);  // logs an error if the text is invalid; an empty one is just skipped
  if (!isJson) TryParseBase64(*replay, m_ReplayBase64);
  return replay;
}

// ---- playing

void ReplayPlayback::AtFirstFrame() {
  mReplaySystem = engine::MakeShared<ReplaySystem>();
  mReplayData = ParseReplay();
  if (!m_VehicleTransform) return;
  // Gizmos that are already on the vehicle are reused, so that no second set is added.
  engine::Ref<GhostDriverGizmos> gizmos = m_VehicleTransform->object->Get<GhostDriverGizmos>();
  if (!gizmos) gizmos = m_VehicleTransform->object->Add<GhostDriverGizmos>();
  gizmos->ReplaySystem = mReplaySystem;
  gizmos->Options = m_GizmoOptions;
  mReplaySystem->StartPlayback(mReplayData, m_VehicleTransform, /*startTime=*/0);
}

// Before AtFirstFrame there is no replay system, so a time set that early is just stored. With a
// time of 12 s and a head start of 0.5 s, the recording is played at 12.5 s.
void ReplayPlayback::Move() {
  if (mReplaySystem && mReplaySystem->CurrentState() == ReplaySystem::State::Playing)
    mReplaySystem->Playback(mPlaybackTime + m_HeadStart);
}

void ReplayPlayback::SetPlaybackTime(float seconds) {
  mPlaybackTime = seconds;
  Move();
}

// With AutoPlay on, the race's time replaces one given to SetPlaybackTime; without a race, the
// last time stays. Move runs in either case, so a changed m_HeadStart takes effect by itself.
void ReplayPlayback::AfterFrame() {
  engine::Ref<GameEngine> race;
  if (AutoPlay && GameEngine::TryGetInstance(race)) mPlaybackTime = race->TimeElapsed();
  Move();
}

}  // namespace KovraEngine::Replays
