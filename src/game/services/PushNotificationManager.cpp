#include "game/services/PushNotificationManager.h"
#include <deque>
#include "core/QuonLog.h"
#include "engine/core/Split.h"
#include "engine/core/Static.h"
#include "game/boot/Main.h"

using namespace engine;

static Static<bool> isInitialized;
static Static<std::deque<std::string>> pendingNotifications;
static Static<PushNotificationManager::Data> lastData;
static Static<Ref<RunningRoutine>> notificationPoller;

static Routine NotificationPoller() {
  for (;;) {
    PushNotificationManager::GetNextNotification();
    co_await Seconds(5);
  }
}

void PushNotificationManager::Initialize() { isInitialized = true; }
void PushNotificationManager::OnApplicationFocus(bool hasFocus) {
  if (notificationPoller) notificationPoller->Stop();
  if (isInitialized && hasFocus && Main::IsInstantiated())
    notificationPoller = Main::Instance()->StartRoutine(NotificationPoller());
}

void PushNotificationManager::SetUnseenNotification(std::string data) {
  std::ranges::replace(data, ':', '=');
  std::erase(data, '"');
  pendingNotifications.push_back(std::move(data));
}

void PushNotificationManager::GetNextNotification() {
  if (pendingNotifications.empty()) return;
  const std::string next = std::move(pendingNotifications.front());
  pendingNotifications.pop_front();
  ParseDataFromNotification(next);
}

void PushNotificationManager::ParseDataFromNotification(const std::string& text) {
  lastData = Data();
  try {
    const size_t start = text.rfind('{') + 1, end = text.rfind('}');  // without a '{': from the start
    if (end == text.npos || end < start) throw std::invalid_argument("the closing bracket is missing");
    for (std::string& entry : Split(text.substr(start, end - start), ',')) {
      if (entry.starts_with(' ')) entry.erase(0, 1);
      const size_t equals = std::min(entry.find('='), entry.size());
      const std::string key = entry.substr(0, equals);
      if (lastData.contains(key)) throw std::invalid_argument("the key " + key + " appears twice");
      lastData[key] = entry.substr(std::min(equals + 1, entry.size()));
    }
  } catch (const std::invalid_argument& e) {
    QuonLog::LogError(std::string("An error occurred whilst parsing a notification. Error: ") + e.what() + ". Data: " + text);
  }
}

const PushNotificationManager::Data& PushNotificationManager::Last() { return lastData; }
