#pragma once
#include <cstdlib>
#include <string>

// Environment variables that control the tests; tests/README.md lists them. Their names are given without the prefix VEXA_ROAD_:
// NumberVariable("SEED", 1) reads VEXA_ROAD_SEED.

inline std::string TextVariable(const std::string& name, const std::string& defaultValue = "") {
  const char* const value = std::getenv(("VEXA_ROAD_" + name).c_str());
  return value ? value : defaultValue;
}

inline int NumberVariable(const std::string& name, int defaultValue) {
  const std::string value = TextVariable(name);
  return value.empty() ? defaultValue : std::atoi(value.c_str());
}
