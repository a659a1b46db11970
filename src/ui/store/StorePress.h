#pragma once
#include "ui/store/StoreScrollItem.h"

// What a press on an entry does that costs the game's own money, in the store and in the sale popup.
namespace StorePress {

bool IsTooSoon();                              // a press was accepted less than 1.74 s ago; if not, this one is
bool Open(engine::Ref<StoreScrollItem> item);  // the popup that sells it. False: it costs money, or nothing is there

}  // namespace StorePress
