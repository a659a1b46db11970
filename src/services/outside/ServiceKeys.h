#pragma once
#include <string>

// What the game is known by at an outside service: assets/services.json. "" for a name that isn't there.
std::string ServiceKey(const std::string& name);
