#pragma once
#include <cstdint>
#include <utility>
#include "game/meta/events/LiveEventInfo.h"
#include "toolkit/widgets/CountdownTimersManager.h"

// A countdown to the end of a running event, or to the start of an upcoming one.
class EventItemTimer : public engine::RectPart {
 public:
  // Starts the countdown. It is hidden while the player can claim the prize of a challenge.
  void Init(const engine::Shared<LiveEventInfo>& event, const engine::Callback<>& onTimerExpired = {});
  // Shows "Locked" instead of a countdown, for events with LiveEventInfo::IsLockedForNewPlayer.
  void InitAsLockedNoTimer();
  void Stop() { CountdownTimersManager::RemoveTimer(timer); }

  void AtDestruction() override { Stop(); }
  void Declare(engine::Declaration& d) override;

 private:
  void ShowEnd(const LiveEventInfo& event, const engine::Callback<>& onTimerExpired);
  void ShowStart(const LiveEventInfo& event, const engine::Callback<>& onTimerExpired);
  void CountDownTo(int64_t time, const engine::Callback<>& onTimerExpired);
  void SetOpenLayout();    // the colours of a running event
  void SetLockedLayout();  // the colours before an event begins, or while it is locked
  void SetColors(engine::Color background, engine::Color foreground);

  engine::Ref<engine::SceneObject> messageContainer;
  engine::Ref<engine::SceneObject> timerContainer;
  engine::Ref<engine::TextLabel> timerText;
  engine::Ref<engine::TextLabel> messageText;
  engine::Ref<engine::Image> timerTextBg;
  engine::Ref<engine::Image> clockIcon;
  engine::Ref<engine::Image> needleIcon;
  CountdownTimersManager::Timer timer;
};

// The base of EventTimeLeft: a label with the time until an event begins or ends. It doesn't count down by itself: the caller
// updates it.
class EventTimeBegins : public engine::RectPart {
 public:
  void SetEventInfoData(engine::Shared<EventInfo> event) { eventInfo = std::move(event); }
  virtual void UpdateTimeLeft();          // shows the time until the event that was passed to SetEventInfoData ends
  void UpdateTimeToBegin(float seconds);  // shows a time that the caller has calculated
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Shared<EventInfo> eventInfo;  // null if only UpdateTimeToBegin is used
  engine::Ref<engine::TextLabel> timeToBegin;
};

// The same label in colour.
class EventTimeLeft : public EventTimeBegins {
 public:
  void UpdateTimeLeft() override;      // red if the event ends soon, otherwise white
  void UpdateTimeLeft(float seconds);  // shows a time that the caller has calculated, in white
};
