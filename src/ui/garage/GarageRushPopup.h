#pragma once
#include <cstdint>
#include "game/profile/UserCarData.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/widgets/CountdownTimersManager.h"

class KovraButton;

// The choice while a damaged car repairs itself: wait, or rush the repair, by paying or by watching a video.
class GarageRushPopup : public UIPopupBase {
 public:
  // Opens the popup. While repairs are free, a character says so instead, the car is repaired, and both this function's result and
  // the callback's argument are null, whether or not the server agrees.
  static engine::Ref<GarageRushPopup> ShowRushRepairPopup(engine::Shared<UserCarData> rushCar, ClosedCallback popupClosedCallback);
  bool DidRushSuccessfully() const { return didRushSuccessfully; }
  static bool ShouldWatchAdButtonBeVisible();  // false without a video or the consent to adverts
  void Cancel();

  void OnPopupClosed() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialise(engine::Shared<UserCarData> car, ClosedCallback popupClosedCallback);
  void ShowVideoOffer();
  void UpdateText();
  void OnTimerUpdated(float, int64_t);
  void OnClickRepairWithCash();
  void OnClickRepairWithVideoAd();
  void OnAdWatched();
  void OnCarRepaired(Row<DServerCall> item, int error);
  void StopTimer();

  engine::Ref<engine::TextLabel> txtDeliveryTime;
  engine::Ref<engine::TextLabel> txtCost;
  engine::Ref<engine::TextLabel> txtTimeDecrease;
  engine::Ref<engine::TextLabel> txtWatchVideo;
  engine::Ref<engine::TextLabel> txtHeading;
  engine::Ref<engine::TextLabel> txtYouCantRace;  // hidden if the car can be driven
  engine::Ref<KovraButton> btnWatchAd;
  engine::Ref<KovraButton> btnRush;
  engine::Ref<engine::RawImage> characterImage;
  engine::Shared<UserCarData> carData;
  CountdownTimersManager::Timer timer;
  bool didRushSuccessfully = false;
};
