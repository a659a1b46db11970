#pragma once
#include <string>
#include <vector>
#include "game/profile/UserCarData.h"
#include "toolkit/framework/UIPopupBase.h"
#include "ui/garage/StatBar.h"

class KovraButton;
class PerformanceIndexInfo;
class ProgressBar;

// The next level of a car: its benefits and its price. The player can buy it, or go to the store if cards are missing.
class GaragePurchasePopup : public UIPopupBase {
 public:
  // onCompletedPurchase: called after the purchase, in the upgrade tutorial even if it has failed. onCanceled: called when the player
  // presses the close button.
  static engine::Ref<GaragePurchasePopup> ShowGaragePurchasePopup(engine::Shared<UserCarData> carData,
      engine::Callback<> onCompletedPurchase, engine::Callback<> onCanceled = {}, ClosedCallback popupClosedCallback = {});

  void OnPopupOpened() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  // ---- contents
  void Initialise(engine::Shared<UserCarData> carData, ClosedCallback popupClosedCallback);
  void ShowGains();
  void ShowCards();

  // ---- buttons
  void OnClickPurchaseButton();
  void OnUpgradeComplete(Row<DServerCall> item, int error);
  void ShowMissingCards();
  void OnClickShopButton();
  void Cancel();

  // ---- analytics
  void TrackPress(const char* button) const;
  void TrackUpgrade() const;
  void Track(const char* action, const std::vector<std::string>& labels) const;

  // ---- set by the template
  engine::Ref<engine::TextLabel> m_LevelText;
  engine::Ref<engine::TextLabel> m_PurchasePriceText;
  engine::Ref<engine::RawImage> m_CardImages;
  engine::Ref<KovraButton> purchaseButton;
  engine::Ref<engine::SceneObject> m_ShopCallToAction;  // leads to the store if cards are missing
  // The gains. "Tier" means the performance index, "power" the points that lead to the player's next level.
  engine::Ref<PerformanceIndexInfo> m_TierInfo;
  engine::Ref<engine::TextLabel> m_TierIncreaseText;
  engine::Ref<engine::SceneObject> m_PowerContainer;
  engine::Ref<engine::TextLabel> m_PowerBonusText;
  engine::Ref<engine::TextLabel> m_PowerLevel;  // the player's level
  engine::Ref<StatBar> m_StatBarPrefab;
  // The cards collected, out of those required
  engine::Ref<ProgressBar> m_CreditsBar;
  engine::Ref<engine::SceneObject> m_UpgradeArrow;  // shown if mCanUpgrade is true

  engine::Shared<UserCarData> mUserCarData;
  engine::Callback<> mCompletePurchaseCallback;
  engine::Callback<> mCancelledCallback;
  bool mCanUpgrade = false;  // true if the player has enough cards, and in the tutorial, which doesn't require them
};
