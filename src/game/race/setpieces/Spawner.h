#pragma once
#include "game/race/track/Triggers.h"

namespace KovraEngine {

// Creates something in a level, such as the helicopter: in the first frame, and whenever it is triggered.
class Spawner : public Triggerable {
 public:
  bool m_AutoSpawn = true;  // false: creates nothing until it is triggered

  virtual engine::Ref<engine::SceneObject> Spawn() = 0;  // returns null if nothing was created
  void Trigger() override { Spawn(); }
  void Reset() override {}  // doesn't remove the created object
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

  // ---- not used by levels yet
  bool m_PreloadSpawn = false;    // without m_AutoSpawn: calls PreloadSpawn in the first frame
  virtual void PreloadSpawn() {}  // prepares the object, so that Spawn only has to show it
};

}  // namespace KovraEngine
