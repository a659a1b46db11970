#pragma once
#include "game/race/track/Triggers.h"

namespace KovraEngine {

// Brings something into a level: at once, or when it is triggered.
class Spawner : public Triggerable {
 public:
  bool m_AutoSpawn = true;                               // in its first frame
  bool m_PreloadSpawn = false;                           // else it is made ready then
  virtual engine::Ref<engine::SceneObject> Spawn() = 0;  // none: nothing came
  virtual void PreloadSpawn() = 0;
  void Trigger() override { Spawn(); }
  void Reset() override {}
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
};

}  // namespace KovraEngine
