#include "game/race/replays/GhostLoader.h"
#include "game/meta/events/OpponentData.h"

using KovraEngine::Replays::GhostReplay;

bool GhostLoader::AddFromLeaderboard(engine::Shared<OpponentLeaderboardData> playerData, const Loaded& callback) {
  const auto ghost = playerData ? playerData->Ghost() : nullptr;
  const bool isLoaded = ghost && ghost->Replay();
  if (!ghost || isLoaded || ghost->ghostURL.empty()) return false;
  const GhostReplay::Loaded onLoaded(
      this, [callback](const std::string&, engine::Shared<DGhost> loadedGhost) { callback(loadedGhost); });
  tasks.push_back(GhostReplay::LoadAsync(ghost->ghostURL, ghost->serverReplayID, onLoaded));
  return true;
}

bool GhostLoader::AddFromDisk(const std::string& ghostId, const Loaded& callback, KovraEngine::Replays::ReplayLoadOptions options) {
  if (ghostId.empty()) return false;
  tasks.push_back(GhostReplay::LoadAsyncFromDisk(ghostId, callback, options));
  return true;
}

engine::Routine GhostLoader::LoadAsync() {
  for (const auto& task : std::vector(tasks)) co_await task;  // a copy, since ClearTasks may empty the list meanwhile
  tasks.clear();
}
