#pragma once
#include "game/profile/server/DServerCall.h"

// Helps a player who can't pay. The interrupted call continues once the player has paid, otherwise it ends with
// INVENTORY_DECLINED_GOLD_EXCHANGE. Only a player who goes to the store for gold has to start again afterwards.
struct CurrencyPopups {
  // Sells the player the cash that is missing for this amount.
  static void ExchangeGoldForCashAndShowPopup(const delegateLoaded& callback, int cashCost);
  static int GoldFor(int missingCash);  // the price of this much cash

  // ---- not called by the game yet
  // For a call that the server refused for lack of gold or cash: offers the missing amount, and sends the call again with its new
  // costs. Returns false if there is nothing to offer; the caller then gets the error.
  static bool OfferMissingCurrency(Row<DServerCall> call);
};
