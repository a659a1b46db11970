#pragma once
#include "server/Call.h"

// What a player owns in numbers: "c_Cash", "c_Gold", "c_Star", "c_Level" (the last one awarded), "u_civic" (upgrade cards of a
// car), "b_…" (power-ups).
namespace server {

int64_t Owned(const Call& call, std::string_view item);

// The game sends changes, +5 or -5, and hears totals. A total below 0 refuses the whole call. Missing changes are none.
void ChangeItems(Call& call, const Value& changes);
void ChangeItem(Call& call, const std::string& item, int64_t change);
void GiveItems(Call& call, const Value& rewards);  // refuses to take any

// What the changes pay is worth that much cash or gold. A player who lacks cash may pay the rest in gold.
bool PaysCash(const Value& changes, int64_t price);
bool PaysGold(const Value& changes, int64_t price);

}  // namespace server
