// The timers of the HUD, which show the elapsed or the remaining time of a race.
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "tests/ui/hud/Gauges.h"
#include "ui/hud/HUDWarningSignaler.h"
#include "ui/hud/gauges/HUDTimer.h"

using namespace engine;
using namespace world;
using namespace UI;

// Feeds timers with times through their ValueProvider, lets frames pass, and reads back the
// labels, the warning and the ticking sound. The countdown tests share a fixture whose timeLeft is
// the time the timer reads. Added time is announced by a HUD event, which doesn't change timeLeft;
// a test that needs the new time sets it itself.
TEST_F(Gauges, ATimerShowsMinutesSecondsAndHundredths) {
  const struct {
    float time;  // s
    // The labels of the minutes and seconds bring their own colons. Hundredths are cut off, not
    // rounded: 83.456 s is 1 min 23 s and 45 hundredths.
    const char* text;
  } cases[] = {
      {.time = 83.456f, .text = "01:23:45"},
      {.time = 754, .text = "12:34:00"},
      {.time = 3601.5f, .text = "00:01:50"},  // full hours aren't shown
      {.time = -3, .text = "00:00:00"},
  };
  const Ref<HUDTimer> timer = Create<HUDTimer>("Timer");
  timer->Initialize();
  float currentTime = 0;  // s
  // The provider refers to the variable, so each case only has to assign a new time and wait for
  // the timer to read it.
  timer->ValueProvider = [&] { return currentTime; };
  for (const auto& [time, text] : cases) {
    currentTime = time;
    Frames(2);
    EXPECT_EQ(Text(timer, "ValueMin") + Text(timer, "ValueSec") + Text(timer, "ValueCent"), text);
  }
}

// A timer that counts down, and warns during the last ten seconds.
struct Countdowns : Gauges {
  const Ref<HUDWarningSignaler> signaler = screen->Add<HUDWarningSignaler>();
  const Ref<HUDTimer> timer = Create<HUDTimer>("Timer");
  float timeLeft = 0;  // s

  Countdowns() {
    timer->Initialize();
    timer->SetWarningValue(HUDTimer::LowTime);
    timer->ValueProvider = [&] { return timeLeft; };
    // Starts just above the last ten seconds, so that no warning is on when a test begins.
    ShowTimeLeft(10.01f);
  }
  void ShowTimeLeft(float seconds) {
    timeLeft = seconds;
    Frames(2);
  }
};

TEST_F(Countdowns, WarnUntilTimeIsAdded) {
  EXPECT_FALSE(signaler->IsSignalling());
  ShowTimeLeft(3);
  EXPECT_TRUE(signaler->IsSignalling());
  // timeLeft is still 3 s here, so it is the event that ends the warning, not a higher time.
  SendHudEvent(HUD_EVENT_TYPE::countdownTimeExtend, 5);
  EXPECT_FALSE(signaler->IsSignalling());
}

// The timer counts from the time before the extension, 2.9 s, to the real time, by a second in each frame.
TEST_F(Countdowns, CountUpWhenTimeIsAdded) {
  ShowTimeLeft(3);
  timeLeft = 7.9f;
  SendHudEvent(HUD_EVENT_TYPE::countdownTimeExtend, 5);
  std::string shownSeconds;
  for (int frame = 0; frame < 6; ++frame) {
    Frames();
    shownSeconds += Text(timer, "ValueSec");
  }
  // The count passes 3.9, 4.9, 5.9 and 6.9 s and reaches 7.9 s. The repeated 07 shows that it
  // stops there.
  EXPECT_EQ(shownSeconds, "03:04:05:06:07:07:");
}

TEST_F(Countdowns, ShowHowMuchTimeIsAdded) {
  SendHudEvent(HUD_EVENT_TYPE::countdownTimeExtend, 5);
  Play(.5);
  EXPECT_EQ(Text(timer, "TimeExtensionText"), "+5S");
  // Comes while the first text is still visible, so the amounts add up: 5 + 2 = 7.
  SendHudEvent(HUD_EVENT_TYPE::timeAdded, 2);
  Play(.4);
  EXPECT_EQ(Text(timer, "TimeExtensionText"), "+7S") << "the text doesn't show the sum";
  Play(1);
  EXPECT_FALSE(Part(timer, "TimeExtensionText")->IsActive());
}

TEST_F(Countdowns, CanHideHowMuchTimeIsAdded) {
  timer->SetShowTimeExtensions(false);
  SendHudEvent(HUD_EVENT_TYPE::timeAdded, 2);
  Frames(2);
  EXPECT_FALSE(Part(timer, "TimeExtensionText")->IsActive());
}

TEST_F(Countdowns, TickOncePerSecondNearTheirEnd) {
  const struct {
    float timeLeft;  // s
    bool ticks;
  } steps[] = {
      {.timeLeft = 8.5f, .ticks = false},
      {.timeLeft = 8.1f, .ticks = false},
      {.timeLeft = 7.9f, .ticks = true},
      {.timeLeft = 7.7f, .ticks = false},
      {.timeLeft = 6.9f, .ticks = true},
  };
  KovraAudio::AudioManager::Initialize();
  const auto tick = Data_Audio::sounds().UIGameTimerCount();
  // Brings the timer down from 10.01 s before the steps, so that the full seconds passed on the
  // way don't count as a tick of the first step.
  ShowTimeLeft(8.9f);
  for (const auto& [seconds, ticks] : steps) {
    // Silences an earlier tick, so that a playing sound can only come from this step. A tick is
    // due when a full second is passed: 8.1 to 7.9 passes 8, but 7.9 to 7.7 passes none.
    tick->Stop();
    ShowTimeLeft(seconds);
    EXPECT_EQ(tick->IsPlaying(), ticks) << seconds << " s are left";
  }
}

TEST_F(Gauges, AddedTimeIsShownBelowTheSmallTimer) {
  const Ref<HUDTimer> timer = Create<HUDTimer>("TimerSmall");
  const auto areaOf = [&](const char* name) {  // on the screen, in pixels
    // Both corners are converted to the screen, because rectangles of different parts can't be
    // compared in their own coordinates.
    const RectTransform& part = RectOf(*Part(timer, name));
    return Box{part.ToScreen()(part.Rect().min), part.ToScreen()(part.Rect().max)};
  };
  for (const Vector2& screenSize : {portraitScreen, landscapeScreen}) {
    ResizeScreen(screenSize);
    Frames(2);
    const Box time = areaOf("ValueContainer");
    const Box addedTime = areaOf("TimeExtensionText");
    constexpr float tolerance = 1;  // pixels
    // y grows upwards, so the top of the added time has to lie under the bottom of the timer.
    EXPECT_LE(addedTime.max.y, time.min.y + tolerance);
    EXPECT_LE(addedTime.max.x, time.max.x + tolerance) << "the text leaves the screen, since this timer stands at the right edge";
  }
}
