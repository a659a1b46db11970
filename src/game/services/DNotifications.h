#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Routine.h"
#include "game/data/DData.h"

// A notice for a player who is away. When the game loses the focus, whatever will be worth coming back for is handed to the device
// with its time; when the player is back, all of it is taken back. Messages of the game's makers, which come through a push service,
// have a switch of their own.
//   DNotifications.cpp          one notice, and taking them back
//   DNotificationsSchedule.cpp  what is worth coming back for
//   DNotificationsPush.cpp      the switch
class DNotifications : public DData {
 public:
  ENUM_IN_CLASS(eCategory, Default, Rewards, Garage, Challenges, Reminders, Missions, Hero)
  using Texts = std::vector<std::string>;

  static constexpr int ID_STEP = 100000;
  int notificationID = 0;  // the first of its ID_STEP numbers
  eCategory category = eCategory::Default;
  std::string image, sound;
  int days = 0, hours = 0, mins = 0;  // how long after
  Texts copyID;                       // one of these texts is taken
  std::string deepLinkType, deepLinkValue;
  bool allowsDuplicates = false;

  // key: what it is about. Of a kind that allows duplicates there is one notice for each key, else one in all.
  void Schedule(const std::string& key, int64_t delay, const Texts& values = {}) const;  // ticks
  void ScheduleAfterOwnDelay(const std::string& key) const;
  std::string GetCopy(const Texts& values) const;  // title and message, a line each
  bool IsIDInRange(int value) const { return value >= notificationID && value < notificationID + ID_STEP; }
  int GenerateID() const;  // any of its numbers

  static void OnApplicationFocus(bool has);
  static void ScheduleNow();
  static void CancelAllNotifications();

  // ---- push messages. The profile's settings hear how it ended; showPopup: the player, too, if it can't be switched on.
  static void SetNotificationSettingsState(bool on, bool forceReload, bool showPopup);
  static void RegisterPushDeviceWithPlayFab();  // with the back end, once there is a new token and the player has agreed

 private:
  static void ScheduleReengagement();
  static void ProcessReengagementDay(int day);
  static void ScheduleRepairs();
  static void ScheduleCases();
  static void ScheduleChallengeEnd();
  static void ScheduleMissions();
  static void ScheduleHeroEvents();
  static engine::Routine ApplyPushSetting(bool on, bool forceReload, bool showPopup);
};
