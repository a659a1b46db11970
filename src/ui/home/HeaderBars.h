#pragma once
#include "engine/animation/Tween.h"
#include "engine/core/Curve.h"
#include "engine/interface/Graphics.h"

namespace UI {

// The player's cash or gold, with a button that leads to more. Coins fly to its icon.
class HeaderCurrencyBar : public engine::RectPart {
 public:
  int Amount() const { return amount; }  // that it shows, or counts up to
  void UpdateImmediately(int newValue);
  void UpdateAnimated(int newValue);              // counts there within a second
  void IncrementValueBounce(int incrementValue);  // a coin has landed
  void SetPlusButtonActive(bool active) { plusButton->object->SetActive(active); }
  engine::Ref<engine::RectTransform> IconTransform() const { return &currencyIcon->rect; }

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Show(int value);
  engine::Ref<engine::RectTransform> plusButton;
  engine::Ref<engine::TextLabel> amountLabel;
  engine::Ref<engine::Image> currencyIcon;
  engine::Ref<engine::Graphic> glow;
  int amount = 0, shown = 0;
  engine::Ref<engine::Tween> counting, bounceTween;
};

// The player's level, and how far the next one is.
class PowerBar : public engine::RectPart {
 public:
  int CurrentPoints() const { return currentPoints; }      // in this level
  int NextLevelPoints() const { return nextLevelPoints; }  // that the level takes in all
  void UpdatePower(bool animateBar);                       // at once, it runs ahead to a level that still has to be celebrated
  void IncrementPower(int incrementValue);                 // a coin has landed
  void SetLevelLabel(int level);
  void RaiseOnTop();  // over the screen in which it stands
  void BringBackToNomalLayer();

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  int OwnPoints() const;  // in the level that it shows
  void ShowPoints();
  engine::Vector2 FillSize() const;
  engine::Ref<engine::TextLabel> LevelLabel, pointsLabel;  // the first may be absent
  engine::Ref<engine::RectTransform> fill;
  engine::Ref<engine::Graphic> glow;
  engine::Vector2 fillMaxWidth{0};
  int currentPoints = 0, nextLevelPoints = 0, levelBegins = 0;  // the last one: points in all at which the level begins
};

// Turns the badge of the player's level once, every ten seconds while the game has the focus.
class PowerSpinner : public engine::RectPart {
 public:
  static constexpr float spinningPeriod = 10, spinDuration = 1.25f;  // s
  void Activate(bool active);
  void AtEnable() override { Activate(true); }
  void AtDisable() override { Activate(false); }
  void AtFocus(bool focused) override { Activate(focused); }
  void Declare(engine::Declaration& d) override;

 private:
  void Spin();
  void Turn(float share);
  engine::Ref<engine::RectTransform> powerImage;
  engine::Ref<engine::TextLabel> garagePowerLevelLabel;
  // Degrees, by the share of the spin; it is never seen from behind.
  engine::Curve garagePowerLabelRotationCurve =
      engine::Curve::Lines({{0, 0}, {.25f, 90}, {.2501f, -90}, {.75f, 90}, {.7501f, -90}, {1, 0}});
  engine::Ref<engine::Tween> loopTween, rotateTween;
  float turned = 0;
};

}  // namespace UI
