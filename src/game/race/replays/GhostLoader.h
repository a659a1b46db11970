#pragma once
#include <string>
#include <vector>
#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "game/race/replays/GhostReplay.h"

class OpponentLeaderboardData;

// Loads the recordings of a race in parallel. Each recording has a callback, which gets the ghost, or null if loading fails. If a
// recording doesn't exist on the device, its callback isn't called.
class GhostLoader : public engine::Object {
 public:
  using Loaded = engine::Callback<engine::Shared<DGhost>>;
  // Start to load a recording. Return false if there is none, or if it is loaded already. playerData: the recording's entry in the
  // leaderboard
  bool AddFromLeaderboard(engine::Shared<OpponentLeaderboardData> playerData, const Loaded& callback);
  bool AddFromDisk(const std::string& ghostId, const Loaded& callback, KovraEngine::Replays::ReplayLoadOptions options = {});
  engine::Routine LoadAsync();          // waits until all recordings are loaded
  void ClearTasks() { tasks.clear(); }  // running tasks continue, but LoadAsync doesn't wait for them

 private:
  std::vector<engine::Ref<engine::RunningRoutine>> tasks;
};
