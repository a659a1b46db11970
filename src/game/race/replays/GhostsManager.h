#pragma once
#include "engine/core/Static.h"
#include "game/race/replays/DGhost.h"

// An archive of ghosts, for whoever prepares races: one text file, a line for each. Races read none of it.
class GhostsManager {
 public:
  static engine::Static<std::vector<engine::Shared<DGhost>>> ghostList;
  static constexpr char delimiter = '\n';
  static std::string FilePath();

  // What fails is the exception of `Files`. Saving replaces the file: load it first.
  static void CreateNewGhost(engine::Shared<DGhost> ghost);  // saves too
  static void SaveGhostsToFile();
  static void Load();  // a line that can't be read is an exception and changes nothing
};
