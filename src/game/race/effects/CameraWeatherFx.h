#pragma once
#include <vector>
#include "engine/core/Transform.h"

class ColorGradeScheme;
class RainController;
class SnowController;

// Rain and snow around a camera. Each race camera gets a copy of the resource "CameraWeatherFx", which shows the weather of the
// colour scheme if the player's graphics settings allow it.
class CameraWeatherFx : public engine::Component {
 public:
  engine::Ref<engine::Transform> m_CameraDummy;  // its children are moved to the camera itself
  engine::Ref<RainController> m_RainController;
  engine::Ref<SnowController> m_SnowController;
  engine::Ref<engine::SceneObject> RainFX;  // if null: "Camera/RainFx" below the race camera
  engine::Ref<engine::SceneObject> SnowFX;  // if null: "Camera/SnowFx" below the race camera

  static engine::Ref<CameraWeatherFx> Bind(engine::Ref<engine::Transform> cameraRigTarget);
  void BindToCameraTransform(engine::Ref<engine::Transform> cameraRigRoot);
  engine::Ref<RainController> Rain() const { return m_RainController; }
  engine::Ref<SnowController> Snow() const { return m_SnowController; }
  void UpdateFromGrading();
  // Show rain, snow, or snow in the air only if the graphics settings and the weather allow it, too.
  void SetRainControllerActive(bool active);
  void SetSnowControllerActive(bool active);
  void SetSnowControllerSetAirParticlesActive(bool active);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override;
  void AtDestruction() override;

  // ---- not called by the game yet
  bool IsEnabledFX() const { return isEnabledFx; }  // allowed by the graphics settings

 private:
  struct CameraChildData {
    engine::Ref<engine::Transform> Transform;
    engine::Vector3 LocalScale;
    engine::Vector3 LocalPosition;
    engine::Quaternion LocalRotation;
  };
  void OnSchemeChanged(engine::Ref<ColorGradeScheme> scheme);
  engine::Ref<engine::Transform> rigRoot;  // null until bound
  std::vector<CameraChildData> cameraChildren;
  bool isEnabledFx = false;
};
