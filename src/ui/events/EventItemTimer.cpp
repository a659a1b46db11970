/*
 * Shows how long an event has left or how soon it begins. Init picks the countdown by the event's
 * state, and InitAsLockedNoTimer shows a text alone; both stop the previous countdown first and
 * set the visibility again, so one object can serve several events in turn. The countdown itself
 * runs in CountdownTimersManager, which is given timerText as its label. The two label classes
 * further down have no timer, and change only when they are called.
 */
#include "ui/events/EventItemTimer.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Colors.h"
#include "game/data/sheets/ui/Copy/Events.h"
#include "game/data/sheets/ui/Copy/SpecialEvents.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(EventItemTimer);
REGISTER(EventTimeLeft);
REGISTER(EventTimeBegins);

void EventItemTimer::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(messageContainer);
  FIELD(timerContainer);
  FIELD(timerText);
  FIELD(messageText);
  FIELD(timerTextBg);
  FIELD(clockIcon);
  FIELD(needleIcon);
}

void EventItemTimer::Init(const Shared<LiveEventInfo>& event, const Callback<>& onTimerExpired) {
  // Comes before the early return, so that the previous event's countdown can't go on and call its
  // onTimerExpired while a prize is waiting.
  Stop();
  object->SetActive(!event->HasPrize());
  if (event->HasPrize()) return;
  if (event->IsInProgress()) ShowEnd(*event, onTimerExpired);
  else ShowStart(*event, onTimerExpired);
}

void EventItemTimer::ShowEnd(const LiveEventInfo& event, const Callback<>& onTimerExpired) {
  // An expiry time of 0 means that the end is unknown. Both containers are then hidden and no
  // countdown starts, so onTimerExpired isn't called for such an event.
  const bool isEndKnown = event.TimeExpires() != 0;
  messageContainer->SetActive(false);
  timerContainer->SetActive(isEndKnown);
  if (!isEndKnown) return;
  SetOpenLayout();
  CountDownTo(event.TimeExpires(), onTimerExpired);
}

void EventItemTimer::ShowStart(const LiveEventInfo& event, const Callback<>& onTimerExpired) {
  messageContainer->SetActive(true);
  timerContainer->SetActive(true);
  messageText->SetText(UICopy::SpecialEvents_Begins()->copy());
  SetLockedLayout();
  CountDownTo(event.StartTime(), onTimerExpired);
}

void EventItemTimer::InitAsLockedNoTimer() {
  Stop();
  object->SetActive(true);
  messageContainer->SetActive(true);
  timerContainer->SetActive(false);
  messageText->SetText(UICopy::Events_Event_Locked()->copy());
  SetLockedLayout();
}

void EventItemTimer::CountDownTo(int64_t time, const Callback<>& onTimerExpired) {
  if (!timer) {
    timer = MakeShared<CountdownTimer>();
    timer->SetUseBold(false);  // timers that the manager creates have bold digits
  }
  CountdownTimersManager::SetTimer(timer, time, {.label = timerText, .onTimerExpired = onTimerExpired});
}

void EventItemTimer::SetOpenLayout() { SetColors(/*background=*/colors::Accent, /*foreground=*/colors::Ink); }
void EventItemTimer::SetLockedLayout() { SetColors(/*background=*/colors::Ink, /*foreground=*/colors::Danger); }
// Background and foreground must change together: Ink is the foreground of a running event but the
// background of a locked one, so changing only the background from open to locked would put Ink on
// Ink.
void EventItemTimer::SetColors(Color background, Color foreground) {
  timerTextBg->SetColor(background);
  timerText->SetColor(foreground);
  for (auto& icon : {clockIcon, needleIcon}) icon->SetColor(foreground);
}

// ---- labels that their owners update

void EventTimeLeft::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(timeLeft);
}

// Needs an earlier SetEventInfoData, as it reads eventInfo. The overload with seconds doesn't, so
// it can't turn red.
void EventTimeLeft::UpdateTimeLeft() {
  Show(eventInfo->TimeRemainingInSeconds(), eventInfo->ExpiresSoon() ? UIColors::Font_Red : UIColors::Font_White);
}
void EventTimeLeft::UpdateTimeLeft(float seconds) { Show(seconds, UIColors::Font_White); }

void EventTimeLeft::Show(float seconds, Color color) {
  timeLeft->SetText(StringHelpers::FormatTimeGreatestDHMSNoBold(seconds));
  timeLeft->SetColor(color);
}

// ---- not used by the game yet

void EventTimeBegins::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(timeToBegin);
}
void EventTimeBegins::UpdateTimeToBegin(float seconds) {
  timeToBegin->SetText(StringHelpers::FormatTimeGreatestDHMSNoBold(seconds));
}
