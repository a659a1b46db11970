#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"
#include "game/profile/AlertsManager.h"

// A badge on a button, shown while its alert applies. It bounces every few seconds.
class AlertElement : public engine::RectPart {
 public:
  void ForceRefresh() { UpdateState(alertType); }  // shows or hides the badge, as AlertsManager decides now

  void AtCreation() override;
  void AtFirstFrame() override { ForceRefresh(); }
  void AtEnable() override;
  void AtDisable() override { engine::Tween::KillAll(&rect); }
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void ChangeCondition(AlertType to) {
    alertType = to;
    UpdateState(to);
  }
  void ChangeCondition(AlertType to, float interval) {
    ChangeRefreshInterval(interval);
    ChangeCondition(to);
  }
  void ChangeRefreshInterval(float interval) { refreshInterval = interval; }
  void ForceState(bool enabled);  // shows or hides the alert until AlertsManager updates it; also ends the periodic refresh

 private:
  void UpdateState(AlertType changedAlert);  // no-op for alerts of other badges
  void StartAnim();

  // ---- set by the template
  AlertType alertType = AlertType::None;
  float refreshInterval = 0;  // s; 0 if the badge only changes when AlertsManager reports it
  engine::Ref<engine::SceneObject> contents;

  float refreshTimer = 0;  // s until the next refresh
};
