#pragma once
#include <cstdlib>
#include <string>

// Returns an environment variable that controls the long tests, see tests/README.md. name: without the prefix; "SEED" stands for
// VEXA_ROAD_SEED
inline std::string TextVariable(const std::string& name, const std::string& defaultValue = "") {
  const char* const value = std::getenv(("VEXA_ROAD_" + name).c_str());
  return value ? value : defaultValue;
}
inline int NumberVariable(const std::string& name, int defaultValue) {
  const std::string value = TextVariable(name);
  return value.empty() ? defaultValue : std::atoi(value.c_str());
}
