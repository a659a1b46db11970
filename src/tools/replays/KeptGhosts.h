#pragma once
#include "game/race/replays/GhostReplay.h"

namespace KovraEngine::Replays {

// A list of recordings that a developer has saved to compare others with them, for use within a window. They are stored with the
// game's own local recordings, and listed by GhostsManager.
class KeptGhosts : public engine::Object {
 public:
  using Chosen = std::function<void(engine::Shared<Replay>)>;
  void Draw(engine::Shared<Replay> drive, const Chosen& chosen);  // drive: the recording that can be saved, or null

  void KeepAs(const std::string& name, engine::Shared<Replay> drive);  // replaces an earlier one of that name
  void Fetch(const std::string& id, const Chosen& chosen);             // errors are logged

 private:
  std::string name;
  bool isLoaded = false;
};

}  // namespace KovraEngine::Replays
