#pragma once
#include "engine/animation/VirtualCamera.h"

namespace engine {
class Camera;
}

namespace KovraEngine {

// Sets the near plane and the draw distance that suits the device, and widens the field of view on narrow screens.
class VirtualCameraLens : public engine::CameraExtension {
 public:
  float wide = 1.07f;  // aspect ratio; narrower pictures show the same width as one of this ratio
  void AfterStage(engine::VirtualCamera& camera, engine::CameraStage stage, engine::CameraState& state, float delta) override;
  void Declare(engine::Declaration& d) override;

  // ---- not used by the game yet: copies the whole lens of a real camera instead
  bool copyFromCamera = false;
  engine::Ref<engine::Camera> _camera;
};

// Copies the state of the race's chase camera, so that a blend can begin or end there.
class VirtualCameraProxy : public engine::CameraExtension {
 public:
  void AfterStage(engine::VirtualCamera& camera, engine::CameraStage stage, engine::CameraState& state, float delta) override;
  void Declare(engine::Declaration& d) override;

  // ---- not used by the game yet
  ENUM_IN_CLASS(CameraTarget, GameCamera, Custom)
  CameraTarget target = CameraTarget::GameCamera;
  engine::Ref<engine::VirtualCamera> _camera;  // copied instead, for CameraTarget::Custom
  float cameraBias = 1;                        // 0 keeps this camera's own pose
  float lensBias = 1;                          // 0 keeps this camera's own lens
};

}  // namespace KovraEngine
