#pragma once
#include "engine/core/Event.h"
#include "engine/core/Scene.h"

namespace engine {
class MeshRenderer;
}

// Sends an event when the mesh on its object becomes visible to any camera, and when no camera sees it any more.
class MeshRendererVisibilityCallback : public engine::Component {
 public:
  engine::Event<> CallbackVisible;
  engine::Event<> CallbackInvisible;
  bool IsVisible = false;
  void AtCreation() override;
  void EachFrame() override;

 private:
  engine::Ref<engine::MeshRenderer> mesh;
};
