#pragma once
#include <cstdint>
#include <string>
#include <vector>
#include "engine/core/EnumNames.h"
#include "engine/core/Routine.h"
#include "game/data/DData.h"

// How to switch push messages on or off.
struct PushSettingOptions {
  bool forceReload = false;  // contacts the push service even if they are on already
  bool showPopup = false;    // informs the player if they can't be switched on
};

// A notification for a player who is away. When the game loses the focus, it schedules notifications for everything that is worth
// coming back for; when it regains the focus, it cancels them. Push messages from the developers have their own switch.
//   DNotifications.cpp          schedules and cancels a notification
//   DNotificationsSchedule.cpp  finds what is worth coming back for
//   DNotificationsPush.cpp      the switch for push messages
class DNotifications : public DData {
 public:
  ENUM_IN_CLASS(eCategory, Default, Rewards, Garage, Challenges, Reminders, Missions, Hero)
  using Texts = std::vector<std::string>;

  eCategory category = eCategory::Default;
  int days = 0;  // default delay, together with hours and mins
  int hours = 0;
  int mins = 0;
  Texts copyID;                   // one of these texts is chosen at random
  bool allowsDuplicates = false;  // there can be one notification for each key of Schedule; otherwise, a new one replaces the last

  // Columns that only other platforms use.
  std::string image;
  std::string sound;
  std::string deepLinkType;
  std::string deepLinkValue;

  // key: the subject, such as a case slot
  void Schedule(const std::string& key, int64_t delay, const Texts& values = {}) const;  // delay in ticks
  void ScheduleAfterOwnDelay(const std::string& key) const;
  std::string GetCopy(const Texts& values) const;  // title and message, on one line each

  static void OnApplicationFocus(bool hasFocus);
  static void ScheduleNow();  // schedules all notifications; called when the player leaves the game
  static void CancelAllNotifications();

  // ---- push messages

  // Switches push messages on or off, and reports the result to the profile's settings.
  static void SetNotificationSettingsState(bool on, PushSettingOptions options = {});
  // Sends this device's push token to the back end (PlayFab) if it doesn't know it yet and the player has consented. Called
  // regularly.
  static void RegisterPushDeviceWithPlayFab();

  // ---- not called by the game yet
  static constexpr int ID_STEP = 100000;
  int notificationID = 0;  // the first of the row's ID_STEP numbers
  int GenerateID() const;  // random, from the row's numbers
  bool IsIDInRange(int value) const { return value >= notificationID && value < notificationID + ID_STEP; }

 private:
  static void ScheduleReengagement();
  static void ProcessReengagementDay(int day);
  static void ScheduleRepairs();
  static void ScheduleCases();
  static void ScheduleChallengeEnd();
  static void ScheduleMissions();
  static void ScheduleHeroEvents();
  static void ReapplyPushSetting();
  static engine::Routine ApplyPushSetting(bool on, PushSettingOptions options);
};
