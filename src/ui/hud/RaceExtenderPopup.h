#pragma once
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIPopupBase.h"

namespace UI {

// Offers to continue after a crash that ended the race: an advert or gold repairs the car. The offer expires with its countdown.
// The caller reads the outcome in the close callback.
class RaceExtenderPopup : public UIPopupBase {
 public:
  // Hides the HUD. Returns null if the popup is open already.
  static engine::Ref<RaceExtenderPopup> ShowRaceExtenderPopup(ClosedCallback closeCallback);
  static void TemporarilySetHUDActive(bool state);
  bool hasExtended() const { return extended; }
  float healthRecoveryPercent() const { return healthRecovery; }  // share of the full health
  int GetCost() const { return cost; }                            // gold
  void CloseWithResult(bool extend, float health);                // health: share of the full health that is restored

  void OnWatchAdClick();
  void OnBuyClick();
  void OnSkipClick();
  void Track_Button_WatchAd();
  void Track_Button_PayWithGold();
  void Track_Button_Continue();

  void HandleBackButton() override { OnSkipClick(); }
  void OnPopupClosed() override;
  void EachFrame() override;  // the countdown
  void Declare(engine::Declaration& d) override;

 private:
  void Initialize(ClosedCallback closeCallback);
  void ShowThumbnails();
  void ShowCountdown();
  void OnAdWatched();
  void OnAdCancelled();
  void OnPurchased(engine::Row<DServerCall> item, int error);
  void Track_On_Extend();
  void Track_On_Aborted();

  int cost = 0;
  float time = 0, timerDuration = 0;            // s: elapsed, and until the offer expires
  float adRepairValue = 0, buyRepairValue = 0;  // shares of the full health that an advert and gold restore
  bool canUpdateTimer = false, acceptInput = true, extended = false;
  float healthRecovery = 0;

  engine::Ref<engine::TextLabel> countLabel, adRepairLabel, buyRepairLabel, buyPriceLabel;
  engine::Ref<engine::SceneObject> adPanel;
  engine::Ref<engine::Image> adDamageBar, buyDamageBar;
  engine::Ref<engine::RawImage> adThumbnail, buyThumbnail;
  engine::Ref<engine::RectTransform> buyContainer;
};

}  // namespace UI
