#pragma once
#include <string>
#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "game/race/replays/DGhost.h"
#include "game/race/replays/Replay.h"

namespace KovraEngine::Replays {

struct ReplaySaveOptions {
  using Saved = engine::Callback<int, const std::string&>;
  bool storeLocally = false;  // saves the recording on the device instead of the server
  bool persistent = false;    // with storeLocally: this recording is kept when others are saved
  Saved callback = {};  // gets the server's error code and the race's id; only called for recordings that were sent to the server
};
struct ReplayLoadOptions {
  bool persistent = false;  // the recording was saved as persistent
};

// Saves recordings on the device or on the server, and loads them. Slow steps run in worker threads. On the device, each saved
// recording replaces all others, except for those saved as persistent.
class GhostReplay {
 public:
  using Loaded = engine::Callback<const std::string&, engine::Shared<DGhost>>;  // the URL, and the ghost or null after an error
  using Read = engine::Callback<engine::Shared<DGhost>>;                        // null if the recording is damaged

  // Start of the file names of recordings that are kept when others are deleted.
  static constexpr const char* persistentPrefix = "[PERSIST]_";

  // raceId is the server's id of the race, or the recording's name on the device.
  static void EnqueueSaveJob(const std::string& raceId, engine::Shared<Replay> replay, const ReplaySaveOptions& options);
  static void ExecuteSaveJobs();  // saves the queued recordings one after the other
  // Loads a recording from the server. serverReplayID is stored in the ghost. The callback isn't called if the URL or the id is
  // empty.
  static engine::Ref<engine::RunningRoutine> LoadAsync(
      const std::string& url, const std::string& serverReplayID, const Loaded& callback);
  // Loads a recording from the device. The callback isn't called if the recording doesn't exist.
  static engine::Ref<engine::RunningRoutine> LoadAsyncFromDisk(
      const std::string& ghostID, const Read& callback, ReplayLoadOptions options = {});

  // ---- not called by the game yet
  static void OnSaveGhostReturned(int error, const std::string& raceId);  // a callback that only logs the result
};

}  // namespace KovraEngine::Replays
