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
  // Shows "Locked" instead of a countdown, for events with LiveEventInfo::IsLockedForNewPlayer.
  void InitAsLockedNoTimer();
  void Stop() { CountdownTimersManager::RemoveTimer(timer); }

  void AtDestruction() override { Stop(); }
  void Declare(engine::Declaration& d) override;

 private:
  void ShowEnd(const LiveEventInfo& event, const engine::Callback<>& onTimerExpired);
  void ShowStart(const LiveEventInfo& event, const engine::Callback<>& onTimerExpired);
  void CountDownTo(int64_t time, const engine::Callback<>& onTimerExpired);
  void SetOpenLayout();    // for a countdown
  void SetLockedLayout();  // for the word "Locked"

  engine::Ref<engine::SceneObject> messageContainer;
  engine::Ref<engine::SceneObject> timerContainer;
  engine::Ref<engine::TextLabel> timerText;
  engine::Ref<engine::TextLabel> messageText;
  engine::Ref<engine::Image> timerTextBg;
  engine::Ref<engine::Image> clockIcon;
  engine::Ref<engine::Image> needleIcon;
  CountdownTimersManager::Timer timer;
};

// Labels with a time that is left. They don't count down by themselves: the caller updates them.
//   EventTimeBegins::UpdateTimeToBegin(s)   the time until an event begins, which the caller has calculated
//   EventTimeLeft::UpdateTimeLeft()         the time until the event of SetEventInfoData ends: red if it ends soon
//   EventTimeLeft::UpdateTimeLeft(s)        a time that the caller has calculated, always white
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

// The time until an event ends, see above.
class EventTimeLeft : public EventTimeBegins {
 public:
  void UpdateTimeLeft() override;
  void UpdateTimeLeft(float seconds);
};
