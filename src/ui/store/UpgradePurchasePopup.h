#pragma once
#include <string>
#include <vector>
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

// Sells upgrade cards for one car. After the purchase they are added to the car's progress bar one by one.
class UpgradePurchasePopup : public UIPopupBase {
 public:
  using Offer = engine::Shared<StoreCardItemData>;
  static engine::Ref<UpgradePurchasePopup> ShowUpgradePurchasePopup(Offer offer, ClosedCallback closed);
  // Only asks the player, and buys nothing. Once the popup is closed, PurchaseConfirmed() returns the answer.
  static engine::Ref<UpgradePurchasePopup> ShowConfirmation(Offer offer, ClosedCallback closed);
  bool HasPurchased() const { return hasPurchased; }            // after ShowUpgradePurchasePopup
  bool PurchaseConfirmed() const { return purchaseConfirmed; }  // after ShowConfirmation
  Offer CardData() const { return offer; }                      // the cards on offer

  void OnBuyClick();
  void OnClosePressed();
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  enum class Purpose { Purchase, Confirmation };
  static engine::Ref<UpgradePurchasePopup> Show(Offer offer, Purpose purpose, ClosedCallback closed);
  void Initialize(ClosedCallback closed);
  void SetProperties();  // shows the offer
  // The offer ends when the store gets new cards. A purchase would then buy the new cards instead of those in the popup.
  void CloseWhenOfferEnds();
  void OnOfferEnded();

  void OnPurchaseCompleted(Row<DServerCall> call, int error);
  engine::Routine AnimatePurchased();  // adds the cards to the progress bar
  void PlayFinalFlash();               // called when the last card is added
  void Track(const char* action, const std::vector<std::string>& label) const;

  // ---- set by the template
  std::vector<engine::Ref<engine::RawImage>> cards;  // pictures of the same card
  engine::Ref<engine::TextLabel> carNameLabel;
  engine::Ref<engine::TextLabel> carBrandLabel;
  engine::Ref<engine::TextLabel> levelText;
  engine::Ref<engine::TextLabel> quantityText;
  engine::Ref<CaseCardRarityBadge> cardRarityBadge;
  engine::Ref<ProgressBar> progress;
  engine::Ref<CarPIBar> pIBar;
  engine::Ref<BuyButton> buyButton;
  engine::Ref<engine::SceneObject> purchasedContainer;
  engine::Ref<engine::SceneObject> sparksContainer;
  engine::Ref<engine::Image> flash;
  engine::Ref<engine::Image> outerGlow;

  // ---- state
  Offer offer;
  Purpose purpose = Purpose::Purchase;
  engine::Shared<UserCarData> userCar;  // null if the player doesn't have the car
  CountdownTimersManager::Timer timer;
  bool purchaseConfirmed = false;
  bool hasPurchased = false;
};

}  // namespace UI::Popups
