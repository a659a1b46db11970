#pragma once
#include "engine/core/Event.h"
#include "engine/core/Scene.h"

namespace engine {
class MeshRenderer;
}

// Knows whether any camera sees the mesh on its object.
class MeshRendererVisibilityCallback : public engine::Component {
 public:
  bool IsVisible = false;  // read-only for other classes
  void AtCreation() override;
  void EachFrame() override;

  // ---- not called by the game yet
  engine::Event<> CallbackVisible;    // sent when the mesh appears
  engine::Event<> CallbackInvisible;  // sent when no camera sees it any more

 private:
  engine::Ref<engine::MeshRenderer> mesh;
};
