#pragma once
#include <ctime>
#include <map>
#include <mutex>
#include <string>
#include <utility>
#include "server/Call.h"

namespace server {

// Limits how many calls that add permanent data a caller on another machine may make per day, so that no caller can fill the disk.
// Call Check before the data are added, and Add afterwards.
class DailyLimit {
 public:
  // description: what is limited, for the log; errorCode: for the game
  DailyLimit(int maxCount, std::string description, int errorCode)
      : maxCount(maxCount), description(std::move(description)), errorCode(errorCode) {}

  void Check(const std::string& caller) {  // refuses the call if the caller has reached the limit
    const std::lock_guard lock(mutex);
    ForgetPastDays();
    const auto count = countByCaller.find(caller);
    if (count != countByCaller.end() && count->second >= maxCount)
      throw Refusal(errorCode, "too many " + description + " from " + caller);
  }
  // Counts a call that has succeeded. caller: its address; "" for this machine, which has no limit
  void Add(const std::string& caller) {
    const std::lock_guard lock(mutex);
    ForgetPastDays();
    if (!caller.empty()) ++countByCaller[caller];
  }

 private:
  void ForgetPastDays() {
    const int64_t currentDay = std::time(nullptr) / day;
    if (currentDay != today) countByCaller.clear();
    today = currentDay;
  }

  const int maxCount;
  const std::string description;
  const int errorCode;
  std::mutex mutex;
  std::map<std::string, int> countByCaller;  // number of additions today, by the caller's address
  int64_t today = 0;                         // current day, counted from 1970
};

}  // namespace server
