#pragma once
#include "engine/core/Callback.h"
#include "engine/core/NotBuilt.h"
#include "race/replays/DGhost.h"
#include "race/replays/Replay.h"

namespace KovraEngine::Replays {

// Keeps recordings on the device or on the server, and fetches them.
class GhostReplay {
 public:
  using Saved = engine::Callback<int, const std::string&>;             // error, id
  using Loaded = engine::Callback<const std::string&, engine::Shared<DGhost>>;         // address, none when it failed
  static void EnqueueSaveJob(const std::string&, engine::Shared<Replay>, bool, bool, const Saved&) { engine::NotBuilt("GhostReplay::EnqueueSaveJob"); }
  static void ExecuteSaveJobs() { engine::NotBuilt("GhostReplay::ExecuteSaveJobs"); }
  static void LoadAsync(const std::string&, const std::string&, const Loaded&) { engine::NotBuilt("GhostReplay::LoadAsync"); }
};

}  // namespace KovraEngine::Replays
