/*
 * Starts each requested recording as a running task and collects the tasks in one list, so that a
 * single routine can wait for the whole batch. Results reach the callers through their callbacks,
 * not through the list.
 */
#include "game/race/replays/GhostLoader.h"
#include "game/meta/events/OpponentData.h"

using KovraEngine::Replays::GhostReplay;

bool GhostLoader::AddFromLeaderboard(engine::Shared<OpponentLeaderboardData> playerData, const Loaded& callback) {
  const auto ghost = playerData ? playerData->Ghost() : nullptr;
  if (!ghost || ghost->ghostURL.empty()) return false;
  const bool isLoaded = bool(ghost->Replay());
  if (isLoaded) return false;

  const auto onLoaded = [callback](const std::string& /*url*/, engine::Shared<DGhost> loadedGhost) { callback(loadedGhost); };
  tasks.push_back(GhostReplay::LoadAsync(ghost->ghostURL, ghost->serverReplayID, engine::Then(onLoaded)));
  return true;
}

bool GhostLoader::AddFromDisk(const std::string& ghostId, const Loaded& callback, KovraEngine::Replays::ReplayLoadOptions options) {
  if (ghostId.empty()) return false;
  tasks.push_back(GhostReplay::LoadAsyncFromDisk(ghostId, callback, options));
  return true;
}

engine::Routine GhostLoader::LoadAsync() {
  for (const auto& task : std::vector(tasks)) co_await task;  // a copy, since ClearTasks may empty the list meanwhile
  // Tasks added during the wait are missing from the copy and are dropped here, so add all
  // recordings before starting this routine.
  tasks.clear();
}
