#pragma once
#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "game/race/replays/DGhost.h"
#include "game/race/replays/Replay.h"

namespace KovraEngine::Replays {

// Saves recordings on the device or on the server, and loads them. Slow steps run in worker threads. The device keeps only the last
// recording, and those saved as persistent.
class GhostReplay {
 public:
  using Saved = engine::Callback<int, const std::string&>;                      // the server's error code, and the race's id
  using Loaded = engine::Callback<const std::string&, engine::Shared<DGhost>>;  // the URL, and the ghost or null after an error
  using Read = engine::Callback<engine::Shared<DGhost>>;                        // null if the recording is damaged

  // raceId is the server's id of the race, or the recording's name on the device. The callback is called only when saving on the
  // server.
  static void EnqueueSaveJob(
      const std::string& raceId, engine::Shared<Replay> replay, bool storeLocally, bool persistent, const Saved& callback);
  static void ExecuteSaveJobs();                                          // one after the other
  static void OnSaveGhostReturned(int error, const std::string& raceId);  // a callback that only logs the result
  static engine::Ref<engine::RunningRoutine> LoadAsync(
      const std::string& url, const std::string& serverReplayID, const Loaded& callback);
  // The callback isn't called if there is no such recording.
  static engine::Ref<engine::RunningRoutine> LoadAsyncFromDisk(const std::string& ghostID, bool persistent, const Read& callback);
};

}  // namespace KovraEngine::Replays
