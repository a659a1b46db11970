#pragma once
#include <cstdint>
#include <string>
#include "server/Call.h"

// Loot cases. A case that the player gets is pending until it is opened, or put into one of four slots. There, it opens after some
// hours.
namespace server {

// Adds a pending case and returns its id.
//   id         row of the case in the sheet SlotCases or InstantCases
//   type       the row's caseType
//   category   "slot": opens in a slot after some time; "free" or "instant": opens at once
//   league     versus league in which the player has won it; "" for other cases
std::string AddPendingCase(
    Call& call, const std::string& id, const std::string& type, const std::string& category, const std::string& league = "");
// Adds a pending case that opens at once, and returns its id. id: its row in the sheet InstantCases
std::string AddInstantCase(Call& call, const std::string& id);
// Adds an instant case with contents that the server has chosen, and lets the game open it. items: such as {"u_civic": 5}
void GiveCaseWith(Call& call, const std::string& id, Value items);

void RespondWithCases(Call& call);  // sends all cases of the player

// Returns the price in gold for opening a case at once. seconds: the waiting time that the player skips
int64_t RushPrice(double seconds);

}  // namespace server
