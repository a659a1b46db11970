/*
 * Turns calls that set a flag into events, and turns those events into parameters of an animator.
 * The overlay subscribes at creation to the signalers in its list, and their events switch the
 * animator's "Pulse" on or off.
 */
#include "ui/hud/HUDWarningSignaler.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

namespace UI {

REGISTER(HUDWarningSignaler);
REGISTER(HUDWarningBorderOverlay);

void HUDWarningSignaler::SetSignalling(bool value) {
  if (mSignaled == value) return;
  // Stored before the events are raised, so a handler that asks IsSignalling gets the new state,
  // and a nested call with the same value returns at once.
  mSignaled = value;
  if (value) WarningStarted();
  else WarningStopped();
}

void HUDWarningBorderOverlay::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_WarningSignalers);
}

void HUDWarningBorderOverlay::AtCreation() {
  mAnimator = object->Get<Animator>();
  for (auto& signaler : m_WarningSignalers) {
    if (!signaler) continue;
    signaler->WarningStarted.Add<&HUDWarningBorderOverlay::PulseIndefinitely>(this);
    signaler->WarningStopped.Add<&HUDWarningBorderOverlay::CancelPulse>(this);
  }
}

void HUDWarningBorderOverlay::SetPulse(bool to) {
  mAnimator->ResetTrigger("PulseOnce");  // a single pulse that hasn't begun yet
  mAnimator->SetBool("Pulse", to);
}

// ---- not called by the game yet

void HUDWarningBorderOverlay::PulseOnce() {
  mAnimator->SetTrigger("PulseOnce");
  mAnimator->SetBool("Pulse", false);  // ends the endless pulse
}

}  // namespace UI
