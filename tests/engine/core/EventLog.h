#pragma once
#include "tests/World.h"

// A log of events: callbacks append to it, and tests read and clear it.
inline engine::Static<std::string> heard;
inline std::string Heard() { return std::exchange<std::string>(heard, ""); }
struct Guard {
  std::string name;
  ~Guard() { heard += "~" + name + " "; }
};
template <class F> std::string Thrown(F f) {
  try {
    f();
  } catch (const std::exception& e) {
    return e.what();
  }
  return "";
}
