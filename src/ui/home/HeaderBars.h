#pragma once
#include "engine/animation/Tween.h"
#include "engine/core/Curve.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/Transition.h"

namespace UI {

// The player's cash or gold, with a button that leads to the store. Coins fly to its icon.
class HeaderCurrencyBar : public engine::RectPart {
 public:
  int Amount() const { return amount; }  // the amount that the bar shows, or counts to
  void UpdateImmediately(int newValue);
  void UpdateAnimated(int newValue);              // counts to the new value within a second
  void IncrementValueBounce(int incrementValue);  // called when a coin has landed
  void SetPlusButtonActive(bool active) { plusButton->object->SetActive(active); }
  engine::Ref<engine::RectTransform> IconTransform() const { return &currencyIcon->rect; }

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void ShowAmount(int value);

  // ---- set by the template
  engine::Ref<engine::RectTransform> plusButton;
  engine::Ref<engine::TextLabel> amountLabel;
  engine::Ref<engine::Image> currencyIcon;
  engine::Ref<engine::Graphic> glow;  // flashes with each coin; optional

  int amount = 0;
  int shownAmount = 0;  // differs from `amount` while the bar counts
  engine::Ref<engine::Tween> countTween;
  engine::Ref<engine::Tween> bounceTween;
};

// The player's level, and the progress towards the next one.
class PowerBar : public engine::RectPart {
 public:
  void UpdatePower(Transition transition);  // Instant: also shows a new level that hasn't been celebrated yet
  void IncrementPower(int incrementValue);  // called when a coin has landed
  void RaiseOnTop();                        // above the screen that contains it
  void BringBackToNomalLayer();             // ends RaiseOnTop

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

  // ---- for tests
  int CurrentPoints() const { return currentPoints; }      // within this level
  int NextLevelPoints() const { return nextLevelPoints; }  // points that the whole level takes

  // ---- not called by the game yet
  void SetLevelLabel(int level);

 private:
  int PointsWithinLevel() const;  // the player's points within the level shown
  void ShowPoints();
  engine::Vector2 FillSize() const;  // for the points shown
  void GrowTo(engine::Vector2 size);

  // ---- set by the template
  engine::Ref<engine::TextLabel> LevelLabel;  // optional
  engine::Ref<engine::TextLabel> pointsLabel;
  engine::Ref<engine::RectTransform> fill;
  engine::Ref<engine::Graphic> glow;  // flashes with each coin; optional

  engine::Vector2 fillMaxWidth{0};  // width and height of the full bar

  // Example: a level begins at 500 points and takes 200. With 530 points, these are 30, 200 and 500.
  int currentPoints = 0;
  int nextLevelPoints = 0;
  int levelStartPoints = 0;
};

// Spins the badge of the player's level every ten seconds, while the game has the focus.
class PowerSpinner : public engine::RectPart {
 public:
  void Activate(bool active);  // starts or stops the spins
  void AtEnable() override { Activate(true); }
  void AtDisable() override { Activate(false); }
  void AtFocus(bool focused) override { Activate(focused); }
  void Declare(engine::Declaration& d) override;

 private:
  static constexpr float spinningPeriod = 10;   // s from one spin to the next
  static constexpr float spinDuration = 1.25f;  // s
  void Spin();
  void SetSpin(float progress);  // progress: from 0 to 1, both of which are the position at rest

  // ---- set by the template
  engine::Ref<engine::RectTransform> powerImage;
  engine::Ref<engine::TextLabel> garagePowerLevelLabel;
  // The label's angle in degrees, depending on the progress of the spin (0 to 1). The label turns once with the badge. From 90 to
  // 270 degrees, where its back would be seen, it is turned by another 180 degrees, so that the text stays readable.
  engine::Curve garagePowerLabelRotationCurve =
      engine::Curve::Lines({{0, 0}, {.25f, 90}, {.2501f, -90}, {.75f, 90}, {.7501f, -90}, {1, 0}});

  engine::Ref<engine::Tween> loopTween;    // starts the spins
  engine::Ref<engine::Tween> rotateTween;  // the present spin
  float spinProgress = 0;
};

}  // namespace UI
