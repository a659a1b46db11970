#pragma once
#include "game/profile/server/DServerCall.h"

// Helps a player who can't pay: offers gold for money, or cash for gold. The interrupted call is sent again once the player has
// paid. It ends with INVENTORY_DECLINED_GOLD_EXCHANGE if the player declines. If the player goes to the store, which closes all
// popups, the call isn't answered any more.
struct CurrencyPopups {
  // For a call that the server refused for lack of gold or cash: offers the missing amount, and sends the call again, with a price
  // in gold in place of the missing cash. Returns false if there is nothing to offer; the caller then gets the error.
  static bool OfferMissingCurrency(Row<DServerCall> call);
  static int GoldFor(int missingCash);         // the price of this much cash
  static constexpr int assumedGoldCost = 100;  // gold offered if the refused call doesn't contain its price

  // ---- not called by the game yet
  // Sells the player as much cash as is missing to pay cashCost.
  static void ExchangeGoldForCashAndShowPopup(const delegateLoaded& callback, int cashCost);
};
