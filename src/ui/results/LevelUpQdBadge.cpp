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
  FIELD(posHigh);
}

void LevelUpQdBadge::SetLevel(int level) {
  levelText->SetText(StringHelpers::TwoDigits(level));
  shownLevel = level;
}

Ref<Tween> LevelUpQdBadge::TweenLevelUpRotation(float delay) {
  return Tween::LocalRotate(&rect, {0, 90, 0}, .15f)
      ->SetDelay(delay)
      ->SetEase(Ease::InQuad)
      ->SetUnscaled()
      ->OnComplete(To<&LevelUpQdBadge::ShowNextLevel>(this));
}

void LevelUpQdBadge::ShowNextLevel() {
  SetLevel(shownLevel + 1);
  Tween::LocalRotate(&rect, {0, 0, 0}, .35f)->SetEase(Ease::OutBack)->SetUnscaled();
}

// ---- not called by the game yet

void LevelUpQdBadge::SetCenterOfScreen() {
  Tween::KillAll(&rect);
  rect.SetAnchoredPosition(posCenter);
}

void LevelUpQdBadge::TweenToTopOfTheScreen(float delay) {
  Tween::AnchorMove(&rect, posCenter + posHigh, .5f)->SetDelay(delay)->SetUnscaled();
}

}  // namespace UI
