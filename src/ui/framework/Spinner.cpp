/*
 * Fades the one shared spinner in and out, and switches its object off once it is invisible. Show
 * and Hide each replace the running tween, and both end in AtFadeEnd, which tells them apart by
 * the final alpha.
 */
#include "ui/framework/Spinner.h"
#include "core/Timers.h"
#include "data/sheets/ui/SpinnerCopy.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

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

void Spinner::Show(bool isInstant, const DCopy* copy) {
  Ref<Spinner> me = Instance();
  if (!me) return;
  if (me->messageLabel) me->messageLabel->SetText(copy ? copy->copy() : Data_UI::SpinnerCopy().Connecting()->copy());
  Kill(me->_tween);
  me->object->SetActive(true);
  me->_isTransitioning = true;
  me->_tween = Tween::Fade(me->canvasGroup, 1, 1)
                   ->SetDelay(isInstant ? 0 : DelayBeforeVisible)
                   ->OnComplete(To<&Spinner::AtFadeEnd>(me.Get()));
  me->object->SetAsLastSibling();
}

void Spinner::Hide() {
  Ref<Spinner> me = Instance();
  if (!me || !me->object->IsSwitchedOn()) return;
  Kill(me->_tween);
  me->_isTransitioning = true;
  // If Hide comes during Show's delay, alpha is still 0. The fade then takes no time, and the
  // player never sees the spinner.
  me->_tween = Tween::Fade(me->canvasGroup, 0, me->canvasGroup->Alpha() > 0 ? 1 : 0)
                   ->SetUnscaled()
                   ->OnComplete(To<&Spinner::AtFadeEnd>(me.Get()));
}

void Spinner::AtFadeEnd() {
  _isTransitioning = false;
  if (canvasGroup->Alpha() <= 0) object->SetActive(false);
}


// Also true during Show's delay, when the object is active but still transparent.
bool Spinner::IsVisible() { return IsInstantiated() && _Instance()->object->IsActive(); }
bool Spinner::IsTransitioning() { return IsInstantiated() && _Instance()->_isTransitioning; }

}  // namespace UI
