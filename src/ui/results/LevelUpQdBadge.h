#pragma once
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

namespace UI {

// The badge with the player's level. It turns, and the next one stands on it.
class LevelUpQdBadge : public engine::RectPart {
 public:
  void SetLevel(int level);                                      // from which it will turn to the next one
  engine::Ref<engine::Tween> TweenLevelUpRotation(float delay);  // ends when it is seen from the side
  void SetCenterOfScreen();
  void TweenToTopOfTheScreen(float delay);
  void AtCreation() override { posCenter = rect.AnchoredPosition(); }
  void Declare(engine::Declaration& d) override;

 private:
  void TurnNextLevelUp();
  engine::Ref<engine::TextLabel> levelText;
  engine::Vector2 posCenter{0}, posHigh{0, 400};  // units; the second from the first
  int newLevel = 0;
};

}  // namespace UI
