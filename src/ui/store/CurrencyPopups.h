#pragma once
#include "game/profile/server/DServerCall.h"

// Helps a player who can't pay. What was interrupted is done when the player has paid, and hears
// INVENTORY_DECLINED_GOLD_EXCHANGE when not; only who goes to the store for gold begins anew afterwards.
struct CurrencyPopups {
  // After a call that the server refused for want of gold or cash: offers more, and sends it again with what it costs then. False:
  // there is nothing to offer, and the caller hears of the error.
  static bool OfferMissingCurrency(Row<DServerCall> call);
  // Buys the cash that is missing to that amount.
  static void ExchangeGoldForCashAndShowPopup(const delegateLoaded& callback, int cashCost);
  static int GoldFor(int missingCash);
};
