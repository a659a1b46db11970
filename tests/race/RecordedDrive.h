#pragma once
#include "engine/core/Maths.h"
#include "game/race/replays/Replay.h"

// Returns the recording of a car that drives along x at 10 m/s and turns slowly. It boosts in every other keyframe.
inline KovraEngine::Replays::Replay RecordedDrive(int keyframes, float interval = .5f, float degreesPerKeyframe = 1) {
  using KovraEngine::Replays::ReplayKeyframe;
  KovraEngine::Replays::Replay replay;
  for (int i = 0; i < keyframes; ++i) {
    const float time = float(i) * interval;
    const engine::Vector3 position(time * 10, 0, 0);
    const engine::Quaternion rotation = engine::Euler(0, float(i) * degreesPerKeyframe, 0);
    replay.AddKeyframe({ReplayKeyframe::Full, time, position, rotation, uint8_t(i % 2 ? ReplayKeyframe::Boosting : 0)});
  }
  return replay;
}
