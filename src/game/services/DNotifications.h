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

// A kind of notification for players who are away, from the sheet common/Notifications. The game schedules notifications when it
// loses the focus, and cancels them when it regains it. Push messages from the developers have their own switch.
//   DNotifications.cpp          schedules and cancels a notification
//   DNotificationsSchedule.cpp  decides which notifications are scheduled
//   DNotificationsPush.cpp      the switch for push messages
class DNotifications : public DData {
 public:
  ENUM_IN_CLASS(eCategory, Default, Rewards, Garage, Challenges, Reminders, Missions, Hero)
  using Texts = std::vector<std::string>;

  eCategory category = eCategory::Default;
  // The delay of ScheduleAfterOwnDelay.
  int days = 0;
  int hours = 0;
  int mins = 0;

  Texts copyID;                   // one of these texts is chosen at random
  bool allowsDuplicates = false;  // true: one notification for each key of Schedule; false: only one, which a new one replaces

  // Columns that only other platforms use.
  std::string image;
  std::string sound;
  std::string deepLinkType;
  std::string deepLinkValue;

  // ---- notifications

  // key: the subject, such as a case slot; delay: in ticks of engine::Clock; values: fill the gaps in the text
  void Schedule(const std::string& key, int64_t delay, const Texts& values = {}) const;
  void ScheduleAfterOwnDelay(const std::string& key) const;
  std::string GetCopy(const Texts& values) const;  // title and message, on one line each

  static void OnApplicationFocus(bool hasFocus);
  static void ScheduleNow();  // schedules all notifications; called when the player leaves the game
  static void CancelAllNotifications();

  // ---- push messages

  // Switches push messages on or off, and reports the result to the profile's settings.
  static void SetNotificationSettingsState(bool on, PushSettingOptions options = {});
  // Sends this device's push token to the back end (PlayFab), unless the back end has it already or the player hasn't consented.
  // Called regularly.
  static void RegisterPushDeviceWithPlayFab();

  // ---- not called by the game yet
  static constexpr int ID_STEP = 100000;
  int notificationID = 0;  // the first of the row's ID_STEP numbers
  int GenerateID() const;  // random, from the row's numbers
  bool IsIDInRange(int value) const { return value >= notificationID && value < notificationID + ID_STEP; }

 private:
  // The parts of ScheduleNow.
  static void ScheduleReengagement();
  static void ProcessReengagementDay(int day);
  static void ScheduleRepairs();
  static void ScheduleCases();
  static void ScheduleChallengeEnd();
  static void ScheduleMissions();
  static void ScheduleHeroEvents();

  // Push messages.
  static void ReapplyPushSetting();
  static engine::Routine ApplyPushSetting(bool on, PushSettingOptions options);
};
