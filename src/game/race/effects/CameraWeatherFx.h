#pragma once
#include "engine/core/Transform.h"

class ColorGradeScheme;
class RainController;
class SnowController;

// Rain and snow round a camera: the resource "CameraWeatherFx" goes with each camera of a race, and shows what the colour
// scheme asks for and the player's graphics allow.
class CameraWeatherFx : public engine::Component {
 public:
  engine::Ref<engine::Transform> m_CameraDummy;  // what stands below it goes to the camera itself
  engine::Ref<RainController> m_RainController;
  engine::Ref<SnowController> m_SnowController;
  engine::Ref<engine::SceneObject> RainFX, SnowFX;  // none: "Camera/RainFx" and "Camera/SnowFx" below the race's camera

  static engine::Ref<CameraWeatherFx> Bind(engine::Ref<engine::Transform> cameraRigTarget);
  void BindToCameraTransform(engine::Ref<engine::Transform> cameraRigRoot);
  engine::Ref<RainController> Rain() const { return m_RainController; }
  engine::Ref<SnowController> Snow() const { return m_SnowController; }
  bool IsEnabledFX() const { return isEnabledFx; }  // the graphics allow it
  void UpdateFromGrading();
  void SetRainControllerActive(bool active);
  void SetSnowControllerActive(bool active);
  void SetSnowControllerSetAirParticlesActive(bool active);

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override;
  void AtDestruction() override;

 private:
  struct CameraChildData {
    engine::Ref<engine::Transform> Transform;
    engine::Vector3 LocalScale, LocalPosition;
    engine::Quaternion LocalRotation;
  };
  void OnSchemeChanged(engine::Ref<ColorGradeScheme> scheme);
  engine::Ref<engine::Transform> rigRoot;  // none: not bound yet
  std::vector<CameraChildData> cameraChildren;
  bool isEnabledFx = false;
};
