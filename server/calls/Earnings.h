#pragma once
#include <cstdint>
#include <string>
#include "server/Call.h"

// What players can have earned. The game draws rewards itself and reports their contents. The server knows the races, cases and
// missions that they are for, and books no more than these can bring by the data sheets. Larger amounts are cut instead of refused:
// if a limit were ever too low, an honest player would lose a little, and not be stuck with a reward that can't be claimed.
namespace server {

struct Gains {
  int64_t cash = 0;
  int64_t gold = 0;
  int64_t stars = 0;
  int64_t cards = 0;  // of all cars together
};

void StartWithoutEarnings(Call& call);  // for new players, who haven't won anything yet

// Returns whether a gain counts although the player can't have earned it, and logs it.
bool IsBelieved(const Call& call, const std::string& gain);

// Cuts the gains among these changes of items to the limit, and takes them from it. Prices stay.
Value CutToLimit(const Call& call, const Value& changes, Gains& limit);

// Cuts gains that have no call of their own: cash for races, and what players get for adverts and during the tutorial. Each can be
// reported once. boughtCash: the part that the player pays for
Value CutToEarnings(Call& call, const Value& changes, int64_t boughtCash);

// Cash that the game reports with the result of a race: for checkpoints and takedowns, and for statistics such as airtime.
int64_t EndlessRaceCash(const Call& call);
int64_t StatisticsCash(const Call& call);
constexpr int64_t advertFactor = 3;  // by which an advert multiplies a race's cash

void GiveMissionReward(Call& call, const std::string& mission);

// Refuses a case that the player has neither won in a race nor paid with stars nor got for returning.
void TakeEarnedCase(Call& call, const std::string& id);
void GiveCaseContents(Call& call, const std::string& id, const std::string& type);
void EarnBonusCard(Call& call);                                          // which players get for an advert, after opening a case
void EarnSlotCase(Call& call);                                           // which players win in a versus race
void EarnWinCash(Call& call, const std::string& race, bool isFirstWin);  // of a ladder

}  // namespace server
