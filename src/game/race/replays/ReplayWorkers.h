#pragma once
#include <string>
#include "engine/core/Task.h"
#include "game/race/replays/Replay.h"

namespace KovraEngine::Replays {

// Converts recordings in worker threads, since long ones take more time than a frame. After a failure, the task has no result.
struct ReplayWorkers {
  // Converts a recording to Base64 text. The recording must not change meanwhile.
  static engine::Shared<engine::Task<std::string>> Encode(engine::Shared<Replay> replay);
  static engine::Shared<engine::Task<engine::Shared<Replay>>> Decode(std::string text);
};

}  // namespace KovraEngine::Replays
