#pragma once
#include <cmath>
#include <map>
#include <string>
#include "game/services/external/NotificationCentre.h"

// Records notifications instead of showing them.
struct RecordingCentre : NotificationCentre {
  struct Entry {
    Notification notification;
    double delay;  // s
  };
  std::map<int, Entry> scheduled;  // notifications that will be shown, by number
  bool isAllowed = true;
  int lastNumber = 0;
  bool IsAllowed() const override { return isAllowed; }
  int Schedule(const Notification& notice, double delay) override {
    ++lastNumber;
    scheduled[lastNumber] = {notice, delay};
    return lastNumber;
  }
  void Cancel(int number) override { scheduled.erase(number); }
  void CancelAll() override { scheduled.clear(); }
  std::string Summary() const {  // titles, and delays in hours
    std::string summary;
    for (auto& [number, entry] : scheduled)
      summary += entry.notification.title + " " + std::to_string(std::lround(entry.delay / 3600)) + "; ";
    return summary;
  }
};
