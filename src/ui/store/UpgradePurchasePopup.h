#pragma once
#include "engine/core/Routine.h"
#include "game/meta/store/StoreItems.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/widgets/CountdownTimersManager.h"

class BuyButton;
class CarPIBar;
class CaseCardRarityBadge;
class ProgressBar;
class UserCarData;

namespace UI::Popups {

// Upgrade cards for one car, with their price. After the purchase they are added to the car's progress bar one by one.
class UpgradePurchasePopup : public UIPopupBase {
 public:
  using Card = engine::Shared<StoreCardItemData>;
  // asksOnly: buys nothing; the caller reads from PurchaseConfirmed() whether the player wants to.
  static engine::Ref<UpgradePurchasePopup> ShowUpgradePurchasePopup(Card cardData, ClosedCallback closed, bool asksOnly = false);
  bool HasPurchased() const { return hasPurchased; }
  bool PurchaseConfirmed() const { return purchaseConfirmed; }
  Card CardData() const { return card; }

  void OnBuyClick();
  void OnClosePressed();
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialize(Card cardData, ClosedCallback closed);
  void OnOfferEnded();
  void SetProperties();
  void OnPurchaseCompleted(Row<DServerCall> call, int error);
  engine::Routine AnimatePurchased();
  void ShowLastCard();
  void Track(const char* action, const std::vector<std::string>& label) const;

  std::vector<engine::Ref<engine::RawImage>> cards;
  engine::Ref<engine::TextLabel> carNameLabel, carBrandLabel, levelText, quantityText;
  engine::Ref<CaseCardRarityBadge> cardRarityBadge;
  engine::Ref<ProgressBar> progress;
  engine::Ref<CarPIBar> pIBar;
  engine::Ref<BuyButton> buyButton;
  engine::Ref<engine::SceneObject> purchasedContainer, sparksContainer;
  engine::Ref<engine::Image> flash, outerGlow;

  Card card;
  engine::Shared<UserCarData> userCar;  // null if the player doesn't have the car
  CountdownTimersManager::Timer timer;
  bool asksOnly = false, purchaseConfirmed = false, hasPurchased = false;
};

}  // namespace UI::Popups
