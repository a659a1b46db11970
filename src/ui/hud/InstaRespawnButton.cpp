/*
 * Fades the button through its canvas group and loops a sequence that turns the arrows and scales
 * the button. FadeOut blocks touches at once, but SwitchOff deactivates the object and stops the
 * loop only when the fade is complete. FadeIn ends a running fade-out through SetUsable, and with
 * it the pending SwitchOff.
 */
#include "ui/hud/InstaRespawnButton.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/interface/CanvasGroup.h"

using namespace engine;

namespace UI {

REGISTER(InstaRespawnButton);

static constexpr float buttonFade = .15f;  // s

void InstaRespawnButton::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(arrows);
  FIELD(key);
  FIELD(canvasGroup);
  FIELD(scaleCurve);
}

void InstaRespawnButton::SetUsable(bool to) {
  canvasGroup->SetInteractable(to);
  canvasGroup->SetBlocksTouches(to);
  Tween::KillAll(canvasGroup);
}

void InstaRespawnButton::SwitchOff() {
  object->SetActive(false);
  StopAnimation();
}

Ref<Tween> InstaRespawnButton::FadeIn() {
  // A button that is still fading out keeps its alpha: at .4, it fades in from .4 instead of
  // flashing to 0.
  if (!object->IsSwitchedOn()) canvasGroup->SetAlpha(0);
  object->SetActive(true);
  key->SetActive(Input::UsesKeyboard());
  SetUsable(true);
  return Tween::Fade(canvasGroup, 1, buttonFade)->SetUnscaled();
}

Ref<Tween> InstaRespawnButton::FadeOut() {
  SetUsable(false);
  return Tween::Fade(canvasGroup, 0, buttonFade)->SetUnscaled()->OnComplete(To<&InstaRespawnButton::SwitchOff>(this));
}

void InstaRespawnButton::HideImmediately() {
  SetUsable(false);
  SwitchOff();
}

Ref<Sequence> InstaRespawnButton::StartAnimation() {
  StopAnimation();
  sequence = Sequence::Create();
  sequence->Append(Tween::Rotate(arrows, {0, 0, 360}, animationDuration, RotateMode::LocalAxisAdd));
  const auto scale = [this](float progress) { rect.SetLocalScale(scaleCurve.Evaluate(progress)); };
  sequence->Join(Tween::Value(this, /*from=*/0, /*to=*/1, animationDuration, scale)->SetEase(Ease::Linear));
  // Turn and scaling run together, so one loop takes .4 + .4 = .8 s.
  sequence->AppendInterval(animationPauseDuration);
  sequence->SetLoops(-1);
  return sequence;
}

void InstaRespawnButton::StopAnimation() {
  if (!sequence) return;
  // Has to come before Kill, after which the sequence can't be rewound.
  sequence->Rewind();  // restores the button's normal look
  sequence->Kill();
}

}  // namespace UI
