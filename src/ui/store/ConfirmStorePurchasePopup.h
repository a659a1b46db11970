#pragma once
#include <string>
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIPopupBase.h"
#include "ui/store/StoreScrollItem.h"

namespace UI::Popups {

// Asks for a confirmation: shows the cash pack that the player has selected in the store, and sells it for gold.
class ConfirmStorePurchasePopup : public UIPopupBase {
 public:
  static engine::Ref<ConfirmStorePurchasePopup> ShowConfirmStorePurchasePopup(
      engine::Ref<StoreScrollItem> selectedItem, ClosedCallback closed = {});
  bool HasPurchased() const { return hasPurchased; }
  void OnPurchasePressed();
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialise(engine::Ref<StoreScrollItem> selectedItem, ClosedCallback closed);
  void InitPurchase();  // adds a copy of the selected item; the copy's button buys the cash
  void OnOrientationChanged(bool isPortrait);
  void OnPurchasesClaimed(Row<DServerCall> call, int error);
  void Track(const std::string& result) const;

  engine::Ref<engine::SceneObject> container;
  engine::Ref<StoreScrollItem> selectedItem;  // the item that the player has selected in the store
  engine::Ref<StoreScrollItem> currentItem;   // copy of selectedItem in this popup
  engine::Shared<StoreCashItemData> data;
  bool hasPurchased = false;
};

}  // namespace UI::Popups
