/*
 * Plays the opening as a sequence, overlay first and panel second, but the closing as two separate
 * tweens that start together.
 */
#include "toolkit/framework/MidPopupAnimation.h"
#include "engine/animation/Sequence.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(MidPopupAnimation);

void MidPopupAnimation::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(panel);
  FIELD(overlay);
  FIELD(openAnimation);
  FIELD(closeAnimation);
  FIELD(fadeBgAnimation);
  FIELD(openStartScale);
  FIELD(closeEndScale);
}

void MidPopupAnimation::AnimateIn() {
  // Otherwise the panel would be visible at full size while the overlay still fades in.
  HidePanel();
  Ref<Sequence> sequence = Sequence::Create();
  // From() makes the tween run from 0 to the opacity that the overlay has now.
  sequence->Append(Tween::Fade(overlay, 0, fadeBgAnimation.duration)->SetEase(fadeBgAnimation.curve)->From());
  sequence->Append(Tween::Scale(panel, openStartScale, openAnimation.duration)
                       ->SetEase(openAnimation.curve)
                       ->From()
                       ->OnStart(To<&MidPopupAnimation::ShowPanel>(this)));
  sequence->SetUnscaled();
}

void MidPopupAnimation::AnimateOut(Callback<> callback) {
  Tween::Scale(panel, closeEndScale, closeAnimation.duration)
      ->SetEase(closeAnimation.curve)
      ->SetUnscaled()
      ->OnComplete(To<&MidPopupAnimation::HidePanel>(this));
  // The callback depends on this fade alone, not on the panel's tween.
  Tween::Fade(overlay, 0, fadeBgAnimation.duration)->SetEase(fadeBgAnimation.curve)->SetUnscaled()->OnComplete(std::move(callback));
}
