#include "toolkit/widgets/Sheen.h"
#include <cmath>
#include "engine/core/Frame.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(Sheen);

void Sheen::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(sheenImage);
  FIELD(overridePeriod);
  FIELD(overrideSpeed);
  FIELD(overrideDistance);
  FIELD(animateAtCreation);
  FIELD(immediatelyStartAnimating);
  FIELD(direction);
  FIELD(anim);
}

void Sheen::AtCreation() {
  startingAnchorPosition = sheenImage->rect.AnchoredPosition();
  ResetPosition();
  if (immediatelyStartAnimating) Animate(true);
  SetEnabled(animateAtCreation);
}

// All panels with the same period shine together, since they follow the same clock. While the game is paused, none begins to shine.
void Sheen::EachFrame() {
  if (Period() <= 0) return;
  const bool beginsPeriod = std::fmod(Clock::realTime, Period()) < Clock::delta;
  if (beginsPeriod) Animate(true);
}

// By default, the highlight's right edge starts a quarter of its width before the panel. The sweep ends when its left edge is as
// far beyond the panel.
void Sheen::ResetPosition() {
  const Vector2 outside = direction * sheenImage->rect.Width() * -.25f;
  sheenImage->rect.SetAnchoredPosition(IsDistanceOverriden() ? startingAnchorPosition : outside);
}
float Sheen::ComputeDistance() const { return rect.Width() + 1.5f * sheenImage->rect.Width(); }

void Sheen::Animate(bool active) {
  if (!sheenImage) return;  // the picture was destroyed before this panel
  RectTransform& highlight = sheenImage->rect;
  Tween::KillAll(&highlight);
  if (!active) return;
  ResetPosition();
  const float distance = IsDistanceOverriden() ? overrideDistance : ComputeDistance();
  const float speed = overrideSpeed > 0 ? overrideSpeed : anim.duration;  // units/s; the duration of this animation is a speed
  Tween::AnchorMove(&highlight, highlight.AnchoredPosition() + direction * distance, speed)
      ->SetSpeedBased()
      ->SetEase(anim.curve)
      ->SetUnscaled();
}
