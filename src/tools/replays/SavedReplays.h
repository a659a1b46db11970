#pragma once
#include <functional>
#include <string>
#include "game/race/replays/GhostReplay.h"

namespace KovraEngine::Replays {

// A list of recordings that a developer has saved to compare others with them, for use within a window. They are stored with the
// game's own local recordings, and listed by GhostsManager.
class SavedReplays : public engine::Object {
 public:
  using LoadedCallback = std::function<void(engine::Shared<Replay>)>;
  // Draws the list, and a button that saves `replay`, which may be null. onLoaded: called with a recording that was selected
  void Draw(engine::Shared<Replay> replay, const LoadedCallback& onLoaded);

  void SaveAs(const std::string& name, engine::Shared<Replay> replay);  // replaces an earlier recording of that name
  void Load(const std::string& id, const LoadedCallback& onLoaded);     // errors are logged

 private:
  std::string name;       // name for the next recording, as entered in the text field
  bool isLoaded = false;  // the list has been read from the disk
};

}  // namespace KovraEngine::Replays
