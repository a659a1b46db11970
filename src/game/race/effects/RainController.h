#pragma once
#include "core/Ranges.h"
#include "game/race/effects/WeatherController.h"

// Rain: drops on the lens, and streaks around the camera. The cone of streaks is upright at rest, and tilts forward with speed.
class RainController : public WeatherController {
 public:
  float m_Intensity = 1;                  // in spite of its name, factor for the size of the puddles; doesn't change the rain
  engine::Ref<engine::Transform> m_Cone;  // streaks fall along its negative z axis
  float m_ConeMaxAngle = 90;              // angle in degrees by which the cone tilts at full speed

  // How fast the cone turns: share of the remaining angle per second.
  float m_ConePitchEaseSpeed = 2;
  float m_ConeYawEaseSpeed = 2;

  // Factors for a car at rest, and at full speed.
  FloatRange m_ConeRainScale{1, 10};    // distance between the streaks
  FloatRange m_ConeRainSpeed{.5f, 10};  // how fast the streaks fall
  FloatRange m_ConeRainLength{1, 6};    // length of the streaks

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;
  void AfterFrame() override;

  // ---- not called by the game yet
  void SetActive(bool active);  // starts or stops the rain gradually; tunnels disable the component instead

 private:
  float ComputeSpeedFraction() const override;  // full speed for cameras that have never moved
  float ConeSpeedFraction() const { return isGameCamera ? speedFraction : 0; }
  void TiltCone();
  void DrawStreaks();
  bool isGameCamera = false;    // false for films and menus, where the cone stays upright
  float materialIntensity = 1;  // intensity that is set in the cone's material
  float coneIntensity = 1;      // 0 to 1, eased; 0 after SetActive(false)
  float conePitch = -90;        // degrees; -90 is upright
  float coneYaw = 0;            // degrees
  float fallProgress = 0;       // progress of the falling streaks, 0 to 1
};
