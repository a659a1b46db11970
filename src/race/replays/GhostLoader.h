#pragma once
#include "engine/core/Callback.h"
#include "engine/core/NotBuilt.h"
#include "engine/core/Routine.h"
#include "race/replays/DGhost.h"

class OpponentLeaderboardData;

// Loads the recordings of a race, all at the same time.
class GhostLoader : public engine::Object {
 public:
  using Loaded = engine::Callback<engine::Shared<DGhost>>;
  bool AddFromLeaderboard(engine::Shared<OpponentLeaderboardData>, const Loaded&) { return engine::NotBuilt("GhostLoader::AddFromLeaderboard"); }
  engine::Routine LoadAsync() { return engine::NotBuilt("GhostLoader::LoadAsync"); }   // until all of them are there
  void ClearTasks() {}                                 // none are kept yet
  bool AddFromDisk(const std::string&, bool, const Loaded&) { return engine::NotBuilt("GhostLoader::AddFromDisk"); }
};
