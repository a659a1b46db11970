#pragma once
#include <optional>
#include "server/Call.h"

// What the store sells: Store.cpp has the things and their sales, Offers.cpp the special offers, Purchases.cpp what is bought for
// money. The game never names a price: what it pays is checked against these.
namespace server {

// When something runs that comes again and again: from "first" on for "duration" hours, every so many days. None: not now.
struct Window {
  int64_t start = 0, end = 0;  // Unix seconds
};
std::optional<Window> RunningWindow(const Value& schedule, int64_t now);

int64_t GoldPriceOf(const std::string& reference, int64_t now);  // the least for a row of the store's sheets, "CashPack_001"
bool SellsCash(int64_t cash, int64_t gold, int64_t now);         // so much of it for that
void PayStoreCase(Call& call, const std::string& caseID);        // refuses a price that is too low; other cases aren't sold
void AnswerStore(Call& call);

void AnswerOffers(Call& call);
void StartLeagueOffer(Call& call, int64_t league);  // for reaching the second league of a versus mode, or a higher one
const Value& OfferRewards(const std::string& offer);
void EndOffer(Call& call, const std::string& offer);  // it was bought

}  // namespace server
