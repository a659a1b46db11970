#pragma once
#include "engine/core/Maths.h"
#include "game/race/replays/Replay.h"

// Returns the recording of a car that drives along x at 10 m/s and turns slowly. It boosts in every other keyframe.
// interval: s between two keyframes
inline KovraEngine::Replays::Replay RecordedDrive(int keyframes, float interval = .5f, float degreesPerKeyframe = 1) {
  using KovraEngine::Replays::ReplayKeyframe;
  constexpr float speed = 10;  // m/s
  KovraEngine::Replays::Replay replay;
  for (int i = 0; i < keyframes; ++i) {
    const float time = float(i) * interval;
    replay.AddKeyframe({
        .Timestamp = time,
        .Position = {time * speed, 0, 0},
        .Rotation = engine::Euler(0, float(i) * degreesPerKeyframe, 0),
        .Flags = i % 2 ? ReplayKeyframe::Boosting : ReplayKeyframe::None,
    });
  }
  return replay;
}
