#pragma once
#include "engine/core/Scene.h"

namespace engine {

// Windows for developers, built with Dear ImGui and painted over all canvases. ImGui only runs while a panel is enabled. Pointer
// input over a window isn't passed on to canvases.
class DeveloperPanel : public Component {
 public:
  virtual void Draw() = 0;  // calls ImGui; once per frame, before the canvases receive touches
  void AtEnable() override;
  void AtDisable() override;
};

}  // namespace engine
