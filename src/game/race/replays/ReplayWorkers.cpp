/*
 * Both conversions run as tasks on one shared pool of threads, which is created when either
 * function is first called.
 */
#include "game/race/replays/ReplayWorkers.h"

using engine::Shared, engine::Task;

namespace KovraEngine::Replays {

static engine::WorkerPool& Workers() {
  constexpr int threads = 5;  // a challenge loads the recordings of four leaders and the player's own
  static engine::WorkerPool workers("ReplayJobThread", threads);
  return workers;
}

Shared<Task<std::string>> ReplayWorkers::Encode(Shared<Replay> replay) {
  // The lambda holds its own shared pointer, so the recording stays alive until the task has run,
  // even if the caller drops it.
  return engine::StartTask<std::string>(Workers(), [replay] { return replay->SerializeToBase64(); });
}

Shared<Task<Shared<Replay>>> ReplayWorkers::Decode(std::string text) {
  return engine::StartTask<Shared<Replay>>(Workers(), [text = std::move(text)] {
    const auto replay = engine::MakeShared<Replay>();
    replay->Deserialize(text);
    return replay;
  });
}

}  // namespace KovraEngine::Replays
