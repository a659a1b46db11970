#pragma once
#include "ui/store/StoreScrollItem.h"

// Handles presses on items that have a popup of their own, in the store and in the sale popup: cases, cash and upgrade cards.
namespace StoreItemActions {

// Returns false for a press that follows the last accepted one too soon, so that a double tap doesn't buy twice. Call this function
// once for each press, before the press has any effect.
bool TryAcceptPress();

// Opens the popup that sells the item. For cards that were already bought, a text says so instead. Returns false if the item has no
// popup, or is null.
bool OpenPurchasePopup(engine::Ref<StoreScrollItem> item);

}  // namespace StoreItemActions
