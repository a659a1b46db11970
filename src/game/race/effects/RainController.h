#pragma once
#include "game/race/effects/WeatherController.h"

// Rain: a cone of streaks round the camera, which stands upright while it rests and lies in its way at speed, and drops on the lens.
class RainController : public WeatherController {
 public:
  float m_Intensity = 1;                                   // "_RainIntensity" of all shaders
  engine::Ref<engine::Transform> m_Cone;                   // the streaks fall against its z axis
  float m_ConeMaxAngle = 90;                               // degrees
  float m_ConePitchEaseSpeed = 2, m_ConeYawEaseSpeed = 2;  // shares in a second
  FloatRange m_ConeRainScale{1, 10}, m_ConeRainSpeed{.5f, 10}, m_ConeRainLength{1, 6};

  void SetActive(bool active);  // it thins out, or comes back

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;
  void AfterFrame() override;

 private:
  float SpeedShare() const override;
  bool isGameCamera = false;
  float ownIntensity = 1, coneIntensity = 1;
  float conePitch = -90, coneYaw = 0;  // degrees
  float coneFallen = 0;                // share of their way that the streaks have behind them, 0 to 1
};
