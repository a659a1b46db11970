#pragma once
#include <string>
#include <vector>
#include "engine/core/Static.h"
#include "game/race/replays/DGhost.h"

// The list of recordings that developers have saved (tools/replays/SavedReplays.h), and its text file. Races don't use it.
class GhostsManager {
 public:
  static engine::Static<std::vector<engine::Shared<DGhost>>> ghostList;
  static constexpr char delimiter = '\n';  // between two ghosts in the file
  static std::string FilePath();

  // The following functions throw the exceptions of Files.
  static void Load();                                        // throws if a line can't be read, and then changes nothing
  static void SaveGhostsToFile();                            // replaces the file, so load it first
  static void CreateNewGhost(engine::Shared<DGhost> ghost);  // adds the ghost, and saves the file
};
