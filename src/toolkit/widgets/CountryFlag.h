#pragma once
#include <string>

// Returns the sprite of a country's flag. code: its two letters, in upper or lower case; an empty code gives the flag of unknown
// countries. fallback: returned if there is no such flag.
std::string CountryFlag(const std::string& code, const std::string& fallback = "icon/missing");
