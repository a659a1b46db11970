#pragma once
#include "engine/core/Pointers.h"

namespace KovraEngine {

class TachoOverride;

// What can be tried out while a race runs: the dial of its start.
class RaceTuning {
 public:
  void Draw();                                         // a section within a window of ImGui
 private:
  void DrawTacho();
  engine::Shared<TachoOverride> tacho;
};

}  // namespace KovraEngine
