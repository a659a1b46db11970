#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Analytics events of a race's menus
namespace UI::RaceTracking {

using Texts = std::vector<std::string>;  // parts, which the event joins

Texts RaceLabels(Texts texts = {});  // appends the race's game mode, race mode and id
// value: a number that belongs to the action, such as a price
void Log(const Texts& category, const Texts& action, const Texts& label, int64_t value = 0);

}  // namespace UI::RaceTracking
