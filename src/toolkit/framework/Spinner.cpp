/*
 * Fades a single shared spinner in and out on behalf of static callers. Show and Hide record in
 * isRequested whether the game waits; Interrupt leaves that flag alone, so EndInterruption can
 * tell whether to bring the spinner back. Both fades use the same tween, and AtFadeEnd switches
 * the object off once it is transparent.
 */
#include "toolkit/framework/Spinner.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/SpinnerCopy.h"

using namespace engine;

namespace UI {

REGISTER(Spinner);

static constexpr float fadeDuration = 1;  // s

void Spinner::Declare(Declaration& d) {
  Component::Declare(d);
  OPTIONAL(messageLabel);
}

void Spinner::OnAwake() {
  canvasGroup = object->Get<CanvasGroup>();
  canvasGroup->SetAlpha(0);
}

// ---- for callers

void Spinner::Show(const DCopy* copy) {
  if (Ref<Spinner> instance = Instance()) instance->Request(DelayBeforeVisible, copy);
}
void Spinner::ShowInstantly(const DCopy* copy) {
  if (Ref<Spinner> instance = Instance()) instance->Request(0, copy);
}
void Spinner::Hide() {
  const Ref<Spinner> instance = Instance();
  if (!instance) return;
  instance->isRequested = false;
  instance->FadeOut();
}

void Spinner::Interrupt(const DCopy* copy) {
  const Ref<Spinner> instance = Instance();
  if (!instance) return;
  if (copy) instance->FadeIn(DelayBeforeVisible, copy);
  else instance->FadeOut();  // the spinner makes room for a question
}
void Spinner::EndInterruption() {
  const Ref<Spinner> instance = Instance();
  if (!instance) return;
  if (instance->isRequested) instance->FadeIn(/*delay=*/0, /*copy=*/nullptr);  // null: "Connecting"
  else instance->FadeOut();
}

bool Spinner::IsVisible() { return IsInstantiated() && _Instance()->object->IsActive(); }
bool Spinner::IsTransitioning() { return IsInstantiated() && _Instance()->_isTransitioning; }

// ---- fades, in real time: the player may wait while the game is paused

void Spinner::Request(float delay, const DCopy* copy) {
  isRequested = true;
  FadeIn(delay, copy);
}
void Spinner::FadeIn(float delay, const DCopy* copy) {
  if (messageLabel) messageLabel->SetText(copy ? copy->copy() : Data_UI::SpinnerCopy().Connecting()->copy());
  // An earlier fade, perhaps still in its delay, would otherwise change the same opacity.
  Kill(_tween);
  // Active already during the delay, though still transparent, so IsVisible() is true from the
  // request on.
  object->SetActive(true);
  _isTransitioning = true;
  _tween = Tween::Fade(canvasGroup, 1, fadeDuration)->SetDelay(delay)->SetUnscaled()->OnComplete(To<&Spinner::AtFadeEnd>(this));
  object->SetAsLastSibling();
}
void Spinner::FadeOut() {
  if (!object->IsSwitchedOn()) return;
  Kill(_tween);
  _isTransitioning = true;
  // If Hide comes within the two seconds of delay, the opacity is still 0, and there is nothing to
  // fade for a second.
  const float duration = canvasGroup->Alpha() > 0 ? fadeDuration : 0;
  _tween = Tween::Fade(canvasGroup, 0, duration)->SetUnscaled()->OnComplete(To<&Spinner::AtFadeEnd>(this));
}
void Spinner::AtFadeEnd() {
  _isTransitioning = false;
  // Both fades end here; after a fade in the opacity is 1, so the object stays active.
  if (canvasGroup->Alpha() <= 0) object->SetActive(false);
}

}  // namespace UI
