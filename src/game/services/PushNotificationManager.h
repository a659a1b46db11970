#pragma once
#include <string>
#include "engine/core/OrderedMap.h"

// Keeps the developers' push messages until the player is back in the game, and then parses them one by one. No messages arrive on
// this platform yet. Their format is {title=Hello, id=7}, or flat JSON.
struct PushNotificationManager {
  using Data = engine::OrderedMap<std::string, std::string>;

  static void OnApplicationFocus(bool hasFocus);  // starts reading when the player returns, but only after Initialize

  // ---- not called by the game yet
  static void Initialize();
  static void SetUnseenNotification(std::string data);                         // queues a message
  static void GetNextNotification();                                           // removes the oldest message, and parses it
  static void ParseDataFromNotification(const std::string& notificationData);  // sets the contents that Last returns
  static const Data& Last();                                                   // the contents of the last message
};
