#pragma once
#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "game/race/replays/DGhost.h"

class OpponentLeaderboardData;

// Loads the recordings of a race, all at the same time. Whoever adds one gets it by callback.
class GhostLoader : public engine::Object {
 public:
  using Loaded = engine::Callback<engine::Shared<DGhost>>;
  bool AddFromLeaderboard(engine::Shared<OpponentLeaderboardData> playerData, const Loaded& callback);  // false: nothing to load
  bool AddFromDisk(const std::string& ghostId, bool persistent, const Loaded& callback);
  engine::Routine LoadAsync();          // until all of them are there
  void ClearTasks() { tasks.clear(); }  // they go on, but nobody waits for them

 private:
  std::vector<engine::Ref<engine::RunningRoutine>> tasks;
};
