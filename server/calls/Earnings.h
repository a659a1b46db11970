#pragma once
#include <cstdint>
#include <string>
#include "server/Call.h"
#include "server/Tables.h"

// What players can have earned. The game draws rewards itself and reports their contents. The server knows the races, cases and
// missions that they are for, and books no more than these can bring by the data sheets. Larger amounts are cut instead of refused:
// if a limit were ever too low, an honest player would lose a little, and not be stuck with a reward that can't be claimed.
//   Allow…  the player has earned something, and the game may report it with a later call
//   Give…   books a reward that this call reports, up to its limit
namespace server {

struct Gains {
  int64_t cash = 0;
  int64_t gold = 0;
  int64_t stars = 0;
  int64_t cards = 0;  // total number of cards, for all cars together
};

// Returns what the game may still report: "cash", "gold", "cards" and "cases". The same map contains the times at which the player
// got cases for returning (see CaseRewards.cpp).
Value& ReportableGains(Call& call);
// Prepares this map for a new player, who hasn't won anything yet.
void StartWithoutEarnings(Call& call);

// Called for a gain above its limit. Logs the gain, and returns true if it is accepted, as on servers that trust their players.
bool AcceptUnearned(const Call& call, const std::string& gain);

// ---- changes of items that the game reports, such as {"c_Cash": 50, "c_Gold": -5}. These return the changes that count: gains
// above the limit are cut, prices stay.

// Limits the contents of a case or a mission's reward, and subtracts the gains from `limit`.
Value CutToLimit(const Call& call, const Value& changes, Gains& limit);
// Limits gains that aren't tied to one reward: cash for races, and gains from adverts and the tutorial. Their limit is
// ReportableGains, from which they are subtracted. boughtCash: the part of the cash that the player pays for, which has no limit
Value CutToReportable(Call& call, const Value& changes, int64_t boughtCash);

// ---- races

constexpr int64_t advertFactor = 3;  // factor by which watching an advert multiplies a race's cash

// Returns the cash that the game reports with a race's result for checkpoints and takedowns.
int64_t EndlessRaceCash(const Call& call);
// Returns the cash that the game reports with a race's result for statistics, such as airtime.
int64_t StatisticsCash(const Call& call);

// Allows the cash for winning a ladder's race.
void AllowLadderCash(Call& call, const std::string& race, bool isFirstWin);
// Allows the case that a versus race can bring.
void AllowSlotCase(Call& call);

// ---- other rewards

// Allows the card that players get for watching an advert after they opened a case.
void AllowBonusCard(Call& call);
void GiveMissionReward(Call& call, const std::string& mission);  // gives the items that the call reports for this mission

}  // namespace server
