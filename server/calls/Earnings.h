#pragma once
#include <cstdint>
#include <string>
#include "server/Call.h"

// Limits for what players can earn. The game draws rewards itself and reports their contents. The server knows the races, cases and
// missions that they are for, and books no more than these can bring by the data sheets. Larger amounts are cut instead of refused:
// if a limit were ever too low, an honest player would lose a little, and not be stuck with a reward that can't be claimed.
namespace server {

// Called for a gain above its limit. Logs the gain, and returns true if it counts nevertheless, as on servers that trust their
// players.
bool AcceptUnearned(const Call& call, const std::string& gain);

// ---- cash that the call reports with the result of a race, up to what the race can have brought

constexpr int64_t advertFactor = 3;  // factor by which watching an advert multiplies a race's cash

int64_t EndlessRaceCash(const Call& call);  // for checkpoints and takedowns
int64_t StatisticsCash(const Call& call);   // for statistics, such as airtime

// ---- gains that the game may report with later calls. The section "earned" of the player's document contains:
//   cash, gold, cards, cases           how much the game may still report
//   lastReturningUser, lastUpdateApp   when the player last got a case of this type (CaseClaims.cpp), in Unix seconds

Value& ReportableGains(Call& call);     // returns this section
void StartWithoutEarnings(Call& call);  // creates the section for a new player, who hasn't won anything yet

// The next functions raise the amounts that the game may still report, since the player has earned a reward.
void AllowSlotCase(Call& call);   // for a versus race
void AllowBonusCard(Call& call);  // for watching an advert after opening a case
// For winning a race of a ladder.
void AllowLadderCash(Call& call, const std::string& race, bool isFirstWin);

// ---- changes of items that the call reports, such as {"c_Cash": 50, "c_Gold": -5}. CutToLimit and CutToReportable return the
// changes that count: gains above the limit are cut, prices stay.

struct Gains {
  int64_t cash = 0;
  int64_t gold = 0;
  int64_t stars = 0;
  int64_t cards = 0;   // total number of cards, for all cars together
  int64_t others = 0;  // power-ups and levels, which no reward contains
};
// Limits the contents of a single reward. Subtracts the gains from the limit.
Value CutToLimit(const Call& call, const Value& changes, Gains& limit);
// Limits gains that don't belong to a single reward: cash for races, and gains from adverts and the tutorial. Subtracts them from
// ReportableGains.
//   boughtCash   the part of the cash that the player pays for, which has no limit
Value CutToReportable(Call& call, const Value& changes, int64_t boughtCash);
// Gives the items that the call reports as the reward of this mission.
void GiveMissionReward(Call& call, const std::string& mission);

}  // namespace server
