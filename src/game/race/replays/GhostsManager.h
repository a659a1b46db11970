#pragma once
#include <string>
#include <vector>
#include "engine/core/Static.h"
#include "game/race/replays/DGhost.h"

// The ghosts of the developer panel for saved recordings (tools/replays/SavedReplays.h): a text file with one ghost per line. Races
// don't use it.
class GhostsManager {
 public:
  static engine::Static<std::vector<engine::Shared<DGhost>>> ghostList;
  static constexpr char delimiter = '\n';
  static std::string FilePath();

  // These functions throw the exceptions of Files. Saving replaces the file, so load it first.
  static void CreateNewGhost(engine::Shared<DGhost> ghost);  // adds the ghost, and saves the file
  static void SaveGhostsToFile();
  static void Load();  // throws if a line can't be read, and then changes nothing
};
