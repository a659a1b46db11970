#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

namespace UI {

// The badge with the player's level. On a level-up it flips over and shows the next level.
class LevelUpQdBadge : public engine::RectPart {
 public:
  void SetLevel(int level);
  // Flips to the next level. The returned tween ends halfway through the flip, when the number changes. delay: s
  engine::Ref<engine::Tween> TweenLevelUpRotation(float delay = 0);
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet: the badge moves between its place in the template and a place above it
  void SetCenterOfScreen();
  void TweenToTopOfTheScreen(float delay);  // delay: s
  void AtCreation() override { posCenter = rect.AnchoredPosition(); }

 private:
  void ShowNextLevel();

  engine::Ref<engine::TextLabel> levelText;
  int shownLevel = 0;
  engine::Vector2 posCenter{0};  // units
};

}  // namespace UI
