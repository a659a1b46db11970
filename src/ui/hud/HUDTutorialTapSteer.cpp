/*
 * Runs the two thumbs in one of two modes. In the lesson, Initialize sets mActive, and EachFrame
 * compares the current touch with mTouchActive and fades both thumbs at each change. In the
 * reminder, AnimateAsReminder clears mActive, so touches are ignored, and a delay calls End. Both
 * modes share the images, rings and pulses, so each mode first ends what the other may have left
 * running.
 */
#include "ui/hud/HUDTutorialTapSteer.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/PlayerCarInput.h"
#include "ui/hud/HUDSteeringIndicator.h"

using namespace engine;

namespace UI {

REGISTER(HUDTutorialTapSteer);

void HUDTutorialTapSteer::Declare(Declaration& d) {
  Component::Declare(d);
  d.Field("m_LeftThumb", left.image);
  d.Field("m_RightThumb", right.image);
  d.Field("m_LeftThumbPulse", left.ring);
  d.Field("m_RightThumbPulse", right.ring);
  FIELD(m_ThumbActiveSprite);
  FIELD(m_ThumbInactiveSprite);
}

// Ends the image's earlier tweens, so the last call decides. Without this, the completion set in
// OnTouchStart could deactivate a thumb that is already fading in again.
Ref<Tween> HUDTutorialTapSteer::Thumb::Fade(float alpha, float duration) {
  Tween::KillAll(image);
  return Tween::Fade(image, alpha, duration)->SetUnscaled();
}

void HUDTutorialTapSteer::UpdateSprite(Thumb& thumb) {
  if (Input::UsesKeyboard()) thumb.image->SetSprite(thumb.key);
  else thumb.image->SetSprite(mTouchActive ? m_ThumbActiveSprite : m_ThumbInactiveSprite);
}

void HUDTutorialTapSteer::Initialize() {
  mActive = true;
  mTouchActive = false;
  // A reminder that still waits would otherwise call End in the middle of the lesson.
  Kill(mReminderEnd);
  for (Thumb* thumb : {&left, &right}) {
    Tween::KillAll(thumb->image);  // the thumb may still be fading out
    thumb->image->object->SetActive(true);
    UpdateSprite(*thumb);
    thumb->image->SetAlpha(1);
    ThumbPulse::Hide(thumb->ring);
  }
}

void HUDTutorialTapSteer::StartPulse() {
  // Works only in the lesson and without a touch. The reminder starts its pulses in Remind,
  // because mActive is false then.
  if (!mActive || mTouchActive) return;
  left.pulse.Start(left.ring);
  right.pulse.Start(right.ring);
}

void HUDTutorialTapSteer::StopPulse() {
  left.pulse.Stop();
  right.pulse.Stop();
}

bool HUDTutorialTapSteer::IsTouched() const {
  const auto car = GameEngine::PlayerCar();
  const auto input = car ? car->CInput().As<KovraEngine::PlayerCarInput>() : nullptr;
  if (!input || !input->HasInput() || !input->SteeringDriver()) return false;
  // Compared in pixels, not canvas units: on a screen 2400 pixels high, touches below 1800 count.
  const float steeringAreaHeight = HUDSteeringIndicator::SteeringAreaHeight * float(Screen::Height());  // pixels
  return input->SteeringDriver()->ScreenAnchorPosition().y < steeringAreaHeight;
}

void HUDTutorialTapSteer::EachFrame() {
  if (!mActive) return;
  const bool isTouched = IsTouched();
  if (mTouchActive == isTouched) return;
  mTouchActive = isTouched;
  // The end of the touch doesn't bring the pulse back; that takes another StartPulse.
  if (isTouched) StopPulse();
  for (Thumb* thumb : {&left, &right}) {
    if (isTouched) OnTouchStart(*thumb);
    else OnTouchEnd(*thumb);
  }
}

void HUDTutorialTapSteer::OnTouchStart(Thumb& thumb) {
  UpdateSprite(thumb);
  thumb.Fade(0, .5f)->OnComplete(To(this, [&thumb] { thumb.image->object->SetActive(false); }));
}

void HUDTutorialTapSteer::OnTouchEnd(Thumb& thumb) {
  // The fade-out may have deactivated the image when it completed.
  thumb.image->object->SetActive(true);
  UpdateSprite(thumb);
  thumb.Fade(1, .5f)->SetDelay(.5f);  // the thumbs stay hidden between two quick taps
}

// ---- the reminder in later races

void HUDTutorialTapSteer::AnimateAsReminder() {
  mActive = false;
  mTouchActive = false;
  Remind(left, /*isMirrored=*/false);
  Remind(right, /*isMirrored=*/true);
  constexpr float duration = 2.6f;  // s
  // A second reminder restarts the wait; the first delay would end it too early.
  Kill(mReminderEnd);
  // SetTarget: the delay ends if the HUD is destroyed
  mReminderEnd = Tween::Delay(duration, To<&HUDTutorialTapSteer::End>(this))->SetUnscaled()->SetTarget(this);
}

void HUDTutorialTapSteer::Remind(Thumb& thumb, bool isMirrored) {
  const float scaleX = isMirrored && !Input::UsesKeyboard() ? -1 : 1;  // the arrows on keys mustn't be mirrored
  RectTransform& rect = thumb.image->rect;
  thumb.image->object->SetActive(true);
  UpdateSprite(thumb);
  thumb.image->SetAlpha(0);
  // The punch below runs on the rect, so Thumb::Fade, which ends the tweens of the image, doesn't
  // cover it.
  Tween::KillAll(&rect);
  rect.SetLocalScale({scaleX, 1, 1});
  thumb.pulse.Start(thumb.ring);
  thumb.Fade(1, .2f)->SetEase(Ease::InOutExpo);
  // The punch has the sign of the scale, -1.05 for a scale of -1, so the mirrored thumb is pushed
  // in the direction of its own scale.
  Tween::PunchScale(&rect, Vector3(scaleX, 1, 1) * 1.05f, .4f, {.vibrato = 2, .elasticity = 0})->SetUnscaled();
}

// ---- the end of the lesson and of the reminder

void HUDTutorialTapSteer::End() {
  mActive = false;
  StopPulse();
  left.Fade(0, .5f);
  // Both fades take .5 s, so one completion is enough. Initialize or a new reminder within that
  // time ends the fade, and with it the deactivation.
  right.Fade(0, .5f)->OnComplete(To(this, [this] { object->SetActive(false); }));
}

}  // namespace UI
