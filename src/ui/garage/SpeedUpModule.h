#pragma once
#include <cstdint>
#include <string>
#include "engine/animation/Tween.h"
#include "toolkit/framework/UIModule.h"
#include "toolkit/widgets/CountdownTimersManager.h"

// Offers to end a running timer now, for gold or for a video.
class SpeedUpModule : public UIModule {
 public:
  static constexpr float KeepArrow = -1;
  struct Callbacks {
    engine::Callback<> OnWatchedVideo;
    engine::Callback<> OnSpeedupWithGoldPressed;
    engine::Callback<> OnClosed;  // the time is over
  };
  // timeToExpiry: ticks, at which the timer ends. arrowPosition: x of the panel's arrow, in units.
  void SetData(int64_t timeToExpiry, Callbacks to, float arrowPosition = KeepArrow);
  int CurrentCost() const { return currentCost; }  // gold
  void OnClickSpeedupWithGold() { callbacks.OnSpeedupWithGoldPressed(); }
  void OnClickWatchAd();

  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;

 private:
  void OnTimerUpdated(float, int64_t ticksRemaining);
  void OnTimerExpired() { callbacks.OnClosed(); }
  engine::Ref<engine::TextLabel> txtDeliveryTime;
  engine::Ref<engine::TextLabel> txtCost;
  engine::Ref<engine::Image> tooltipArrowGradient;
  engine::Ref<engine::RawImage> characterImage;
  CountdownTimersManager::Timer deliveryTimer;
  int currentCost = 0;
  Callbacks callbacks;
};

// One pip in a row of levels.
class UpgradePips : public engine::Component {
 public:
  void SetActive() { Show(activePip); }

  void AtDisable() override { engine::Kill(pipFlash); }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetInactive() { Show(inactivePip); }
  void SetUpgrading() { Show(upgradingPip); }
  void SetUpgradeAvailable() { Show(upgradeAvailablePip); }
  void SetUpgradeDelivered();  // flashes until another state is set

 private:
  void Show(const std::string& sprite);
  engine::Ref<engine::Image> pip;
  // ---- sprites
  std::string activePip = "shape/disc";
  std::string inactivePip = "shape/ring4";
  std::string upgradingPip = "icon/clock";
  std::string upgradeAvailablePip = "icon/upgrade";
  engine::Ref<engine::Tween> pipFlash;
};
