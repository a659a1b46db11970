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
  std::map<int, Entry> scheduled;  // by id
  int lastId = 0;
  bool isAllowed = true;

  bool IsAllowed() const override { return isAllowed; }
  int Schedule(const Notification& notification, double delay) override {
    ++lastId;
    scheduled[lastId] = {notification, delay};
    return lastId;
  }
  void Cancel(int id) override { scheduled.erase(id); }
  void CancelAll() override { scheduled.clear(); }

  // Lists the scheduled notifications with their delays in hours: "Free case available! 72; Where did you go? 168; ".
  std::string Summary() const {
    constexpr double hour = 3600;  // s
    std::string summary;
    for (auto& [id, entry] : scheduled)
      summary += entry.notification.title + " " + std::to_string(std::lround(entry.delay / hour)) + "; ";
    return summary;
  }
};
