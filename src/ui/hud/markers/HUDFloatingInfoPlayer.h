#pragma once
#include "ui/hud/markers/HUDFloatingInfo.h"

namespace UI {

class HUDLowTimeIndicator;

// The panel of the player's car: health, health gains, and the countdown of the last seconds.
class HUDFloatingInfoPlayer : public HUDFloatingInfo {
 public:
  void ShowHealthGain(float amount);  // amount: points, of which a car has 100
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(Car car) override;
  void OnInitialize() override;
  void OnUpdate() override;
  void OnCameraUpdated() override;

 private:
  engine::Ref<engine::Graphic> m_LowHealthIndicator;  // may be absent
  engine::Ref<engine::RectTransform> m_HealthGainContainer;
  engine::Ref<engine::TextLabel> m_HealthGainText;
  float m_LowHealthThreshold = .25f;                    // share of the health
  engine::Ref<HUDLowTimeIndicator> m_LowTimeIndicator;  // may be absent
};

}  // namespace UI
