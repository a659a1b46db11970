/*
 * Each frame, reads the input of the car passed to Initialize, converts the touch to canvas units
 * and derives one state from it: finger down or finger up. Only a change of that state starts
 * fades, while the position is updated in each frame of a touch. The running fades are kept in
 * dialTween and fadeThumbTween, so that a new state can end those of the old one before it starts
 * its own. ResetIndicator returns to the untouched state at once; it runs at creation, for a new
 * car and after a rotation.
 */
#include "ui/hud/HUDSteeringIndicator.h"
#include "engine/core/Register.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/PlayerCarInput.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace UI {

REGISTER(HUDSteeringIndicator);

// Units from the lower edge
static constexpr float restHeight = 423;
static constexpr float brakeLessonHeight = 770;

void HUDSteeringIndicator::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(container);
  FIELD(dialContainer);
  FIELD(angleArrow);
  FIELD(thumbIcon);
  FIELD(thumbPulse);
  FIELD(thumbActiveSprite);
  FIELD(thumbInactiveSprite);
}

void HUDSteeringIndicator::AtCreation() {
  // Fetched before ResetIndicator runs, which makes the dial transparent only if the group is
  // known.
  dialContainerGroup = dialContainer->object->Get<CanvasGroup>();
  ThumbPulse::Hide(thumbPulse);
  ResetIndicator();
}

void HUDSteeringIndicator::AtEnable() { ResponsiveOrientationTrigger::OnChanged.Add<&HUDSteeringIndicator::TriggerResponse>(this); }

void HUDSteeringIndicator::AtDisable() {
  ResponsiveOrientationTrigger::OnChanged.Remove<&HUDSteeringIndicator::TriggerResponse>(this);
}

void HUDSteeringIndicator::Initialize(Ref<KovraEngine::DriftCar> newCar) {
  car = newCar;
  container->object->SetActive(true);
  ResetIndicator();
}

// After a rotation, the rest position is somewhere else.
void HUDSteeringIndicator::TriggerResponse(bool) { ResetIndicator(); }

void HUDSteeringIndicator::KillFades() {
  Kill(dialTween);
  Kill(fadeThumbTween);
}

// Centres the container: at a width of 1080, x is 540. The width is read at each call, so a reset
// after a rotation uses the current one.
void HUDSteeringIndicator::MoveToRest(float height) { container->SetAnchoredPosition({rect.Width() / 2, height}); }

// Clears isFingerDown without calling OnFingerUp, so no fade starts. If the finger still steers,
// the next EachFrame sees a change and calls OnFingerDown again.
void HUDSteeringIndicator::ResetIndicator() {
  isFingerDown = false;
  // Has to come first: a running fade would go on changing the alpha set below, and returnToRest
  // could still move the container afterwards.
  KillFades();
  MoveToRest(restHeight);
  thumbIcon->SetSprite(thumbInactiveSprite);
  thumbIcon->SetAlpha(1);
  if (dialContainerGroup) dialContainerGroup->SetAlpha(0);  // null if Initialize is called before AtCreation
}

// The height lasts until the next touch or reset; both lead back to restHeight.
void HUDSteeringIndicator::PositionContainerForBrakeTutorial() {
  ResetIndicator();
  MoveToRest(brakeLessonHeight);
}

// Call it after AtCreation, because the dial's group is needed here. Switching the focus off
// doesn't show the dial at once; it fades in with the next OnFingerDown.
void HUDSteeringIndicator::SetTutorialThumbFocus(bool isTutorial) {
  isTutorialThumbOnly = isTutorial;
  if (!isTutorial) return;
  Kill(dialTween);
  dialContainerGroup->SetAlpha(0);
}

// The dial follows the finger, and its arrow turns towards the steering angle. Without a touch, the last position remains.
void HUDSteeringIndicator::EachFrame() {
  const auto input = car ? car->CInput() : nullptr;
  // During a lock, fades that already run still finish. A finger lifted in the meantime is noticed
  // in the first frame after the lock.
  if (!input || isLocked) return;
  if (const auto player = input.As<KovraEngine::PlayerCarInput>()) UpdateTouchPosition(*player);
  // Both sides are in canvas units: at a height of 1920, touches below 1440 count. A finger that
  // slides above the limit is treated as lifted.
  const bool isInSteeringArea = touchPosition.y < SteeringAreaHeight * rect.Height();
  FollowFinger(input->HasInput() && isInSteeringArea);

  constexpr float step = 5;  // degrees per frame; the arrow arrives so soon that the frame rate makes no visible difference
  const float steering = input->CurrentSteer();
  const float maxAngle = ANGLE_MAX * std::abs(steering);
  // Positive steering gives negative angles. At full steering the arrow goes 0, -5, -10 and
  // reaches -45 after nine frames; at half steering it stops at -22.5. At zero steering the limit
  // is 0 too, so the arrow jumps back in one frame.
  angleRotation = Clamp(angleRotation - step * steering, -maxAngle, maxAngle);
  angleArrow->rect.SetAngle(angleRotation);
}

void HUDSteeringIndicator::UpdateTouchPosition(const KovraEngine::PlayerCarInput& input) {
  if (!input.SteeringDriver() || !input.SteeringDriver()->Input()) return;
  touchPosition = input.SteeringDriver()->Input()->Position();
  if (const Ref<UIScreenManager> screens = UIScreenManager::InstanceOrDefault()) touchPosition /= screens->Canvas()->ScaleFactor();
}

void HUDSteeringIndicator::FollowFinger(bool isTouched) {
  if (isFingerDown != isTouched) {
    isFingerDown = isTouched;
    if (isTouched) OnFingerDown();
    else OnFingerUp();
  }
  if (!isTouched) return;
  const Vector2 size = container->Size();
  // At a container width of 400 and a total width of 1080, x stays between 200 and 880.
  const float x = Clamp(touchPosition.x, size.x / 2, rect.Width() - size.x / 2);
  // A quarter of the dial may leave the picture at the lower edge. The same distance stays free at the upper edge.
  const float y = Clamp(touchPosition.y, size.y / 4, rect.Height() - size.y * 3 / 4);
  container->SetAnchoredPosition({x, y});
}

void HUDSteeringIndicator::OnFingerDown() {
  // Also drops a pending returnToRest, which would pull the container away from the finger and
  // swap the sprite back.
  KillFades();
  StopPulse();
  thumbIcon->SetSprite(thumbActiveSprite);
  if (!isTutorialThumbOnly) dialTween = Tween::Fade(dialContainerGroup, 1, FadeDuration)->SetUnscaled();
  fadeThumbTween = Tween::Fade(thumbIcon, 1, FadeDuration)->SetUnscaled();
}

void HUDSteeringIndicator::OnFingerUp() {
  KillFades();
  dialTween = Tween::Fade(dialContainerGroup, 0, FadeDuration)->SetUnscaled();
  // Runs when the thumb has become invisible, so the jump to the rest position can't be seen. The
  // fade-in is stored in fadeThumbTween again, so that KillFades can end it as well.
  const Callback<> returnToRest(this, [this] {
    MoveToRest(restHeight);
    thumbIcon->SetSprite(thumbInactiveSprite);
    fadeThumbTween = Tween::Fade(thumbIcon, 1, FadeDuration)->SetUnscaled();
  });
  fadeThumbTween = Tween::Fade(thumbIcon, 0, FadeDuration)->SetUnscaled()->OnComplete(returnToRest);
}

// A request during a touch is dropped, not postponed.
void HUDSteeringIndicator::StartPulse() {
  if (!isFingerDown) pulse.Start(thumbPulse);
}

void HUDSteeringIndicator::StopPulse() { pulse.Stop(); }

}  // namespace UI
