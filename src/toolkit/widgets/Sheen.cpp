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
  if (overridePeriod == 0) overridePeriod = anim.delay;
  startingAnchorPosition = sheenImage->rect.AnchoredPosition();
  ResetPosition();
  if (immediatelyStartAnimating) Animate(true);
  SetEnabled(animateAtCreation);
}

// All panels with the same period shine together, since they follow the same clock.
void Sheen::EachFrame() {
  if (overridePeriod <= 0) return;
  const bool beginsPeriod = std::fmod(Clock::realTime, overridePeriod) < Clock::realDelta;
  if (beginsPeriod) Animate(true);
}

// By default, a sweep begins a quarter of the highlight's width before the panel, and ends as far beyond it.
void Sheen::ResetPosition() {
  const Vector2 outside = direction * sheenImage->rect.Width() * -.25f;
  sheenImage->rect.SetAnchoredPosition(IsDistanceOverriden() ? startingAnchorPosition : outside);
}
float Sheen::ComputeDistance() const { return rect.Width() + 1.5f * sheenImage->rect.Width(); }

void Sheen::Animate(bool active) {
  if (!sheenImage) return;  // destroyed before this panel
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
