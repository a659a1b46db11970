#pragma once
#include <cstdlib>
#include <string>

// Variables of the environment that choose what the long tests do, see tests/README.md. The name comes without its prefix: "SEED"
// stands for VEXA_ROAD_SEED.
inline std::string TextVariable(const std::string& name, const std::string& otherwise = "") {
  const char* const value = std::getenv(("VEXA_ROAD_" + name).c_str());
  return value ? value : otherwise;
}
inline int NumberVariable(const std::string& name, int otherwise) {
  const std::string value = TextVariable(name);
  return value.empty() ? otherwise : std::atoi(value.c_str());
}
