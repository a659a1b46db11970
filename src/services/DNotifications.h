#pragma once
#include "data/DData.h"
#include "engine/core/EnumNames.h"
#include "engine/core/NotBuilt.h"

// A reminder for a player who is away.
class DNotifications : public DData {
 public:
  ENUM_IN_CLASS(eCategory, Default, Rewards, Garage, Challenges, Reminders, Missions, Hero)

  int notificationID = 0;                              // the first of its 100000 numbers
  eCategory category = eCategory::Default;
  std::string image, sound;
  int days = 0, hours = 0, mins = 0;                   // how long after
  std::vector<std::string> copyID;                     // one of these texts is taken
  std::string deepLinkType, deepLinkValue;
  bool allowsDuplicates = false;

  // On or off; even if they are already; asking the player
  static void SetNotificationSettingsState(bool, bool, bool) { engine::NotBuilt("DNotifications::SetNotificationSettingsState"); }
  static void CancelAllNotifications() { engine::NotBuilt("DNotifications::CancelAllNotifications"); }
};
