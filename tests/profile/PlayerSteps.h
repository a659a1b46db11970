#pragma once
#include <functional>
#include <vector>

// Something that a player does, and that changes the profile.
struct PlayerStep {
  const char* description;
  std::function<void()> run;  // returns once the server has answered
};

// Returns steps that change each part of the profile. They are possible in this order, for a player who has just begun with a
// civic, on a server that trusts its players, while a series and a chain event run.
//   startNextDay   passes a day, and starts the game again
std::vector<PlayerStep> PlayerSteps(const std::function<void()>& startNextDay);
