#include "game/services/DNotifications.h"
#include "core/RandomNorv.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Split.h"
#include "engine/core/Static.h"
#include "engine/core/Text.h"
#include "game/data/sheets/ui/NotificationsCopy.h"
#include "game/profile/UserSettingsData.h"
#include "game/services/external/NotificationCentre.h"

using engine::Clock;

// A notification that the device is going to show.
struct ScheduledNotification {
  const DNotifications* row;
  std::string key;
  int deviceID;
};
static engine::Static<std::vector<ScheduledNotification>> scheduled;

std::string DNotifications::GetCopy(const Texts& values) const {
  if (copyID.empty()) return "";
  const Row<DCopy> text = Data_UI::NotificationsCopy().Item(copyID[size_t(RandomNorv::RangeWithNewSeed(0, int(copyID.size())))]);
  return text ? text->ListVars(values) : "";
}

// Cancels the notification that a new one with this key replaces: the one with the same key or, if the row allows only one
// notification, any notification of the row.
static void CancelReplacedNotification(const DNotifications& row, const std::string& key) {
  const auto isReplaced = [&](const ScheduledNotification& other) {
    return row.allowsDuplicates ? other.key == key : other.row == &row;
  };
  for (const ScheduledNotification& other : scheduled)
    if (isReplaced(other)) NotificationCentre::Instance().Cancel(other.deviceID);
  std::erase_if(scheduled, isReplaced);
}

void DNotifications::Schedule(const std::string& key, int64_t delay, const Texts& values) const {
  constexpr double overdueDelay = 1.74;  // s after the player has left the game, for events that are due already
  CancelReplacedNotification(*this, key);

  const auto lines = engine::Split(GetCopy(values), '\n');
  if (lines.size() < 2) return engine::LogWarning("The notification " + id + " has no message");
  const NotificationCentre::Notification notification{
      .title = lines[0],
      .message = lines[1],
      .channel = engine::ToLower(engine::EnumNames<eCategory>::Of(category)),
  };
  const int64_t wholeSeconds = delay / Clock::TicksPerSecond;
  const double deviceDelay = wholeSeconds > 0 ? double(wholeSeconds) : overdueDelay;
  const int deviceID = NotificationCentre::Instance().Schedule(notification, deviceDelay);
  scheduled.push_back({this, key, deviceID});
}

void DNotifications::ScheduleAfterOwnDelay(const std::string& key) const {
  const int minutes = (days * 24 + hours) * 60 + mins;
  Schedule(key, minutes * 60 * Clock::TicksPerSecond);
}

void DNotifications::CancelAllNotifications() {
  NotificationCentre::Instance().CancelAll();
  scheduled.clear();
}

void DNotifications::OnApplicationFocus(bool hasFocus) {
  const bool isManual = UserSettingsData::ForceManualScheduling();  // developers schedule notifications themselves to test them
  if (!isManual && hasFocus) {
    CancelAllNotifications();
  } else if (!isManual && UserSettingsData::Notifications()) {
    CancelAllNotifications();  // replaces notifications that are scheduled already
    ScheduleNow();
  }
  if (hasFocus) ReapplyPushSetting();  // the player may have changed the device's permission
}

// ---- not called by the game yet

int DNotifications::GenerateID() const { return RandomNorv::RangeWithNewSeed(notificationID, notificationID + ID_STEP); }
