#pragma once
#include "engine/core/Event.h"
#include "engine/core/Scene.h"

namespace engine {
class MeshRenderer;
}

// Tells when the mesh on its object comes into a camera's sight, and when it leaves the last one's.
class MeshRendererVisibilityCallback : public engine::Component {
 public:
  engine::Event<> CallbackVisible, CallbackInvisible;
  bool IsVisible = false;
  void AtCreation() override;
  void EachFrame() override;

 private:
  engine::Ref<engine::MeshRenderer> mesh;
};
