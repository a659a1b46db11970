#include "ui/home/AlertElement.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(AlertElement);

void AlertElement::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(alertType);
  FIELD(refreshInterval);
  FIELD(contents);
}

void AlertElement::AtCreation() {
  contents->SetActive(false);
  AlertsManager::OnAlertUpdated.Add<&AlertElement::UpdateState>(this);
}

void AlertElement::AtEnable() {
  if (refreshInterval > 0) ForceRefresh();  // EachFrame hasn't run while the button was hidden
  StartAnim();
}

void AlertElement::EachFrame() {
  if (refreshInterval <= 0) return;
  refreshTimer -= Timers::UIDT();
  if (refreshTimer <= 0) ForceRefresh();
}

void AlertElement::ForceState(bool enabled) {
  contents->SetActive(enabled);
  refreshInterval = 0;  // otherwise the next refresh would undo the change
}

void AlertElement::UpdateState(AlertType changedAlert) {
  if (changedAlert != AlertType::All && changedAlert != alertType) return;
  refreshTimer = refreshInterval;
  const bool isVisible = AlertsManager::CanShowAlert(alertType);
  if (contents->IsSwitchedOn() == isVisible) return;
  contents->SetActive(isVisible);
  if (isVisible) StartAnim();
  else Tween::KillAll(&rect);
}

// Bounces, and repeats that for ever.
void AlertElement::StartAnim() {
  if (!contents || !contents->IsActive()) return;
  Tween::KillAll(&rect);
  rect.SetLocalScale(1);
  Tween::PunchScale(&rect, Vector3(.35f), .5f, {.vibrato = 4})
      ->SetDelay(2)
      ->SetUnscaled()
      ->OnComplete(To<&AlertElement::StartAnim>(this));
}
