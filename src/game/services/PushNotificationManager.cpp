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
void PushNotificationManager::OnApplicationFocus(bool has) {
  if (notificationPoller) notificationPoller->Stop();
  if (isInitialized && has && Main::IsInstantiated()) notificationPoller = Main::Instance()->StartRoutine(NotificationPoller());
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
    const size_t begin = text.rfind('{') + 1, end = text.rfind('}');  // without a '{': from the start
    if (end == text.npos || end < begin) throw std::invalid_argument("it has no end");
    for (std::string& piece : Split(text.substr(begin, end - begin), ',')) {
      if (piece.starts_with(' ')) piece.erase(0, 1);
      const size_t equals = std::min(piece.find('='), piece.size());
      const std::string key = piece.substr(0, equals);
      if (lastData.contains(key)) throw std::invalid_argument("it says " + key + " twice");
      lastData[key] = piece.substr(std::min(equals + 1, piece.size()));
    }
  } catch (const std::invalid_argument& e) {
    QuonLog::LogError(std::string("An error occurred whilst parsing a notification. Error: ") + e.what() + ". Data: " + text);
  }
}

const PushNotificationManager::Data& PushNotificationManager::Last() { return lastData; }
