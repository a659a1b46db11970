#pragma once
#include <vector>
#include "engine/core/Transform.h"

class ColorGradeScheme;
class RainController;
class SnowController;

// Rain and snow around a camera, from the resource "CameraWeatherFx". Shows the weather of the colour scheme if the player's
// graphics settings allow it.
class CameraWeatherFx : public engine::Component {
 public:
  engine::Ref<engine::Transform> m_CameraDummy;  // its children are moved to the camera itself
  engine::Ref<RainController> m_RainController;
  engine::Ref<SnowController> m_SnowController;
  // Splashes on the road, unlike the rain around the camera. If null: "Camera/RainFx" below the race camera.
  engine::Ref<engine::SceneObject> RainFX;

  // Adds a copy of the resource to the camera on or below this object. Returns null if there is no such resource.
  static engine::Ref<CameraWeatherFx> Bind(engine::Ref<engine::Transform> cameraRigRoot);
  engine::Ref<RainController> Rain() const { return m_RainController; }
  engine::Ref<SnowController> Snow() const { return m_SnowController; }

  // Called with false under a roof, and with true under the open sky, where the weather and the graphics settings still decide.
  void SetRainControllerActive(bool active);                 // disables all the rain at once
  void SetSnowControllerSetAirParticlesActive(bool active);  // only stops and removes the flakes

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override;
  void AtDestruction() override;

  // ---- not called by the game yet
  engine::Ref<engine::SceneObject> SnowFX;  // like RainFX, for snow on the road; if null: "Camera/SnowFx"
  void SetSnowControllerActive(bool active);
  bool IsEnabledFX() const { return isAllowedByQuality; }

 private:
  // Original poses of the children that were moved to the camera.
  struct CameraChildData {
    engine::Ref<engine::Transform> Transform;
    engine::Vector3 LocalScale;
    engine::Vector3 LocalPosition;
    engine::Quaternion LocalRotation;
  };
  void BindToCameraTransform(engine::Ref<engine::Transform> cameraRigRoot);
  void UpdateFromGrading();  // shows the weather of the current scheme
  void OnSchemeChanged(engine::Ref<ColorGradeScheme> scheme);
  engine::Ref<engine::Transform> rigRoot;  // null until bound
  std::vector<CameraChildData> cameraChildren;
  bool ShowsRain() const;
  bool ShowsSnow() const;
  bool isAllowedByQuality = false;  // whether the player's graphics settings allow weather effects
};
