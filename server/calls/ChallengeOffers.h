#pragma once
#include <cstdint>
#include <string>
#include "server/Call.h"
#include "server/Tables.h"

// A player with a good rank in a daily challenge may buy cards for the car that achieved it, until the day ends. The offer is
// stored with the player's result of that day, as "offer".
namespace server {

struct ChallengeRank {
  Table::Row challenge;
  int64_t round;    // see ChallengeRounds.h
  int64_t rank;     // from 1 on; 0 without a score
  std::string car;  // model; "" for a car that doesn't belong to the player
};
// Adds an offer to the result if the rank is good enough, and better than for the previous offer.
void StartChallengeOffer(const ChallengeRank& achieved, int64_t now, Value& result);
bool IsChallengeOfferAvailable(const Value& offer, int64_t round, int64_t now);  // false if it was bought or has ended
// Returns the offer in the format that the game reads.
Value DescribeChallengeOffer(const Table::Row& challenge, int64_t round, const Value& offer);

}  // namespace server
