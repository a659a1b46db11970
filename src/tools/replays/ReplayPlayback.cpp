#include "tools/replays/ReplayPlayback.h"
#include "engine/core/Log.h"
#include "engine/core/Value.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/session/GameEngine.h"
#include "tools/DebugDraw.h"

namespace KovraEngine::Replays {

// ---- the recorded path

void GhostDriverGizmos::AtFirstFrame() {
  if (ReplaySystem) return;
  if (const engine::Ref<GhostDriver> driver = object->Get<GhostDriver>()) ReplaySystem = driver->ReplaySystem();
}

static ImU32 ColorOf(const ReplayKeyframe& keyframe) {
  if (keyframe.IsBoosting()) return DebugDraw::yellow;
  if (keyframe.IsCrashed()) return DebugDraw::red;
  return DebugDraw::blue;
}

void GhostDriverGizmos::Draw() {
  if (!ReplaySystem || !ReplaySystem->Replay()) return;
  const DebugDraw debugDraw;
  float distance = 0;
  const ReplayKeyframe* previous = nullptr;
  for (const ReplayKeyframe& keyframe : ReplaySystem->Replay()->Keyframes) {
    if (previous) {
      debugDraw.Line(previous->Position, keyframe.Position, ColorOf(keyframe));
      const float previousDistance = distance;
      distance += engine::Magnitude(keyframe.Position - previous->Position);
      constexpr float labelDistance = 50;  // m
      const bool isLabelDue = int(previousDistance / labelDistance) != int(distance / labelDistance);
      if (Options & ShowDistanceLabels && isLabelDue) {
        char text[48];
        std::snprintf(text, sizeof text, "%.0f m, %.1f s", distance, keyframe.Timestamp);
        debugDraw.Label(keyframe.Position + engine::Vector3(0, 1, 0), text);
      }
    }
    previous = &keyframe;
  }
}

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
bool ReplayPlayback::TryParseJSON(Replay& replay, const std::string& json) {
  return !json.empty() &&
      TryRead(replay, "JSON", [&](Replay& target) { target.Deserialize(engine::ReadJson(json)["ghostData"].AsText()); });
}
bool ReplayPlayback::TryParseBase64(Replay& replay, const std::string& text) {
  return TryRead(replay, "Base64", [&](Replay& target) { target.Deserialize(text); });
}
engine::Shared<Replay> ReplayPlayback::ParseReplay() const {
  engine::Shared<Replay> replay = engine::MakeShared<Replay>();
  if (!TryParseJSON(*replay, m_GhostJson)) TryParseBase64(*replay, m_ReplayBase64);
  return replay;
}

// ---- playing

void ReplayPlayback::AtFirstFrame() {
  mReplaySystem = engine::MakeShared<ReplaySystem>();
  mReplayData = ParseReplay();
  if (!m_VehicleTransform) return;
  engine::Ref<GhostDriverGizmos> gizmos = m_VehicleTransform->object->Get<GhostDriverGizmos>();
  if (!gizmos) gizmos = m_VehicleTransform->object->Add<GhostDriverGizmos>();
  gizmos->ReplaySystem = mReplaySystem;
  gizmos->Options = m_GizmoOptions;
  mReplaySystem->StartPlayback(mReplayData, m_VehicleTransform, /*startTime=*/0);
}

void ReplayPlayback::Move() {
  if (mReplaySystem && mReplaySystem->CurrentState() == ReplaySystem::State::Playing)
    mReplaySystem->Playback(mPlaybackTime + m_HeadStart);
}
void ReplayPlayback::SetPlaybackTime(float seconds) {
  mPlaybackTime = seconds;
  Move();
}

void ReplayPlayback::AfterFrame() {
  engine::Ref<GameEngine> race;
  if (AutoPlay && GameEngine::TryGetInstance(race)) mPlaybackTime = race->TimeElapsed();
  Move();
}

}  // namespace KovraEngine::Replays
