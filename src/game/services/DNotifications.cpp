#include "game/services/DNotifications.h"
#include "core/RandomNorv.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"
#include "engine/core/Text.h"
#include "game/data/sheets/ui/NotificationsCopy.h"
#include "game/profile/UserSettingsData.h"
#include "game/services/outside/NoticeCentre.h"

using engine::Clock;

// A notification that the device is going to show.
struct Scheduled {
  const DNotifications* row;
  std::string key;
  int number;
};
static engine::Static<std::vector<Scheduled>> scheduled;

std::string DNotifications::GetCopy(const Texts& values) const {
  if (copyID.empty()) return "";
  const Row<DCopy> text = Data_UI::NotificationsCopy().Item(copyID[size_t(RandomNorv::Range(0, int(copyID.size()), true))]);
  return text ? text->ListVars(values) : "";
}

int DNotifications::GenerateID() const { return RandomNorv::Range(notificationID, notificationID + ID_STEP, true); }

void DNotifications::Schedule(const std::string& key, int64_t delay, const Texts& values) const {
  std::erase_if(scheduled, [&](const Scheduled& old) {
    const bool isReplaced = allowsDuplicates ? old.key == key : old.row == this;
    if (isReplaced) NoticeCentre::Instance().Cancel(old.number);
    return isReplaced;
  });
  const std::string text = GetCopy(values);
  const size_t end = text.find('\n');
  if (end == text.npos) return engine::LogWarning("The notice " + id + " has no message");
  const std::string message = text.substr(end + 1, text.find('\n', end + 1) - end - 1);
  constexpr double minDelay = 1.74;  // s, for notifications that are already due
  const double wait = double(delay / Clock::TicksPerSecond);
  const std::string channel = engine::ToLower(engine::EnumNames<eCategory>::Of(category));
  scheduled.push_back(
      {this, key, NoticeCentre::Instance().Schedule({text.substr(0, end), message, channel}, wait > 0 ? wait : minDelay)});
}

void DNotifications::ScheduleAfterOwnDelay(const std::string& key) const {
  Schedule(key, ((days * 24 + hours) * 60 + mins) * 60 * Clock::TicksPerSecond);
}

void DNotifications::CancelAllNotifications() {
  NoticeCentre::Instance().CancelAll();
  scheduled.clear();
}

void DNotifications::OnApplicationFocus(bool has) {
  const bool isManual = UserSettingsData::ForceManualScheduling(), isOn = UserSettingsData::Notifications();
  if (!isManual && (isOn || has)) CancelAllNotifications();
  if (!has && !isManual && isOn) ScheduleNow();
  if (has) SetNotificationSettingsState(UserSettingsData::PushNotifications(), true, false);
}
