#pragma once
#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "game/race/replays/DGhost.h"
#include "game/race/replays/Replay.h"

namespace KovraEngine::Replays {

// Keeps recordings on the device or on the server, and fetches them; what takes long is done by other threads. Of the ones on
// the device only the last stays, and those that were saved as persistent.
class GhostReplay {
 public:
  using Saved = engine::Callback<int, const std::string&>;                      // the server's error, the race's id
  using Loaded = engine::Callback<const std::string&, engine::Shared<DGhost>>;  // address, none when it failed
  using Read = engine::Callback<engine::Shared<DGhost>>;                        // none: damaged

  // `raceId` is the server's, or the name that the recording gets on the device. The callback comes from the server only.
  static void EnqueueSaveJob(
      const std::string& raceId, engine::Shared<Replay> replay, bool storeLocally, bool persistent, const Saved& callback);
  static void ExecuteSaveJobs();                                          // one after the other
  static void OnSaveGhostReturned(int error, const std::string& raceId);  // for whoever only wants to read in the log how it went
  static engine::Ref<engine::RunningRoutine> LoadAsync(
      const std::string& url, const std::string& serverReplayID, const Loaded& callback);
  // no callback: not there
  static engine::Ref<engine::RunningRoutine> LoadAsyncFromDisk(const std::string& ghostID, bool persistent, const Read& callback);
};

}  // namespace KovraEngine::Replays
