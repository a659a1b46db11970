#pragma once
#include "engine/core/Callback.h"
#include "engine/core/NotBuilt.h"
#include "race/replays/DGhost.h"

class OpponentLeaderboardData;

// Loads the recordings of a race, all at the same time.
class GhostLoader {
 public:
  using Loaded = engine::Callback<engine::Shared<DGhost>>;
  bool AddFromLeaderboard(engine::Shared<OpponentLeaderboardData>, const Loaded&) { return engine::NotBuilt("GhostLoader::AddFromLeaderboard"); }
  bool AddFromDisk(const std::string&, bool, const Loaded&) { return engine::NotBuilt("GhostLoader::AddFromDisk"); }
};
