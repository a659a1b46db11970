#pragma once
#include "game/race/replays/GhostReplay.h"

namespace KovraEngine::Replays {

// Drives that a developer keeps, to compare others with: a part of a window. The drives lie with those of the game's own that stay
// on this machine; the archive of ghosts lists them.
class KeptGhosts : public engine::Object {
 public:
  using Chosen = std::function<void(engine::Shared<Replay>)>;
  void Draw(engine::Shared<Replay> drive, const Chosen& chosen);  // the drive that can be kept, or none

  void KeepAs(const std::string& name, engine::Shared<Replay> drive);  // in place of one of that name
  void Fetch(const std::string& id, const Chosen& chosen);             // what can't be read is told in the log

 private:
  std::string name;
  bool isLoaded = false;
};

}  // namespace KovraEngine::Replays
