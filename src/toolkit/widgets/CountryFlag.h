#pragma once
#include <string>

// Returns the sprite of a country's flag, by its code in upper or lower case; an empty code has a sprite of its own.
std::string CountryFlag(const std::string& code, const std::string& fallback = "icon/missing");
