#pragma once
#include "engine/core/NotBuilt.h"
#include "profile/server/DServerCall.h"

// Helps a player who can't pay.
struct CurrencyPopups {
  // After a call that the server refused for want of gold or cash: offers more, and calls again if the player wants so. False:
  // there is nothing to offer, and the caller hears of the error.
  static bool OfferMissingCurrency(Row<DServerCall>) { return engine::NotBuilt("CurrencyPopups::OfferMissingCurrency"); }
};
