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
  static void TemporarilySetHUDActive(bool state);  // false: hides the whole race screen, until another call shows it again
  bool hasExtended() const { return extended; }
  float healthRecoveryPercent() const { return healthRecovery; }  // share of the full health
  void Accept(float health);                                      // health: share of the full health that is restored
  void Decline();

  void OnWatchAdClick();
  void OnBuyClick();
  void OnSkipClick();
  void Track_Button_WatchAd();
  void Track_Button_PayWithGold();
  void Track_Button_Continue();

  void HandleBackButton() override { OnSkipClick(); }
  void OnPopupClosed() override;
  void EachFrame() override;  // updates the countdown
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  int GetCost() const { return cost; }  // gold

 private:
  void Initialize(ClosedCallback closeCallback);  // fills the popup, and opens it
  void ShowThumbnails();
  void StopOffer();    // ignores further input, and stops the countdown
  void ResumeOffer();  // the player may choose again
  float SecondsLeft() const { return timerDuration - time; }
  void ShowCountdown();
  void OnAdWatched();
  void OnAdCancelled();
  void OnPurchased(engine::Row<DServerCall> item, int error);
  void Track_On_Extend();
  void Track_On_Aborted();

  int cost = 0;             // gold
  float time = 0;           // s since the popup opened
  float timerDuration = 0;  // s after which the offer expires
  // Shares of the full health
  float adRepairValue = 0;
  float buyRepairValue = 0;
  bool canUpdateTimer = false;  // the countdown runs; after an error of the server, the player can choose without it
  bool acceptInput = true;      // false while an advert or a purchase is under way, and after the choice
  // The outcome
  bool extended = false;
  float healthRecovery = 0;  // share of the full health

  engine::Ref<engine::TextLabel> countLabel;
  engine::Ref<engine::TextLabel> adRepairLabel;
  engine::Ref<engine::TextLabel> buyRepairLabel;
  engine::Ref<engine::TextLabel> buyPriceLabel;
  engine::Ref<engine::SceneObject> adPanel;
  engine::Ref<engine::Image> adDamageBar;
  engine::Ref<engine::Image> buyDamageBar;
  engine::Ref<engine::RawImage> adThumbnail;
  engine::Ref<engine::RawImage> buyThumbnail;
  engine::Ref<engine::RectTransform> buyContainer;
};

}  // namespace UI
