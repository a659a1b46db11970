#pragma once
#include <cstdint>
#include <string>
#include "server/Call.h"
#include "server/Tables.h"

// A player with a good rank in a daily challenge may buy cards for the car that achieved it, until the day ends.
namespace server {

// Adds an offer to the player's result of that day if the rank is good enough, and better than for the previous offer. round: see
// ChallengeRounds.h; car: model that achieved the rank; result: the player's result, to which the offer is added
void StartChallengeOffer(
    const Table::Row& challenge, int64_t round, int64_t rank, const std::string& car, int64_t now, Value& result);
bool IsChallengeOfferAvailable(const Value& offer, int64_t round, int64_t now);  // false if it was bought or has ended
// Returns the offer in the format that the game reads.
Value DescribeChallengeOffer(const Table::Row& challenge, int64_t round, const Value& offer);

}  // namespace server
