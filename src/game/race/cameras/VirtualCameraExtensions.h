#pragma once
#include "engine/animation/VirtualCamera.h"

namespace engine {
class Camera;
}

namespace KovraEngine {

// Clip planes for the device and a lens for its screen, or the whole lens of a real camera.
class VirtualCameraLens : public engine::CameraExtension {
 public:
  float wide = 1.07f;  // a picture narrower than that, width by height, shows as much from side to side as one of that
  void AfterStage(engine::VirtualCamera& camera, engine::CameraStage stage, engine::CameraState& state, float delta) override;
  void Declare(engine::Declaration& d) override;
  void AtEnable() override { initialized = false; }

 private:
  bool copyFromCamera = false, initialized = false;
  engine::Ref<engine::Camera> _camera;
  float farClip = 0, nearClip = 0;  // m
};

// Shows what another one shows, or something between: the race's chase camera, or one of its own.
class VirtualCameraProxy : public engine::CameraExtension {
 public:
  ENUM_IN_CLASS(CameraTarget, GameCamera, Custom)
  CameraTarget target = CameraTarget::GameCamera;
  float cameraBias = 1, lensBias = 1;  // 0: as itself
  void AfterStage(engine::VirtualCamera& camera, engine::CameraStage stage, engine::CameraState& state, float delta) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::VirtualCamera> _camera;
};

// Camera noise for any object.
class CameraNoiseObject : public engine::Component {
 public:
  bool additivePosition = false, additiveRotation = false;  // it drifts away instead of coming back
  void Declare(engine::Declaration& d) override;
  void AtEnable() override {
    position = engine::Vector3Zero;
    rotation = {1, 0, 0, 0};
  }
  void EachFrame() override;

 private:
  engine::Vector3 position{0};  // that the last frame added
  engine::Quaternion rotation{1, 0, 0, 0};
  float time = 0;
};

}  // namespace KovraEngine
