#pragma once
#include <cstdint>
#include <map>
#include <string>

// What a player owns or has achieved, with amounts: {"gold", 30}, {"cards of civic", 5}. For items whose level, health or progress
// can be 0, such as cars, the amount is 1 higher. So it is never 0 while the player has the item.
using Possessions = std::map<std::string, int64_t>;

Possessions ListPossessions();  // of the current player
Possessions Losses(const Possessions& before, const Possessions& after);
std::string Describe(const Possessions& items);  // "30 gold, 5 cards of civic"; "nothing" if there are none
