#pragma once
#include "ui/results/RewardCards.h"

class CarPIBar;
class ProgressBar;
class UserCarData;

namespace UI {

// What a reward adds to what the player has, beside its card. The profile holds the reward already: a panel begins without it, and
// counts it in when it is told to. Real time.

class CurrencyRewardInfoPanel : public DataBinderBehaviour<RewardItem> {
 public:
  void Animate();
  void StopAnimations();
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(RewardItem item) override;
  void OnUnbinding(RewardItem) override { StopAnimations(); }

 private:
  int Balance() const;  // with the reward
  engine::Ref<engine::TextLabel> titleText, yourCurrencyLabel, yourCurrencyAmount;
  engine::Ref<engine::RectTransform> currencyBar;
  engine::Ref<engine::Image> currencyBarFlash, currencyIcon;
  engine::Ref<engine::Tween> counting;
};

// How far one of the player's cars is on its way to the next level.
class CaseOpeningCarLevelBar : public DataBinderBehaviour<engine::Shared<UserCarData>> {
 public:
  void SetProgress(int count, int max);  // cards
  void AnimateBar(int from, int to);
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Shared<UserCarData> car) override;

 private:
  void PlayUpgradeAvailableFx();
  engine::Ref<engine::TextLabel> levelText, upgradeText;
  engine::Ref<engine::SceneObject> maxLevelText, progressContainer, upgradeAvailableFx;
  engine::Ref<ProgressBar> progressBar;
  int cardMax = 0;
};

class CarRewardInfoPanel : public DataBinderBehaviour<RewardItem> {
 public:
  void Animate();
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(RewardItem item) override;

 private:
  engine::Shared<UserCarData> userCar;  // none: the player doesn't have it
  engine::Ref<engine::TextLabel> carNameText, carManufacturerText, quantityText;
  engine::Ref<engine::RectTransform> quantityContainer;
  engine::Ref<CaseOpeningCarLevelBar> levelBar;
  engine::Ref<CarPIBar> pIBar;
};

}  // namespace UI
