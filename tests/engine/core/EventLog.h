#pragma once
#include <exception>
#include <string>
#include <utility>
#include "tests/World.h"

// A log of events: callbacks append to it, and tests read and clear it.
inline engine::Static<std::string> eventLog;
inline std::string TakeEventLog() { return std::exchange<std::string>(eventLog, ""); }

// Logs "~name " when it is destroyed.
struct LogsDestruction {
  std::string name;
  ~LogsDestruction() { eventLog += "~" + name + " "; }
};

// Returns the message of the exception that the function throws; "" if it throws none.
template <class F> std::string ThrownMessage(F function) {
  try {
    function();
  } catch (const std::exception& e) {
    return e.what();
  }
  return "";
}
