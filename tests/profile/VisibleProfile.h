#pragma once
#include <set>
#include <string>

// Whether to list values that only this device stores, such as what the player has already looked at.
enum class DeviceValues { List, Omit };

// Returns the profile as the player sees it: lines of a name and its values, such as "money 500 20 12" for cash, gold and stars.
std::set<std::string> ListVisibleProfile(DeviceValues deviceValues = DeviceValues::List);
