#pragma once
#include "engine/core/Scene.h"

namespace engine {

// Windows for those who make the game, put together with Dear ImGui and painted over all canvases. While none is enabled,
// nothing of it runs. What the player does over a window isn't passed on to canvases.
class DeveloperPanel : public Component {
 public:
  virtual void Draw() = 0;  // once a frame, before the canvases hear of touches: calls of ImGui
  void AtEnable() override;
  void AtDisable() override;
};

}  // namespace engine
