#pragma once
#include "game/race/track/Triggers.h"

namespace KovraEngine {

// Creates something in a level, either immediately or when triggered.
class Spawner : public Triggerable {
 public:
  bool m_AutoSpawn = true;                               // creates the object in the first frame, without a trigger
  virtual engine::Ref<engine::SceneObject> Spawn() = 0;  // null if nothing was created
  void Trigger() override { Spawn(); }
  void Reset() override {}  // the object stays
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

  // ---- not used by levels yet
  bool m_PreloadSpawn = false;  // creates the object in the first frame, for a later trigger; needs m_AutoSpawn to be off
  virtual void PreloadSpawn() {}
};

}  // namespace KovraEngine
