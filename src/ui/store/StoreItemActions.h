#pragma once
#include "ui/store/StoreScrollItem.h"

// Handles presses on items that cost the game's own currencies, in the store and in the sale popup.
namespace StoreItemActions {

// Returns true if a press was accepted less than 1.74 s ago; otherwise accepts this one.
bool IsPressThrottled();
// Opens the popup that sells the item. Returns false if the item costs money, or is null.
bool OpenPurchasePopup(engine::Ref<StoreScrollItem> item);

}  // namespace StoreItemActions
