#pragma once
#include <exception>
#include <string>
#include <utility>
#include "tests/World.h"

// A log of events: callbacks append to it, and tests read and clear it.
inline engine::Static<std::string> eventLog;
inline std::string TakeEventLog() { return std::exchange<std::string>(eventLog, ""); }
struct Guard {
  std::string name;
  ~Guard() { eventLog += "~" + name + " "; }
};
template <class F> std::string Thrown(F f) {
  try {
    f();
  } catch (const std::exception& e) {
    return e.what();
  }
  return "";
}
