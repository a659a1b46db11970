#pragma once
#include "ui/results/RewardCards.h"

class CarPIBar;
class ProgressBar;
class UserCarData;

namespace UI {

// These panels show what a reward adds to the player's possessions, beside its card. The profile already contains the reward: a
// panel first shows the amount without the reward, and counts up in Animate, in real time.

// The panel of a reward of money: the player's cash or gold.
class CurrencyRewardInfoPanel : public DataBinderBehaviour<RewardItem> {
 public:
  void Animate();
  void StopAnimations();
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(RewardItem item) override;
  void OnUnbinding(RewardItem) override { StopAnimations(); }

 private:
  int Balance() const;
  int BalanceBeforeReward() const;
  void PulseBar(float duration);  // s

  engine::Ref<engine::TextLabel> titleText;
  engine::Ref<engine::TextLabel> yourCurrencyLabel;
  engine::Ref<engine::TextLabel> yourCurrencyAmount;
  engine::Ref<engine::RectTransform> currencyBar;
  engine::Ref<engine::Image> currencyBarFlash;
  engine::Ref<engine::Image> currencyIcon;
  engine::Ref<engine::Tween> countTween;
};

// A part of CarRewardInfoPanel: the level of a car, and its progress towards the next level, counted in upgrade cards. Binding a
// car only shows its level: unless that is the highest one, SetProgress has to follow.
class CaseOpeningCarLevelBar : public DataBinderBehaviour<engine::Shared<UserCarData>> {
 public:
  void SetProgress(int count, int max);  // count: cards that the player has; max: cards needed for the next level
  void AnimateBar(int from, int to);     // numbers of cards, like `count`
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Shared<UserCarData> car) override;

 private:
  void PlayUpgradeAvailableFx();

  engine::Ref<engine::TextLabel> levelText;
  engine::Ref<engine::TextLabel> upgradeText;
  engine::Ref<engine::SceneObject> maxLevelText;
  engine::Ref<engine::SceneObject> progressContainer;
  engine::Ref<engine::SceneObject> upgradeAvailableFx;
  engine::Ref<ProgressBar> progressBar;
  int cardMax = 0;  // cards needed for the next level
};

// The panel of a reward of upgrade cards or a new car: the car's name, its performance index, and the cards for its next level.
class CarRewardInfoPanel : public DataBinderBehaviour<RewardItem> {
 public:
  void Animate();
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(RewardItem item) override;

 private:
  int CardsBeforeReward() const;

  engine::Shared<UserCarData> userCar;  // null if the player doesn't have the car
  engine::Ref<engine::TextLabel> carNameText;
  engine::Ref<engine::TextLabel> carManufacturerText;
  engine::Ref<engine::TextLabel> quantityText;
  engine::Ref<engine::RectTransform> quantityContainer;
  engine::Ref<CaseOpeningCarLevelBar> levelBar;
  engine::Ref<CarPIBar> pIBar;
};

}  // namespace UI
