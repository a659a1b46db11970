#pragma once
#include "engine/animation/VirtualCamera.h"

namespace engine {
class Camera;
}

namespace KovraEngine {

// Sets the clip planes for the device and the field of view for its screen, or copies the whole lens of a real camera.
class VirtualCameraLens : public engine::CameraExtension {
 public:
  float wide = 1.07f;  // aspect ratio; narrower pictures get a larger field of view, which shows the same width as at this ratio
  void AfterStage(engine::VirtualCamera& camera, engine::CameraStage stage, engine::CameraState& state, float delta) override;
  void Declare(engine::Declaration& d) override;
  void AtEnable() override { initialized = false; }

 private:
  bool copyFromCamera = false;
  bool initialized = false;
  engine::Ref<engine::Camera> _camera;
  float farClip = 0;   // m
  float nearClip = 0;  // m
};

// Copies or blends in the state of another virtual camera: the race's chase camera, or a given one.
class VirtualCameraProxy : public engine::CameraExtension {
 public:
  ENUM_IN_CLASS(CameraTarget, GameCamera, Custom)
  CameraTarget target = CameraTarget::GameCamera;
  float cameraBias = 1;  // 0 keeps this camera's own pose
  float lensBias = 1;    // 0 keeps this camera's own lens
  void AfterStage(engine::VirtualCamera& camera, engine::CameraStage stage, engine::CameraState& state, float delta) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::VirtualCamera> _camera;
};

// Adds camera noise to any object.
class CameraNoiseObject : public engine::Component {
 public:
  // The object drifts away instead of returning.
  bool additivePosition = false;
  bool additiveRotation = false;

  void Declare(engine::Declaration& d) override;
  void AtEnable() override {
    position = engine::Vector3Zero;
    rotation = {1, 0, 0, 0};
  }
  void EachFrame() override;

 private:
  engine::Vector3 position{0};  // added in the last frame
  engine::Quaternion rotation{1, 0, 0, 0};
  float time = 0;
};

}  // namespace KovraEngine
