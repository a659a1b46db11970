/*
 * Shows or hides contents as AlertsManager decides, and lets the badge bounce while it is visible.
 * The event OnAlertUpdated, the first frame and the countdown in EachFrame all lead to
 * UpdateState. The bounce is a tween on rect that restarts itself, so hiding or disabling the
 * badge has to kill it.
 */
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
  if (refreshInterval > 0) ForceRefresh();  // the periodic refresh pauses while the button is hidden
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
  // Without this check, a refresh that changes nothing would restart the bounce, and short
  // intervals could keep it from ever being seen.
  if (contents->IsSwitchedOn() == isVisible) return;
  contents->SetActive(isVisible);
  if (isVisible) StartAnim();
  else Tween::KillAll(&rect);
}

void AlertElement::StartAnim() {
  if (!contents->IsActive()) return;
  constexpr float pauseBeforeBounce = 2;  // s
  constexpr float bounceDuration = .5f;   // s
  const Vector3 growth(.35f);             // fraction of the badge's size

  Tween::KillAll(&rect);
  // A bounce that was killed midway leaves the badge at a changed size, from which the next one
  // would start.
  rect.SetLocalScale(1);
  const Ref<Tween> bounce = Tween::PunchScale(&rect, growth, bounceDuration, {.vibrato = 4});
  bounce->SetDelay(pauseBeforeBounce)->SetUnscaled();
  bounce->OnComplete(To<&AlertElement::StartAnim>(this));  // repeats the bounce until the badge is hidden
}
