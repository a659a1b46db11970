#pragma once
#include <string>
#include "engine/core/OrderedMap.h"

// Queues push messages that arrive while the player is away, and reads them one by one when the player is back. Their format is
// {title=Hello, id=7}, or flat JSON.
struct PushNotificationManager {
  using Data = engine::OrderedMap<std::string, std::string>;

  static void Initialize();                       // no message is read before
  static void OnApplicationFocus(bool hasFocus);  // starts reading when the player returns
  static void GetNextNotification();              // parses the oldest message, whose contents Last then returns
  static void ParseDataFromNotification(const std::string& notificationData);
  static const Data& Last();  // the contents of the last message

  // ---- not called by the game yet
  static void SetUnseenNotification(std::string data);  // queues a message
};
