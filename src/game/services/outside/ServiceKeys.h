#pragma once
#include <string>

// assets/services.json: what the game is known by at the services around it, and which of their stand-ins fail.
std::string ServiceKey(const std::string& name);  // "" for a name that isn't there
bool ServiceFails(const std::string& name);       // to see what the game does then: its name stands in the list "failing"
