#pragma once
#include "engine/animation/VirtualCamera.h"

namespace engine {
class Camera;
}

namespace KovraEngine {

// Adapts a virtual camera to the device: sets near plane and draw distance, and widens the field of view on upright screens.
class VirtualCameraLens : public engine::CameraExtension {
 public:
  float referenceAspect = 1.07f;  // upright screens show the same width as a screen with this aspect ratio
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

  // ---- not used by the game yet: copies another camera, or only a share of the state
  ENUM_IN_CLASS(CameraTarget, GameCamera, Custom)
  CameraTarget target = CameraTarget::GameCamera;
  engine::Ref<engine::VirtualCamera> _camera;  // the camera to copy if target is Custom
  float cameraBias = 1;                        // 0 keeps this camera's own pose
  float lensBias = 1;                          // 0 keeps this camera's own lens

 private:
  engine::Ref<engine::VirtualCamera> Source() const;  // the camera that is copied; null outside a race
};

}  // namespace KovraEngine
