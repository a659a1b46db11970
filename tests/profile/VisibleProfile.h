#pragma once
#include <set>
#include <string>

// Whether to list values that only this device stores, such as what the player has already looked at.
enum class DeviceValues { List, Omit };

// Returns the profile as the player sees it, one value per line: "gold: 20".
std::set<std::string> ListVisibleProfile(DeviceValues deviceValues = DeviceValues::List);
