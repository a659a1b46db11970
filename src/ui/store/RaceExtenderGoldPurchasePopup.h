#pragma once
#include "game/data/store/DGoldPack.h"
#include "toolkit/framework/UIPopupBase.h"
#include "ui/store/Purchases.h"

namespace UI::Popups {

// Offers the two smallest sufficient packs of gold to a player who lacks gold and can't go to the store: for the repair of a wreck
// during a race, or for opening a case that was won in it.
class RaceExtenderGoldPurchasePopup : public UIPopupBase {
 public:
  static engine::Ref<RaceExtenderGoldPurchasePopup> Show(int goldRequired, ClosedCallback closed);
  bool DidPurchaseGold() const { return didPurchaseGold; }

  void OnSpecialOfferPressed() { TryPurchase(specialOfferPack); }
  void OnOfferPressed() { TryPurchase(standardOfferPack); }
  void Declare(engine::Declaration& d) override;
  void AtDestruction() override;

 private:
  struct GoldOfferButton {
    engine::Ref<engine::TextLabel> header;  // the template's fixed text
    engine::Ref<engine::TextLabel> goldAmountLabel;
    engine::Ref<engine::TextLabel> dollarPriceLabel;
    engine::Ref<engine::RawImage> coinImage;
    void Declare(engine::Declaration& d);
    // pack: null hides the button. icon: 1 is the smallest pile of coins
    void SetGoldPackInfo(Row<DGoldPack> pack, int icon) const;
  };
  void Initialise(int goldRequired, ClosedCallback closed);
  void TryPurchase(Row<DGoldPack> pack);
  void OnServerPurchaseConfirmed(Row<DPurchase> purchase, Purchases::Outcome outcome);
  void OnPurchasesClaimed(Row<DServerCall> call, int error);

  // The names call the smaller pack special, since the template highlights it.
  GoldOfferButton specialOffer;
  GoldOfferButton offer2;
  Row<DGoldPack> specialOfferPack;   // the smallest sufficient pack; null if there is none
  Row<DGoldPack> standardOfferPack;  // the next larger pack; null if there is none
  bool didPurchaseGold = false;
};

}  // namespace UI::Popups
