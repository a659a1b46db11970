#pragma once
#include "engine/core/Routine.h"
#include "engine/core/Scene.h"

// Gives a new scene the resolution that the device's step of quality asks for, and goes.
class SetDPI : public engine::Component {
 public:
  void AtFirstFrame() override;

 private:
  engine::Routine Apply();
};
