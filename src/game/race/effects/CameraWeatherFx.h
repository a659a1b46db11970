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
  engine::Ref<engine::Transform> m_CameraDummy;  // placeholder whose children are moved to the actual camera
  engine::Ref<RainController> m_RainController;
  engine::Ref<SnowController> m_SnowController;
  // Splashes on the road, unlike the rain around the camera. If null: "Camera/RainFx" below the race camera.
  engine::Ref<engine::SceneObject> RainFX;

  // Adds a copy of the resource to the camera on or below this object. Returns null if there is no such resource.
  static engine::Ref<CameraWeatherFx> Bind(engine::Ref<engine::Transform> cameraRigRoot);
  engine::Ref<RainController> Rain() const { return m_RainController; }
  engine::Ref<SnowController> Snow() const { return m_SnowController; }

  // Call these with false under a roof, and with true when the roof ends. Rain and snow then return if weather and graphics
  // settings allow it.
  void SetRainControllerActive(bool active);                 // disables the component, and with it all the rain
  void SetSnowControllerSetAirParticlesActive(bool active);  // removes the flakes in the air; the component stays enabled

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override;
  void AtDestruction() override;

  // ---- not called by the game yet
  engine::Ref<engine::SceneObject> SnowFX;  // like RainFX, for snow on the road; if null: "Camera/SnowFx"
  void SetSnowControllerActive(bool active);
  bool IsEnabledFX() const { return isAllowedByQuality; }

 private:
  void BindToCameraTransform(engine::Ref<engine::Transform> cameraRigRoot);
  void UpdateFromGrading();  // shows the weather of the current scheme
  void OnSchemeChanged(engine::Ref<ColorGradeScheme> scheme);
  bool ShowsRain() const;
  bool ShowsSnow() const;
  engine::Ref<engine::Transform> rigRoot;                        // null until bound
  std::vector<engine::Ref<engine::SceneObject>> cameraChildren;  // the children of m_CameraDummy, which were moved to the camera
  bool isAllowedByQuality = false;                               // whether the player's graphics settings allow weather effects
};
