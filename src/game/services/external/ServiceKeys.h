#pragma once
#include <string>

// These functions read assets/services.json. It contains the game's keys at external services, and a list of stand-ins that
// simulate a failure.
std::string ServiceKey(const std::string& name);  // "" for unknown names
bool SimulatesFailure(const std::string& name);   // true if the list "failing" has the name
