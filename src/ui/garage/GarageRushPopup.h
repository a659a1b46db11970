#pragma once
#include <cstdint>
#include "game/profile/UserCarData.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/widgets/CountdownTimersManager.h"

class KovraButton;

// Offers to speed up ("rush") the repair of a damaged car, by paying or by watching a video. Without that, the car repairs itself
// in time.
class GarageRushPopup : public UIPopupBase {
 public:
  // Opens the popup. For new players, repairs are free (see UserData::InFreeRepairPeriod): a character says so, the car is
  // repaired, and this returns null. The callback then gets null, too, even if the server has refused the repair.
  static engine::Ref<GarageRushPopup> ShowRushRepairPopup(engine::Shared<UserCarData> rushCar, ClosedCallback popupClosedCallback);
  bool DidRushSuccessfully() const { return didRushSuccessfully; }  // the player has paid or watched the video
  static bool ShouldWatchAdButtonBeVisible();                       // false without a video or the consent to adverts

  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  // ---- contents
  void Initialise(engine::Shared<UserCarData> car, ClosedCallback popupClosedCallback);
  void ShowButtons();
  void ShowTimeSaved();
  void UpdateText();
  void OnTimerUpdated(float, int64_t);

  // ---- buttons
  void OnClickRepairWithCash();
  void OnClickRepairWithVideoAd();
  void OnAdWatched();
  void OnCarRepaired(Row<DServerCall> item, int error);
  void Cancel() { ClosePopup(); }

  // ---- set by the template
  engine::Ref<engine::RawImage> characterImage;
  engine::Ref<engine::TextLabel> txtHeading;
  engine::Ref<engine::TextLabel> txtYouCantRace;   // hidden if the car can be driven
  engine::Ref<engine::TextLabel> txtDeliveryTime;  // the time until the car is repaired
  engine::Ref<KovraButton> btnRush;
  engine::Ref<engine::TextLabel> txtCost;
  engine::Ref<KovraButton> btnWatchAd;
  engine::Ref<engine::TextLabel> txtWatchVideo;
  engine::Ref<engine::TextLabel> txtTimeDecrease;  // how much time the video saves

  engine::Shared<UserCarData> carData;
  CountdownTimersManager::Timer timer;
  bool didRushSuccessfully = false;
};
