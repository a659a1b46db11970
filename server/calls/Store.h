#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include "server/Call.h"

// The store: Store.cpp has the permanent goods and their sales, Offers.cpp the special offers, Purchases.cpp the purchases for
// money. The functions below check the prices that the game sends.
namespace server {

struct Window {
  int64_t start = 0;  // Unix seconds
  int64_t end = 0;    // Unix seconds
};
// Returns the current period of a sale or an offer that recurs; empty if it isn't running now. schedule: the first period begins at
// "first" (Unix seconds), further ones every "every" days, and each lasts "duration" hours.
std::optional<Window> RunningWindow(const Value& schedule, int64_t now);

// Returns the lowest valid price for a row of the store's sheets, such as "CashPack_001". Shortly after a sale, its price is still
// valid, too.
int64_t GoldPriceOf(const std::string& reference, int64_t now);
bool SellsCash(int64_t cash, int64_t gold, int64_t now);  // true if the store sells that much cash for that much gold
bool IsSoldInStore(const std::string& caseID);
void CheckCasePrice(const Call& call, const std::string& caseID);  // refuses if the call pays less than the case costs
void RespondWithStore(Call& call);                                 // sends all goods and sales

void RespondWithOffers(Call& call);  // sends the special offers that this player can buy
// Starts the offer of a versus league when the player reaches it, and sends the offers. league: from 1 on; the first has none
void StartLeagueOffer(Call& call, int64_t league);
// Returns the "rewards" of an offer in offers.json; none if there is no such offer.
const Value& OfferRewards(const std::string& offer);
// Records that the player has bought the offer.
void MarkOfferBought(Call& call, const std::string& offer);

}  // namespace server
