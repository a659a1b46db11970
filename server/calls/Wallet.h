#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include "server/Call.h"

// The player's countable items: "c_Cash", "c_Gold", "c_Star", "c_Level" (the last level whose reward was given), "u_civic" (a car's
// upgrade cards), "b_…" (power-ups).
namespace server {

bool IsItem(std::string_view id);
int64_t ItemCount(const Call& call, std::string_view item);

// Changes the count of an item. The game sends changes, +5 or -5, and receives totals. If a total falls below 0, the whole call is
// refused. Missing changes count as 0.
void ChangeItem(Call& call, const std::string& item, int64_t change);
// Changes the player's items by a price, whose amounts are negative; refuses positive ones
void Pay(Call& call, const Value& price);
void GiveItems(Call& call, const Value& rewards);  // refuses negative amounts

// Returns true if the changes pay at least this price in cash or gold. A player who lacks cash may pay the rest in gold.
bool PaysCash(const Value& changes, int64_t price);
bool PaysGold(const Value& changes, int64_t price);

}  // namespace server
