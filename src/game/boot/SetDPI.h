#pragma once
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"

// Applies the resolution of the device's quality level to a new scene, then removes itself.
class SetDPI : public engine::Component {
 public:
  void AtFirstFrame() override;

 private:
  engine::Routine Apply();
};
