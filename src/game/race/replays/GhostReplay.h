#pragma once
#include <string>
#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "game/race/replays/DGhost.h"
#include "game/race/replays/Replay.h"

namespace KovraEngine::Replays {

struct ReplaySaveOptions {
  bool storeLocally = false;  // saves the recording on the device instead of the server
  bool persistent = false;    // with storeLocally: this recording is kept when others are saved

  // ---- not used by the game yet
  using Saved = engine::Callback<int, const std::string&>;
  Saved callback = {};  // gets the server's error code and the recording's id; not called for recordings on the device
};
struct ReplayLoadOptions {
  bool persistent = false;  // the recording was saved as persistent
};

// Saves recordings on the device or on the server, and loads them. On the device, each saved recording replaces all others, except
// for those saved as persistent.
//   GhostReplay.cpp          saving; recordings on the device
//   GhostReplayDownload.cpp  loading from the server
class GhostReplay {
 public:
  using Downloaded = engine::Callback<const std::string&, engine::Shared<DGhost>>;  // the URL, and the ghost or null after an error
  using LoadedFromDisk = engine::Callback<engine::Shared<DGhost>>;                  // null if the recording is damaged

  // Start of the file names of persistent recordings.
  static constexpr const char* persistentPrefix = "[PERSIST]_";

  // Saving takes two calls: EnqueueSaveJob adds a recording to a queue, and ExecuteSaveJobs saves all queued recordings, one after
  // the other. id: on the server, the id of the race; on the device, any name without a slash.
  static void EnqueueSaveJob(const std::string& id, engine::Shared<Replay> replay, const ReplaySaveOptions& options);
  static void ExecuteSaveJobs();

  // Loads a recording from the server. The callback isn't called if the URL or the id is empty.
  static engine::Ref<engine::RunningRoutine> LoadAsync(
      const std::string& url, const std::string& serverReplayID, const Downloaded& callback);
  // Loads a recording from the device. The callback isn't called if the recording doesn't exist.
  static engine::Ref<engine::RunningRoutine> LoadAsyncFromDisk(
      const std::string& ghostID, const LoadedFromDisk& callback, ReplayLoadOptions options = {});

  // ---- not called by the game yet
  static void OnSaveGhostReturned(int error, const std::string& raceId);  // a callback that only logs the result
};

}  // namespace KovraEngine::Replays
