#pragma once
#include <string>

// The sprite of a country's flag, by its code in capitals or not; an unknown country has a sign of its own.
std::string CountryFlag(const std::string& code, const std::string& otherwise = "icon/missing");
