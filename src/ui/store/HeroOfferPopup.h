#pragma once
#include "toolkit/framework/UIPopupBase.h"
#include "ui/store/HeroOfferContents.h"

class CarHeroUpgradeInfo;
class KovraButton;

namespace UI::Popups {

// Details of a hero car before its purchase: what the offer contains, and the bonus that the car gives to the player's other cars.
// The popup itself sells nothing: the caller does, if the player has agreed.
class HeroOfferPopup : public UIPopupBase {
 public:
  static engine::Ref<HeroOfferPopup> ShowHeroOfferPopup(engine::Shared<StoreOfferData> offerData, ClosedCallback closed);
  bool HasPurchased() const { return hasAgreed; }  // the player has agreed; the caller then buys the offer
  engine::Shared<StoreOfferData> OfferData() const { return offer; }
  void OnPurchaseClick();
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialize(engine::Shared<StoreOfferData> offerData, ClosedCallback closed);
  HeroOfferContents contents;
  engine::Ref<engine::RawImage> offerBackground;
  engine::Ref<engine::RawImage> movieLogo;
  engine::Ref<engine::TextLabel> driversLabel;
  engine::Ref<engine::TextLabel> priceLabel;
  engine::Ref<engine::TextLabel> cashLabel;
  engine::Ref<KovraButton> purchaseButton;
  engine::Ref<CarHeroUpgradeInfo> carHeroInfo;
  engine::Shared<StoreOfferData> offer;
  bool hasAgreed = false;
};

}  // namespace UI::Popups
