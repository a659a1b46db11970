#include "game/services/PushNotificationManager.h"
#include <deque>
#include <stdexcept>
#include "core/QuonLog.h"
#include "engine/core/Split.h"
#include "engine/core/Static.h"
#include "game/boot/Main.h"

using namespace engine;

// A message arrives in the queue pendingNotifications (SetUnseenNotification). Once the player is back, NotificationPoller parses
// one after the other into lastData, so that the game can show them.
static Static<bool> isInitialized;
static Static<std::deque<std::string>> pendingNotifications;
static Static<PushNotificationManager::Data> lastData;
static Static<Ref<RunningRoutine>> notificationPoller;

static Routine NotificationPoller() {
  for (;;) {
    PushNotificationManager::GetNextNotification();
    co_await Seconds(5);  // the time to show a message
  }
}

void PushNotificationManager::Initialize() { isInitialized = true; }

void PushNotificationManager::OnApplicationFocus(bool hasFocus) {
  if (notificationPoller) notificationPoller->Stop();
  if (isInitialized && hasFocus && Main::IsInstantiated())
    notificationPoller = Main::Instance()->StartRoutine(NotificationPoller());
}

// Turns flat JSON into the format that ParseDataFromNotification reads: {"title":"Hello"} becomes {title=Hello}. Colons within
// values are replaced, too: "12:30" becomes "12=30".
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

// Returns the text between the last pair of brackets: "title=Hello" of "push {title=Hello}". The opening bracket may be missing.
static std::string TextInBrackets(const std::string& text) {
  const size_t opening = text.rfind('{');
  const size_t start = opening == text.npos ? 0 : opening + 1;
  const size_t end = text.rfind('}');
  if (end == text.npos || end < start) throw std::invalid_argument("the closing bracket is missing");
  return text.substr(start, end - start);
}

void PushNotificationManager::ParseDataFromNotification(const std::string& notificationData) {
  lastData = Data();
  try {
    for (std::string& entry : Split(TextInBrackets(notificationData), ',')) {
      if (entry.starts_with(' ')) entry.erase(0, 1);
      const size_t equals = entry.find('=');
      const std::string key = entry.substr(0, equals);
      const std::string value = equals == entry.npos ? "" : entry.substr(equals + 1);
      if (lastData.contains(key)) throw std::invalid_argument("the key " + key + " appears twice");
      lastData[key] = value;
    }
  } catch (const std::invalid_argument& e) {
    QuonLog::LogError(
        std::string("An error occurred whilst parsing a notification. Error: ") + e.what() + ". Data: " + notificationData);
  }
}

const PushNotificationManager::Data& PushNotificationManager::Last() { return lastData; }
