#pragma once
#include <string>
#include "engine/core/OrderedMap.h"

// Messages that came while nobody was looking: each waits its turn, and is read once the player is back. They are written as
// {title=Hello, id=7}, or as JSON that looks like it.
struct PushNotificationManager {
  using Data = engine::OrderedMap<std::string, std::string>;

  static void Initialize();  // before it nothing is read
  static void OnApplicationFocus(bool has);
  static void SetUnseenNotification(std::string data);
  static void GetNextNotification();  // reads the oldest one
  static void ParseDataFromNotification(const std::string& notificationData);
  static const Data& Last();  // what the last one said
};
