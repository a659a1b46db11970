#include "tests/engine/core/EventLog.h"

using namespace engine;

// "~fade" in the event log: the variables of the routine Fade were released.
namespace {
class Screen : public Component {
 public:
  bool ready = false;
  bool shown = false;
  Routine Fade(std::string name) {
    LogsDestruction guard{name};
    co_await NextFrame();
    eventLog += "faded ";
    co_await Seconds(1);
  }
  Routine Show() {
    LogsDestruction guard{"show"};
    co_await Fade("fade");
    shown = true;
    co_await Until([this] { return ready; });
    eventLog += "ready ";
  }
  Routine DestroyItself() {
    LogsDestruction guard{"close"};
    object->Destroy();
    eventLog += "still ";
    co_await NextFrame();
    eventLog += "never";
  }
  Routine ShowOther(Ref<Screen> other) {
    LogsDestruction guard{"other"};
    co_await other->Show();
    eventLog += "gone ";
  }
};

struct Routines : testing::Test {
  Ref<SceneObject> object = SceneObject::Create("screen");
  Ref<Screen> screen = object->Add<Screen>();
  world::CapturedLog log;
};
}  // namespace

static Routine WaitFor(Ref<RunningRoutine> first) {
  co_await first;
  eventLog += "after ";
}

TEST_F(Routines, ResumeWhenTheirConditionIsMet) {
  auto runner = screen->StartRoutine(screen->Show());
  auto after = screen->StartRoutine(WaitFor(runner));
  world::Frames();
  EXPECT_EQ(TakeEventLog(), "faded ");
  screen->SetEnabled(false);  // has no effect on routines, unlike SetActive
  world::Frames(49);          // almost a second
  EXPECT_EQ(TakeEventLog(), "");
  EXPECT_FALSE(screen->shown);
  world::Frames(2);  // a little more than a second
  EXPECT_EQ(TakeEventLog(), "~fade ");
  EXPECT_TRUE(screen->shown);
  EXPECT_TRUE(runner);
  EXPECT_TRUE(after);
  screen->ready = true;
  world::Frames();
  EXPECT_EQ(TakeEventLog(), "ready ~show after ");
  EXPECT_FALSE(runner);
  EXPECT_FALSE(after);
}

TEST_F(Routines, ReleaseTheirVariablesWhenTheyAreStopped) {
  auto runner = screen->StartRoutine(screen->Show());
  runner->Stop();
  EXPECT_EQ(TakeEventLog(), "~fade ~show ");  // inner scopes first
  EXPECT_FALSE(runner);
}

TEST_F(Routines, EndWhenTheirObjectBecomesInactive) {
  auto runner = screen->StartRoutine(screen->Show());
  object->SetActive(false);
  EXPECT_EQ(TakeEventLog(), "~fade ~show ");
  object->SetActive(true);
  EXPECT_FALSE(runner);
}

TEST_F(Routines, CantBeStartedOnAnInactiveObject) {
  object->SetActive(false);
  EXPECT_FALSE(screen->StartRoutine(screen->Show()));
  EXPECT_EQ(TakeEventLog(), "");
  EXPECT_TRUE(log.Has("a routine can't be started on an inactive object"));
}

TEST_F(Routines, MayDestroyTheirOwnObject) {
  screen->StartRoutine(screen->DestroyItself());
  EXPECT_FALSE(screen);
  EXPECT_EQ(TakeEventLog(), "still ~close ");
}

static Routine Fail() {
  LogsDestruction guard{"fail"};
  co_await NextFrame();
  throw std::runtime_error("expected");
}
static Routine Catch() {
  try {
    co_await Fail();
  } catch (const std::exception& e) {
    eventLog += e.what();
  }
}

TEST_F(Routines, ExceptionsReachTheAwaiter) {
  screen->StartRoutine(Catch());
  world::Frames();
  EXPECT_EQ(TakeEventLog(), "~fail expected");
}

TEST_F(Routines, UncaughtExceptionsAreLogged) {
  auto runner = screen->StartRoutine(Fail());
  world::Frames();
  EXPECT_FALSE(runner);
  EXPECT_TRUE(log.Has("error: screen (Screen): expected"));
}

static Routine WaitInRealTime() {
  co_await RealSeconds(0.5f);
  eventLog += "real ";
}

TEST_F(Routines, RealTimeContinuesWhilePaused) {
  Clock::scale = 0;
  screen->StartRoutine(WaitInRealTime());
  world::Frames(1, .3);
  EXPECT_EQ(TakeEventLog(), "");
  world::Frames(1, .3);
  EXPECT_EQ(TakeEventLog(), "real ");
}

TEST_F(Routines, OutliveTheOwnerOfAnAwaitedRoutine) {
  auto second = SceneObject::Create("second");
  auto runner = screen->StartRoutine(screen->ShowOther(second->Add<Screen>()));
  second->Destroy();
  EXPECT_EQ(TakeEventLog(), "~fade ~show ");
  EXPECT_TRUE(runner);
  world::Frames();
  EXPECT_EQ(TakeEventLog(), "gone ~other ");
  EXPECT_FALSE(runner);
}

static Routine WaitForTwoFrameEnds() {
  co_await EndOfFrame();
  eventLog += "end" + std::to_string(Clock::frame) + " ";
  co_await EndOfFrame();
  eventLog += "end" + std::to_string(Clock::frame) + " ";
}

TEST_F(Routines, WaitForTheEndOfEachFrameOnce) {
  screen->StartRoutine(WaitForTwoFrameEnds());
  world::Frames(3);
  EXPECT_EQ(TakeEventLog(), "end1 end2 ");
}

// g++ 12 can't handle these arguments within a co_await expression, so the call needs a line of its own.
static Routine Ask(std::vector<std::string> answers, std::function<void()> done) {
  co_await NextFrame();
  done();
  eventLog += answers[1];
}
static Routine AskInTwoSteps(std::string text) {
  Routine ask = Ask({"no", "yes "}, [text] { eventLog += text; });
  co_await ask;
  auto ready = [text] { return !text.empty(); };
  co_await Until(ready);
  eventLog += "asked ";
}

TEST_F(Routines, KeepTheirArguments) {
  screen->StartRoutine(AskInTwoSteps("a text that is on the heap"));
  world::Frames();
  EXPECT_EQ(TakeEventLog(), "a text that is on the heapyes asked ");
}

TEST_F(Routines, WithoutAHostTheyContinueWhenTheirOwnerSaysSo) {
  RunningRoutine byHand(screen->Fade("hand"));
  byHand.Step();
  EXPECT_EQ(TakeEventLog(), "");
  byHand.Step();  // skips the wait for the next frame
  EXPECT_EQ(TakeEventLog(), "faded ");
  byHand.Step();  // skips the wait of a second
  EXPECT_TRUE(byHand.IsDone());
  EXPECT_EQ(TakeEventLog(), "~hand ");
}
