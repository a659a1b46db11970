#pragma once
#include <cstdint>
#include <utility>
#include "game/meta/events/LiveEventInfo.h"
#include "toolkit/widgets/CountdownTimersManager.h"

// A countdown to the end of a running event, or to the start of an upcoming one.
class EventItemTimer : public engine::RectPart {
 public:
  // Starts the countdown. It is hidden while the player can claim a prize of the event.
  void Init(const engine::Shared<LiveEventInfo>& event, const engine::Callback<>& onTimerExpired = {});
  void InitAsLockedNoTimer();  // shows "Locked" instead, for an event that the player can't enter yet
  void Stop() { CountdownTimersManager::RemoveTimer(timer); }

  void AtDestruction() override { Stop(); }
  void Declare(engine::Declaration& d) override;

 private:
  void ShowEnd(const LiveEventInfo& event, const engine::Callback<>& onTimerExpired);
  void ShowStart(const LiveEventInfo& event, const engine::Callback<>& onTimerExpired);
  void CountDownTo(int64_t time, const engine::Callback<>& onTimerExpired);
  void SetOpenLayout();
  void SetLockedLayout();

  engine::Ref<engine::SceneObject> messageContainer;
  engine::Ref<engine::SceneObject> timerContainer;
  engine::Ref<engine::TextLabel> timerText;
  engine::Ref<engine::TextLabel> messageText;
  engine::Ref<engine::Image> timerTextBg;
  engine::Ref<engine::Image> clockIcon;
  engine::Ref<engine::Image> needleIcon;
  CountdownTimersManager::Timer timer;
};

// A label with the time that is left, for example until an event begins.
class EventTimeBegins : public engine::RectPart {
 public:
  void SetEventInfoData(engine::Shared<EventInfo> event) { eventInfo = std::move(event); }
  virtual void UpdateTimeLeft();          // shows the time left for the event passed to SetEventInfoData
  void UpdateTimeToBegin(float seconds);  // shows a given time
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Shared<EventInfo> eventInfo;  // null if only UpdateTimeToBegin is used
  engine::Ref<engine::TextLabel> timeToBegin;
};

// A label with the time until an event ends: red if it ends soon.
class EventTimeLeft : public EventTimeBegins {
 public:
  void UpdateTimeLeft() override;
  void UpdateTimeLeft(float seconds);  // shows a given time, in white
};
