#include <algorithm>
#include <map>
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Template.h"
#include "game/services/external/NotificationCentre.h"
#include "game/services/external/ServiceKeys.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace {

// A banner that slides in from the top, above the whole interface, and closes after a while.
class NoticeBanner : public Component {
 public:
  static constexpr float displayTime = 6;  // s

  void Show(const NotificationCentre::Notification& notification) {
    title->SetText(notification.title);
    message->SetText(notification.message);
    const Vector2 finalPosition = panel->AnchoredPosition();
    panel->SetAnchoredPosition(finalPosition + Vector2(0, panel->Height() * 1.5f));
    Tween::AnchorMove(panel, finalPosition, .4f)->SetUnscaled();
    Tween::Delay(displayTime, To<&NoticeBanner::Close>(this))->SetUnscaled()->SetTarget(this);
  }
  void Close() { object->Destroy(); }

  void Declare(Declaration& d) override {
    Component::Declare(d);
    FIELD(panel);
    FIELD(title);
    FIELD(message);
    CALL(Close);
  }

 private:
  Ref<RectTransform> panel;
  Ref<TextLabel> title, message;
};
REGISTER(NoticeBanner);

// This platform's notification centre, which shows the banners in the game's window.
class WindowNotifications : public NotificationCentre {
 public:
  bool IsAllowed() const override { return !SimulatesFailure("notices"); }
  int Schedule(const Notification& notification, double delay) override {
    ++lastID;
    scheduled[lastID] = {notification, Clock::UtcTicks() + int64_t(delay * double(Clock::TicksPerSecond))};
    return lastID;
  }
  void Cancel(int id) override { scheduled.erase(id); }
  void CancelAll() override { scheduled.clear(); }

  void ShowDue() {
    if (banner || !UIScreenManager::IsInstantiated()) return;  // shows only one banner at a time
    const auto due = std::ranges::min_element(scheduled, {}, [](auto& entry) { return entry.second.time; });
    if (due == scheduled.end() || due->second.time > Clock::UtcTicks()) return;
    banner = Templates::Make("widgets/NoticeBanner", UIScreenManager::Instance()->Canvas()->object)->Get<NoticeBanner>();
    banner->Show(due->second.notification);
    scheduled.erase(due);
  }

 private:
  struct ScheduledNotification {
    Notification notification;
    int64_t time;  // ticks
  };
  std::map<int, ScheduledNotification> scheduled;  // by id
  int lastID = 0;
  Ref<NoticeBanner> banner;
};

}  // namespace

static Static<std::shared_ptr<NotificationCentre>> center;
// The same object as `center`, with its own type, which ShowDue needs. Stays as it is if a test replaces `center`.
static Static<std::shared_ptr<WindowNotifications>> windowNotifications;
static const EveryFrame show([] {
  if (windowNotifications) windowNotifications->ShowDue();
});

NotificationCentre& NotificationCentre::Instance() {
  if (!center) {
    const auto notifications = std::make_shared<WindowNotifications>();
    windowNotifications = notifications;
    center = notifications;
  }
  return *center;
}
void NotificationCentre::SetInstance(std::shared_ptr<NotificationCentre> instance) { center = std::move(instance); }
