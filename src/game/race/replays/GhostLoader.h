#pragma once
#include <string>
#include <vector>
#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "game/race/replays/GhostReplay.h"

class OpponentLeaderboardData;

// Loads the recordings of a race in parallel. RaceLoader owns it, and the game mode adds the recordings that it needs.
class GhostLoader : public engine::Object {
 public:
  using Loaded = engine::Callback<engine::Shared<DGhost>>;  // null if loading failed

  // Starts to load the recording of a player in a leaderboard. Returns false if there is none, or if it is loaded already.
  bool AddFromLeaderboard(engine::Shared<OpponentLeaderboardData> playerData, const Loaded& callback);
  // Starts to load a recording from the device. Returns false if the id is empty. The callback isn't called if there is no such
  // recording.
  bool AddFromDisk(const std::string& ghostId, const Loaded& callback, KovraEngine::Replays::ReplayLoadOptions options = {});

  engine::Routine LoadAsync();          // waits until all recordings are loaded
  void ClearTasks() { tasks.clear(); }  // running tasks continue, but LoadAsync doesn't wait for them

 private:
  std::vector<engine::Ref<engine::RunningRoutine>> tasks;
};
