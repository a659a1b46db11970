/*
 * Drives a thumb that invites a touch and reacts to it. Once Show has been called, EachFrame polls
 * the player's car and calls OnInputStart or OnInputEnd when the touch state changes. mPulsing
 * remembers whether a pulse is wanted, apart from mPulse, which plays it, so a touch can interrupt
 * the ring and the end of the touch can bring it back.
 */
#include "ui/hud/UIThumbprint.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"

using namespace engine;

namespace UI {

REGISTER(UIThumbprint);

void UIThumbprint::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_ThumbImage);
  FIELD(m_ThumbPulse);
  FIELD(m_ThumbActiveImage);
  FIELD(m_ThumbInactiveImage);
  FIELD(m_HideThumbOnInput);
  FIELD(m_Key);
}

Ref<Tween> UIThumbprint::FadeThumb(float alpha, float duration) {
  Tween::KillAll(m_ThumbImage);
  return Tween::Fade(m_ThumbImage, alpha, duration)->SetUnscaled();
}

void UIThumbprint::SetKey(const std::string& spriteName) {
  m_Key = spriteName;
  UpdateSprite();
}

// Shows the key to keyboard players, and otherwise the thumb, pressed or not. Called whenever one of these may have changed.
void UIThumbprint::UpdateSprite() {
  const bool isKey = !m_Key.empty() && Input::UsesKeyboard();
  if (isKey) m_ThumbImage->SetSprite(m_Key);
  else m_ThumbImage->SetSprite(mInputActive ? m_ThumbActiveImage : m_ThumbInactiveImage);
}

void UIThumbprint::Initialize() {
  mPulsing = mInputActive = false;
  UpdateSprite();
  ThumbPulse::Hide(m_ThumbPulse);
}

void UIThumbprint::Show() {
  if (mActive) return;
  mActive = true;
  Tween::KillAll(m_ThumbImage);  // may still be fading out
  UpdateSprite();
  ThumbPulse::Hide(m_ThumbPulse);
}

void UIThumbprint::Hide() {
  if (!mActive) return;
  mActive = false;
  mInputActive = false;
  StopPulse();
  // If Show comes before the end of this fade, it kills the fade and with it the deactivation.
  FadeThumb(0, .25f)->OnComplete(To(this, [this] { object->SetActive(false); }));
}

void UIThumbprint::StartPulse() {
  mPulsing = true;
  // While the screen is touched, only the wish is noted; OnInputEnd starts the ring.
  if (mInputActive) return;
  m_ThumbImage->object->SetActive(true);
  m_ThumbImage->SetAlpha(1);
  mPulse.Start(m_ThumbPulse);
}

void UIThumbprint::StopPulse() {
  mPulsing = false;
  mPulse.Stop();
}

void UIThumbprint::EachFrame() {
  const auto car = GameEngine::PlayerCar();
  if (!mActive || !car || !car->CInput()) return;
  const bool isTouched = car->CInput()->HasInput();
  // Only a change counts, so a touch held for many frames starts one fade.
  if (mInputActive == isTouched) return;
  mInputActive = isTouched;
  if (isTouched) OnInputStart();
  else OnInputEnd();
}

void UIThumbprint::OnInputStart() {
  // Stops the ring without StopPulse, which would clear mPulsing and lose the pulse after the
  // touch.
  mPulse.Stop();
  UpdateSprite();
  if (m_HideThumbOnInput) FadeThumb(0, .5f);
}

void UIThumbprint::OnInputEnd() {
  UpdateSprite();
  Tween::KillAll(m_ThumbImage);  // the thumb may still be fading out
  if (mPulsing) StartPulse();    // makes the thumb visible at once
  else FadeThumb(1, .5f);
}

}  // namespace UI
