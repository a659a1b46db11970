#pragma once
#include "engine/animation/VirtualCamera.h"

namespace engine {
class Camera;
}

namespace KovraEngine {

// Sets the clip planes for the device, and widens the field of view on narrow screens.
class VirtualCameraLens : public engine::CameraExtension {
 public:
  float wide = 1.07f;  // aspect ratio; narrower pictures get a larger field of view, which shows the same width as at this ratio
  void AfterStage(engine::VirtualCamera& camera, engine::CameraStage stage, engine::CameraState& state, float delta) override;
  void Declare(engine::Declaration& d) override;

  // ---- not used by the game yet: copies the whole lens of a real camera instead
  bool copyFromCamera = false;
  engine::Ref<engine::Camera> _camera;
};

// Copies the state of the race's chase camera.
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

// Adds camera noise to any object.
class CameraNoiseObject : public engine::Component {
 public:
  void Declare(engine::Declaration& d) override;
  void AtEnable() override {
    position = engine::Vector3Zero;
    rotation = {1, 0, 0, 0};
  }
  void EachFrame() override;

  // ---- not used by the game yet: the noise adds up, so that the object drifts away
  bool additivePosition = false;
  bool additiveRotation = false;

 private:
  engine::Vector3 position{0};  // added in the last frame
  engine::Quaternion rotation{1, 0, 0, 0};
  float time = 0;
};

}  // namespace KovraEngine
