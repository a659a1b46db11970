#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

namespace UI {

// The badge with the player's level. On a level-up it flips over and shows the next level.
class LevelUpQdBadge : public engine::RectPart {
 public:
  void SetLevel(int level);
  // Flips to the next level. The returned tween ends halfway, when the badge is edge-on and the number changes. delay: s
  engine::Ref<engine::Tween> TweenLevelUpRotation(float delay = 0);
  void AtCreation() override { posCenter = rect.AnchoredPosition(); }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetCenterOfScreen();
  void TweenToTopOfTheScreen(float delay);

 private:
  void ShowNextLevel();
  engine::Ref<engine::TextLabel> levelText;
  int shownLevel = 0;
  // Positions in units, for functions that the game doesn't call yet
  engine::Vector2 posCenter{0};
  engine::Vector2 posHigh{0, 400};  // relative to posCenter
};

}  // namespace UI
