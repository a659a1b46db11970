/*
 * Exercises countdown timers against a simulated clock. A test gives the manager a handle, an end
 * time and options, lets time pass with world::Play, and then reads the label or what the
 * callbacks have left behind. The fixture first puts the clock at a known moment and marks the
 * server's time as known, because timers do not end without it. Callbacks append words to one
 * string, so a single comparison shows which of them ran, how often and in which order.
 */
#include "core/UnbiasedTime.h"
#include "engine/interface/RectTransform.h"
#include "tests/World.h"
#include "toolkit/widgets/CountdownTimersManager.h"

using namespace engine;
using Manager = CountdownTimersManager;

namespace {

struct Listener : Component {
  int ends = 0;
  void AtEnd() { ++ends; }
};

struct Countdowns : testing::Test {
  Ref<Listener> listener = world::Make<Listener>();
  Ref<TextLabel> label = RectOf(SceneObject::Create("Label"))->object->Add<TextLabel>();
  std::string heard;  // what the callbacks have said
  Manager::Timer first;
  Manager::Timer second;

  Countdowns() {
    Clock::SetUtcTicks(Clock::UnixEpoch);
    UnbiasedTime::HasSyncedServerTime = true;
  }
  // End times are absolute ticks, not durations. A negative argument gives a moment that has
  // already passed: In(-1) is one second ago.
  static int64_t In(double seconds) { return UnbiasedTime::Now() + int64_t(seconds * double(Clock::TicksPerSecond)); }
  Callback<> Says(const char* what) {
    return {listener.Get(), [this, what] { heard += what; }};
  }
};

}  // namespace

// ---- the label

TEST_F(Countdowns, ShowTheRemainingTime) {
  Manager::SetTimer(first, In(2), {.label = label, .prefix = "in ", .suffix = "!", .showFullTime = true});
  EXPECT_EQ(label->Text(), "in 00:00:02!");
  world::Play(1.5);
  EXPECT_EQ(label->Text(), "in 00:00:00!");  // half a second is left, rounded down
}

TEST_F(Countdowns, BoldEndsImmediately) {
  Manager::SetTimer(first, In(90), {.label = label});
  EXPECT_NE(label->Text().find("<b>"), std::string::npos);
  first->SetUseBold(false);
  EXPECT_EQ(label->Text().find("<b>"), std::string::npos);
}

// ---- the end

TEST_F(Countdowns, EndOnceAndInTheOrderOfTheirStart) {
  Manager::SetTimer(first, In(2), {.onTimerExpired = Says("first ")});
  Manager::SetTimer(second, In(2), {.onTimerExpired = Says("second ")});
  // Both timers still have half a second to run, so nothing may be heard yet.
  world::Play(1.5);
  EXPECT_EQ(heard, "");
  // Plays far beyond the common end, so that a timer that fires again in a later update would
  // repeat its word.
  world::Play(3);
  EXPECT_EQ(heard, "first second ");
}

TEST_F(Countdowns, CallBackAtOnceIfTheirTimeIsOver) {
  Manager::SetTimer(first, In(-1), {.onTimerExpired = Says("over ")});
  EXPECT_EQ(heard, "over ");
}

// A view sets its timer again each time it is shown.
TEST_F(Countdowns, CallAMemberFunctionOnceEvenIfItIsAddedSeveralTimes) {
  // Uses the same handle and the same member function each time. If every call added another
  // callback, the count would be 3.
  for (int i = 0; i < 3; ++i) Manager::SetTimer(first, In(1), {.onTimerExpired = To<&Listener::AtEnd>(listener.Get())});
  world::Play(3);
  EXPECT_EQ(listener->ends, 1);
}

TEST_F(Countdowns, RemovedTimersStaySilentEvenWithinTheSameUpdate) {
  // Both timers are due after one second. The first callback removes the second timer before its
  // turn, so an update must not go on to call a timer that was removed while it runs.
  const auto removeSecond = [this] {
    heard += "first ";
    Manager::RemoveTimer(second);
  };
  Manager::SetTimer(first, In(1), {.onTimerExpired = To(listener.Get(), removeSecond)});
  Manager::SetTimer(second, In(1), {.onTimerExpired = Says("second ")});
  world::Play(2);
  EXPECT_EQ(heard, "first ");
}

// ---- pauses

TEST_F(Countdowns, WaitUntilTheServersTimeIsKnown) {
  UnbiasedTime::HasSyncedServerTime = false;
  Manager::SetTimer(first, In(1), {.onTimerExpired = Says("end ")});
  // The end passes while the server's time is unknown. The timer must report it late rather than
  // lose it.
  world::Play(2);
  EXPECT_EQ(heard, "");
  UnbiasedTime::HasSyncedServerTime = true;
  world::Play(.5);  // longer than Manager::TimeBetweenUpdates
  EXPECT_EQ(heard, "end ");
}

TEST_F(Countdowns, PauseOnRequest) {
  Manager::SetTimer(first, In(1), {.onTimerExpired = Says("end ")});
  Manager::SetPauseAllTimers(true);
  // Plays past the end of the timer, which then has to fire soon after the pause is lifted.
  world::Play(2);
  EXPECT_EQ(heard, "");
  Manager::SetPauseAllTimers(false);
  world::Play(.5);  // longer than Manager::TimeBetweenUpdates
  EXPECT_EQ(heard, "end ");
}
