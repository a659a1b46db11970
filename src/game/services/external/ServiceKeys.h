#pragma once
#include <string>

// Read assets/services.json: the game's keys at external services, and which of the stand-ins simulate a failure.
std::string ServiceKey(const std::string& name);  // "" for unknown names
bool SimulatesFailure(const std::string& name);   // true if the list "failing" has the name
