#pragma once
#include "game/race/session/GameEvents.h"
#include "ui/hud/markers/HUDFloatingInfo.h"

namespace UI {

class HUDLowTimeIndicator;

// The panel of the player's car: health, health gains, and the countdown of the last seconds.
class HUDFloatingInfoPlayer : public HUDFloatingInfo {
 public:
  void ShowHealthGain(float amount);  // percent
  void OnHudEvent(const EngineHUDEvent& event);
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(Car car) override;
  void OnUnbinding(Car car) override;
  void OnInitialize() override;
  void OnUpdate() override;
  void OnCameraUpdated() override;

 private:
  float mPreviousHealthGain = 0;
  engine::Ref<engine::Graphic> m_LowHealthIndicator;  // may be absent
  engine::Ref<engine::RectTransform> m_HealthGainContainer;
  engine::Ref<engine::TextLabel> m_HealthGainText;
  float m_LowHealthThreshold = .25f;                    // share of the health
  engine::Ref<HUDLowTimeIndicator> m_LowTimeIndicator;  // may be absent
};

}  // namespace UI
