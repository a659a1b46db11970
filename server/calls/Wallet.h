#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include "server/Call.h"

// The player's countable items, even levels and cards, which aren't money. The game sends changes, +5 or -5, and receives totals.
//   c_Cash, c_Gold, c_Star   currencies
//   c_Level                  the last level whose reward was given
//   u_civic                  upgrade cards for this car
//   b_…                      power-ups
namespace server {

bool IsItem(std::string_view id);  // true for the ids above
int64_t ItemCount(const Call& call, std::string_view item);

// Changes the count of an item. If it falls below 0, the whole call is refused.
void ChangeItem(Call& call, const std::string& item, int64_t change);
// Changes the player's items by a price, such as {"c_Gold": -5}. Refuses the call if an amount is positive.
void Pay(Call& call, const Value& price);
// Changes the player's items by a reward, such as {"c_Gold": 5}. Refuses the call if an amount is negative.
void GiveItems(Call& call, const Value& rewards);

// These return true if the changes pay at least this price, which must be above 0. Changes are as the game sends them, with
// negative numbers for what the player pays. A player who lacks cash may pay the rest in gold.
bool PaysCash(const Value& changes, int64_t price);
bool PaysGold(const Value& changes, int64_t price);

}  // namespace server
