#pragma once
#include "core/Ranges.h"
#include "game/race/effects/WeatherController.h"

// Rain: drops on the lens, and a cone of streaks around the camera, which is upright at rest and tilts forward with speed.
class RainController : public WeatherController {
 public:
  float m_Intensity = 1;                  // global shader value "_RainIntensity"
  engine::Ref<engine::Transform> m_Cone;  // streaks fall along its negative z axis
  float m_ConeMaxAngle = 90;              // degrees by which the cone tilts at full speed

  // Easing: share of the remaining angle per second.
  float m_ConePitchEaseSpeed = 2;
  float m_ConeYawEaseSpeed = 2;

  // Values for a car at rest, and at full speed.
  FloatRange m_ConeRainScale{1, 10};
  FloatRange m_ConeRainSpeed{.5f, 10};
  FloatRange m_ConeRainLength{1, 6};

  void SetActive(bool active);  // starts or stops the rain gradually

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;
  void AfterFrame() override;

 private:
  float SpeedFraction() const override;
  bool isGameCamera = false;
  float materialIntensity = 1;  // of the cone's material
  float coneIntensity = 1;      // 0 to 1, eased
  float conePitch = -90;        // degrees
  float coneYaw = 0;            // degrees
  float fallProgress = 0;       // progress of the falling streaks, 0 to 1
};
