#pragma once
#include "ui/store/StoreScrollItem.h"

// Handles presses on items that cost the game's own currencies, in the store and in the sale popup.
namespace StorePress {

bool IsTooSoon();                              // true if a press was accepted less than 1.74 s ago; otherwise accepts this one
bool Open(engine::Ref<StoreScrollItem> item);  // opens the popup that sells the item; false if it costs money, or is null

}  // namespace StorePress
