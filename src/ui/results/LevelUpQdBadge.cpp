#include "ui/results/LevelUpQdBadge.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

namespace UI {

REGISTER(LevelUpQdBadge);

void LevelUpQdBadge::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(levelText);
}

void LevelUpQdBadge::SetLevel(int level) {
  levelText->SetText(StringHelpers::TwoDigits(level));
  shownLevel = level;
}

Ref<Tween> LevelUpQdBadge::TweenLevelUpRotation(float delay) {
  constexpr Vector3 edgeOn{0, 90, 0};    // degrees; only the badge's edge is visible, so the number can change
  constexpr float firstHalfTime = .15f;  // s
  return Tween::LocalRotate(&rect, edgeOn, firstHalfTime)
      ->SetDelay(delay)
      ->SetEase(Ease::InQuad)
      ->SetUnscaled()
      ->OnComplete(To<&LevelUpQdBadge::ShowNextLevel>(this));
}

void LevelUpQdBadge::ShowNextLevel() {
  constexpr float secondHalfTime = .35f;  // s
  SetLevel(shownLevel + 1);
  Tween::LocalRotate(&rect, {0, 0, 0}, secondHalfTime)->SetEase(Ease::OutBack)->SetUnscaled();
}

// ---- not called by the game yet

void LevelUpQdBadge::SetCenterOfScreen() {
  Tween::KillAll(&rect);
  rect.SetAnchoredPosition(posCenter);
}

void LevelUpQdBadge::TweenToTopOfTheScreen(float delay) {
  constexpr Vector2 posHigh{0, 400};  // units, relative to posCenter
  constexpr float duration = .5f;     // s
  Tween::AnchorMove(&rect, posCenter + posHigh, duration)->SetDelay(delay)->SetUnscaled();
}

}  // namespace UI
