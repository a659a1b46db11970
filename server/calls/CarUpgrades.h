#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include "server/Call.h"

// Upgrades of cars. Each one costs cash and upgrade cards, and raises the car's level by 1.
namespace server {

int UpgradeLevelOf(const Value& car);  // from 0 to HighestUpgradeLevel()
int HighestUpgradeLevel();
int64_t SpentOnUpgrades(const Value& car);                   // cash
bool NeedsUpgradeCards(const Call& call, const Value& car);  // true if the next upgrade needs more cards than the player has

// Returns a value that depends on a car's upgrade level. The sheet has a row for each tier or rarity of cars. In this column, a row
// lists the values for all levels from 0 on; the last value also applies to higher levels.
double ValueAtLevel(int level, std::string_view sheet, const std::string& row, std::string_view column);

}  // namespace server
