#pragma once
#include <string_view>

// Actions that skip parts of a race, for the option --tap: "win", "second", "lose", "wreck", "leave" and "line".
bool IsRaceAction(std::string_view name);
bool IsRacing();                                // true while the cars drive; only then can actions be performed
void PerformRaceAction(std::string_view name);  // logs an error unless the cars drive
