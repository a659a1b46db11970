#pragma once
#include <cstdint>
#include <optional>
#include "toolkit/framework/UIModule.h"
#include "toolkit/widgets/CountdownTimersManager.h"

// Not used by the game yet. Offers to end a running timer, such as that of a repair, now: for gold or for a video.
class SpeedUpModule : public UIModule {
 public:
  struct Callbacks {
    engine::Callback<> OnWatchedVideo;
    engine::Callback<> OnSpeedupWithGoldPressed;
    engine::Callback<> OnClosed;  // the time is over: the owner should close the module
  };
  // expiryTime: the time at which the timer ends, in ticks. arrowPosition: x of the panel's arrow, in units; by default it stays
  // where it is.
  void SetData(int64_t expiryTime, Callbacks newCallbacks, std::optional<float> arrowPosition = {});
  int CurrentCost() const { return currentCost; }  // gold
  void OnClickSpeedupWithGold() { callbacks.OnSpeedupWithGoldPressed(); }
  void OnClickWatchAd();

  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;

 private:
  void OnTimerUpdated(float /*seconds*/, int64_t ticksRemaining);
  void OnTimerExpired() { callbacks.OnClosed(); }
  engine::Ref<engine::TextLabel> txtDeliveryTime;
  engine::Ref<engine::TextLabel> txtCost;
  engine::Ref<engine::Image> tooltipArrowGradient;
  engine::Ref<engine::RawImage> characterImage;
  CountdownTimersManager::Timer deliveryTimer;
  int currentCost = 0;
  Callbacks callbacks;
};
