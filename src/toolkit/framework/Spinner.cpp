#include "toolkit/framework/Spinner.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/SpinnerCopy.h"

using namespace engine;

namespace UI {

REGISTER(Spinner);

void Spinner::Declare(Declaration& d) {
  Component::Declare(d);
  OPTIONAL(messageLabel);
}

void Spinner::OnAwake() {
  canvasGroup = object->Get<CanvasGroup>();
  canvasGroup->SetAlpha(0);
}

void Spinner::Show(const DCopy* copy) {
  if (Ref<Spinner> instance = Instance()) instance->Request(DelayBeforeVisible, copy);
}
void Spinner::ShowInstantly(const DCopy* copy) {
  if (Ref<Spinner> instance = Instance()) instance->Request(0, copy);
}
void Spinner::Request(float delay, const DCopy* copy) {
  isRequested = true;
  FadeIn(delay, copy);
}
void Spinner::Hide() {
  if (Ref<Spinner> instance = Instance()) {
    instance->isRequested = false;
    instance->FadeOut();
  }
}
void Spinner::Interrupt(const DCopy* copy) {
  if (Ref<Spinner> instance = Instance()) {
    if (copy) instance->FadeIn(DelayBeforeVisible, copy);
    else instance->FadeOut();
  }
}
void Spinner::EndInterruption() {
  if (Ref<Spinner> instance = Instance()) {
    if (instance->isRequested) instance->FadeIn(0, nullptr);
    else instance->FadeOut();
  }
}

void Spinner::FadeIn(float delay, const DCopy* copy) {
  if (messageLabel) messageLabel->SetText(copy ? copy->copy() : Data_UI::SpinnerCopy().Connecting()->copy());
  Kill(_tween);
  object->SetActive(true);
  _isTransitioning = true;
  _tween = Tween::Fade(canvasGroup, 1, 1)->SetDelay(delay)->OnComplete(To<&Spinner::AtFadeEnd>(this));
  object->SetAsLastSibling();
}
void Spinner::FadeOut() {
  if (!object->IsSwitchedOn()) return;
  Kill(_tween);
  _isTransitioning = true;
  _tween = Tween::Fade(canvasGroup, 0, canvasGroup->Alpha() > 0 ? 1 : 0)->SetUnscaled()->OnComplete(To<&Spinner::AtFadeEnd>(this));
}
void Spinner::AtFadeEnd() {
  _isTransitioning = false;
  if (canvasGroup->Alpha() <= 0) object->SetActive(false);
}

bool Spinner::IsVisible() { return IsInstantiated() && _Instance()->object->IsActive(); }
bool Spinner::IsTransitioning() { return IsInstantiated() && _Instance()->_isTransitioning; }

}  // namespace UI
