#pragma once
#include <cstdint>
#include <utility>
#include "game/meta/events/LiveEventInfo.h"
#include "toolkit/widgets/CountdownTimersManager.h"

// A countdown to the end of a running event, or to the start of an upcoming one. While the player can claim a prize, it is hidden.
class EventItemTimer : public engine::RectPart {
 public:
  void Init(const engine::Shared<LiveEventInfo>& event, const engine::Callback<>& onTimerExpired = {});
  // Shows "Locked" instead of a countdown, for events with LiveEventInfo::IsLockedForNewPlayer.
  void InitAsLockedNoTimer();
  void Stop() { CountdownTimersManager::RemoveTimer(timer); }

  void AtDestruction() override { Stop(); }
  void Declare(engine::Declaration& d) override;

 private:
  void ShowEnd(const LiveEventInfo& event, const engine::Callback<>& onTimerExpired);
  void ShowStart(const LiveEventInfo& event, const engine::Callback<>& onTimerExpired);
  void CountDownTo(int64_t time, const engine::Callback<>& onTimerExpired);  // time: ticks
  void SetOpenLayout();                                                      // the colours of a running event
  void SetLockedLayout();  // the colours before an event begins, or while it is locked
  void SetColors(engine::Color background, engine::Color foreground);

  CountdownTimersManager::Timer timer;
  engine::Ref<engine::SceneObject> messageContainer;
  engine::Ref<engine::TextLabel> messageText;  // "Begins" or "Locked"
  engine::Ref<engine::SceneObject> timerContainer;
  engine::Ref<engine::TextLabel> timerText;
  engine::Ref<engine::Image> timerTextBg;
  engine::Ref<engine::Image> clockIcon;
  engine::Ref<engine::Image> needleIcon;
};

// A label with the remaining time of an event. It doesn't count down by itself: its owner updates it.
class EventTimeLeft : public engine::RectPart {
 public:
  void SetEventInfoData(engine::Shared<EventInfo> event) { eventInfo = std::move(event); }
  void UpdateTimeLeft();               // the remaining time of that event, in red if the event ends soon
  void UpdateTimeLeft(float seconds);  // a time that the caller has calculated
  void Declare(engine::Declaration& d) override;

 private:
  void Show(float seconds, engine::Color color);

  engine::Shared<EventInfo> eventInfo;
  engine::Ref<engine::TextLabel> timeLeft;
};

// ---- not used by the game yet

// A label with the remaining time of an event, in the colour that the template sets.
class EventTimeBegins : public engine::RectPart {
 public:
  void SetEventInfoData(engine::Shared<EventInfo> event) { eventInfo = std::move(event); }
  void UpdateTimeLeft() { UpdateTimeToBegin(eventInfo->TimeRemainingInSeconds()); }
  void UpdateTimeToBegin(float seconds);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Shared<EventInfo> eventInfo;
  engine::Ref<engine::TextLabel> timeToBegin;
};
