#pragma once
#include "toolkit/framework/UIPopupBase.h"
#include "ui/store/HeroOfferContents.h"

class CarHeroUpgradeInfo;
class KovraButton;

namespace UI::Popups {

// A hero's car in full before it is bought: what comes with it, and what it does for the others. Whoever opened it sells it when it
// has closed with a "yes".
class HeroOfferPopup : public UIPopupBase {
 public:
  static engine::Ref<HeroOfferPopup> ShowHeroOfferPopup(engine::Shared<StoreOfferData> offerData, ClosedCallback closed);
  bool HasPurchased() const { return hasPurchased; }
  engine::Shared<StoreOfferData> OfferData() const { return offer; }
  void OnPurchaseClick();
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialize(engine::Shared<StoreOfferData> offerData, ClosedCallback closed);
  HeroOfferContents contents;
  engine::Ref<engine::RawImage> offerBackground, movieLogo;
  engine::Ref<engine::TextLabel> driversLabel, priceLabel, cashLabel;
  engine::Ref<KovraButton> purchaseButton;
  engine::Ref<CarHeroUpgradeInfo> carHeroInfo;
  engine::Shared<StoreOfferData> offer;
  bool hasPurchased = false;
};

}  // namespace UI::Popups
