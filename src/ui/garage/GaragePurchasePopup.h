#pragma once
#include <string>
#include <vector>
#include "game/profile/UserCarData.h"
#include "toolkit/framework/UIPopupBase.h"
#include "ui/garage/StatBar.h"

class KovraButton;
class PerformanceIndexInfo;
class ProgressBar;

// The next level of a car: its benefits and its price. The player can buy it, or go to the store if cards are missing. The upgrade
// tutorial continues even if the purchase fails, so that new players don't get stuck.
class GaragePurchasePopup : public UIPopupBase {
 public:
  // onCompletedPurchase: called after the purchase, in the upgrade tutorial even if it has failed.
  static engine::Ref<GaragePurchasePopup> ShowGaragePurchasePopup(
      engine::Shared<UserCarData> carData, engine::Callback<> onCompletedPurchase);

  // ---- buttons
  void Cancel();
  void OnClickShopButton();
  void OnClickPurchaseButton();

  void OnPopupOpened() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialise(engine::Shared<UserCarData> carData);
  void ShowGains();
  void ShowCards();
  void ShowMissingCards();
  void OnUpgradeComplete(Row<DServerCall> item, int error);
  void TrackPress(const char* button) const;
  void Track(const char* action, const std::vector<std::string>& labels) const;

  engine::Ref<engine::TextLabel> m_LevelText;
  engine::Ref<engine::TextLabel> m_PurchasePriceText;
  engine::Ref<engine::TextLabel> m_TierIncreaseText;  // by how much the performance index rises
  engine::Ref<engine::TextLabel> m_PowerBonusText;    // garage power that the upgrade brings
  engine::Ref<engine::TextLabel> m_PowerLevel;        // the player's level
  engine::Ref<engine::RawImage> m_CardImages;
  engine::Ref<engine::SceneObject> m_ShopCallToAction;  // leads to the store if cards are missing
  engine::Ref<engine::SceneObject> m_PowerContainer;
  engine::Ref<engine::SceneObject> m_UpgradeArrow;
  engine::Ref<KovraButton> purchaseButton;
  engine::Ref<PerformanceIndexInfo> m_TierInfo;  // the car's performance index
  engine::Ref<StatBar> m_StatBarPrefab;
  engine::Ref<ProgressBar> m_CreditsBar;  // the cards collected, out of those required

  engine::Shared<UserCarData> mUserCarData;
  engine::Callback<> mCompletePurchaseCallback;
  bool mHasCardRequirement = false;  // true if the player has enough cards, and in the tutorial, which doesn't require them
};
