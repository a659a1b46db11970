/*
 * Draws a recorded drive as a chain of coloured lines, labelled along the way with distance and
 * time. The recording is taken from the object's ghost driver in the first frame, unless one was
 * assigned before; without a recording, nothing is drawn.
 */
#include "tools/replays/GhostDriverGizmos.h"
#include "game/race/replays/GhostDriver.h"
#include "tools/DebugDraw.h"

namespace KovraEngine::Replays {

void GhostDriverGizmos::AtFirstFrame() {
  if (ReplaySystem) return;
  if (const engine::Ref<GhostDriver> driver = object->Get<GhostDriver>()) ReplaySystem = driver->ReplaySystem();
}

// Boosting takes precedence: a keyframe that is both boosting and crashed is yellow.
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
      // A label is due when a segment crosses a multiple of 50 m: from 48 m to 53 m the quotient
      // rises from 0 to 1. A segment that crosses several multiples gets one label, at its end.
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

}  // namespace KovraEngine::Replays
