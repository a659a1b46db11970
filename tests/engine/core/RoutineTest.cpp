/*
 * Tests coroutines that components run over several frames: how they wait, nest, stop, fail and
 * end with their object. A started routine runs at once up to its first wait, and world::Frames
 * resumes it when that wait is over. The guards in the routines log when a coroutine's variables
 * are released, so eventLog shows both progress and cleanup.
 */
#include "tests/engine/core/EventLog.h"

using namespace engine;

// Each routine logs "~name" when its local variables are destroyed.
namespace {
class Splash : public Component {
 public:
  bool ready = false;
  bool shown = false;
  Routine Fade(std::string name) {
    LogsDestruction guard{name};
    co_await NextFrame();
    eventLog += "faded ";
    co_await Seconds(1);
  }
  // Awaits Fade, so while that one waits, two coroutines are alive, and stopping the outer one
  // must release both.
  Routine Show() {
    LogsDestruction guard{"show"};
    co_await Fade("fade");
    shown = true;
    co_await Until([this] { return ready; });
    eventLog += "ready ";
  }
  // Destroys its own object while it runs. The code up to the next wait still runs, so "still" is
  // logged, but the routine isn't resumed after that.
  Routine DestroyItself() {
    LogsDestruction guard{"destroyItself"};
    object->Destroy();
    eventLog += "still ";
    co_await NextFrame();
    eventLog += "never";
  }
  // The awaited routine belongs to another component, so it can vanish while this one is waiting
  // for it.
  Routine ShowOther(Ref<Splash> other) {
    LogsDestruction guard{"showOther"};
    co_await other->Show();
    eventLog += "other ended ";
  }
};

struct Routines : testing::Test {
  Ref<SceneObject> object = SceneObject::Create("splash");
  Ref<Splash> splash = object->Add<Splash>();
  world::CapturedLog log;
};
}  // namespace

// Awaits a routine that is already running, rather than starting one of its own.
static Routine WaitFor(Ref<RunningRoutine> first) {
  co_await first;
  eventLog += "after ";
}

TEST_F(Routines, ResumeWhenTheirWaitIsOver) {
  auto runner = splash->StartRoutine(splash->Show());
  auto after = splash->StartRoutine(WaitFor(runner));
  world::Frames();
  EXPECT_EQ(TakeEventLog(), "faded ");

  // The wait of a second began in the previous frame, so 49 more frames aren't enough, but 51 are.
  world::Frames(49);  // almost a second
  EXPECT_EQ(TakeEventLog(), "");
  EXPECT_FALSE(splash->shown);
  world::Frames(2);  // a little more than a second
  EXPECT_EQ(TakeEventLog(), "~fade ");
  EXPECT_TRUE(splash->shown);
  EXPECT_TRUE(runner);
  EXPECT_TRUE(after);

  splash->ready = true;  // the condition for which Show waits
  world::Frames();
  // The waiting routine continues in the same frame in which the first one ends, and after the
  // variables of that one are released.
  EXPECT_EQ(TakeEventLog(), "ready ~show after ") << "the second routine has waited for the first";
  EXPECT_FALSE(runner);
  EXPECT_FALSE(after);
}

TEST_F(Routines, ContinueWhileTheirComponentIsDisabled) {
  splash->StartRoutine(splash->Show());
  // Disabling the component isn't enough to end its routines, unlike making the object inactive.
  splash->SetEnabled(false);
  world::Frames();
  EXPECT_EQ(TakeEventLog(), "faded ");
}

TEST_F(Routines, ReleaseTheirVariablesWhenTheyAreStopped) {
  auto runner = splash->StartRoutine(splash->Show());
  runner->Stop();
  EXPECT_EQ(TakeEventLog(), "~fade ~show ");  // inner scopes first
  EXPECT_FALSE(runner);
}

TEST_F(Routines, EndWhenTheirObjectBecomesInactive) {
  auto runner = splash->StartRoutine(splash->Show());
  object->SetActive(false);
  EXPECT_EQ(TakeEventLog(), "~fade ~show ");
  object->SetActive(true);
  // The routine was ended for good, so activating the object doesn't bring it back.
  EXPECT_FALSE(runner);
}

TEST_F(Routines, CantBeStartedOnAnInactiveObject) {
  object->SetActive(false);
  EXPECT_FALSE(splash->StartRoutine(splash->Show()));
  // The body of Show never began, so there is no guard that could log "~show".
  EXPECT_EQ(TakeEventLog(), "");
  EXPECT_TRUE(log.Has("a routine can't be started on an inactive object"));
}

TEST_F(Routines, MayDestroyTheirOwnObject) {
  // The destruction happens within this call, before any frame. The variables are released once
  // the routine reaches its wait.
  splash->StartRoutine(splash->DestroyItself());
  EXPECT_FALSE(splash);
  EXPECT_EQ(TakeEventLog(), "still ~destroyItself ");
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
  splash->StartRoutine(Catch());
  world::Frames();
  // Fail's variables are released before the handler runs, as with an exception from a plain
  // function.
  EXPECT_EQ(TakeEventLog(), "~fail expected");
}

TEST_F(Routines, UncaughtExceptionsAreLogged) {
  auto runner = splash->StartRoutine(Fail());
  world::Frames();
  EXPECT_FALSE(runner);
  // Nobody awaits this routine, so its exception ends in the log, with the names of the object and
  // the component, and doesn't leave world::Frames.
  EXPECT_TRUE(log.Has("error: splash (Splash): expected"));
}

static Routine WaitInRealTime() {
  co_await RealSeconds(0.5f);
  eventLog += "real ";
}

TEST_F(Routines, RealTimeContinuesWhilePaused) {
  Clock::scale = 0;
  splash->StartRoutine(WaitInRealTime());
  // 0.3 s are less than the awaited 0.5 s; the second frame makes it 0.6 s. Seconds would make no
  // progress here, since the scale is 0.
  world::Frames(1, .3);
  EXPECT_EQ(TakeEventLog(), "");
  world::Frames(1, .3);
  EXPECT_EQ(TakeEventLog(), "real ");
}

TEST_F(Routines, OutliveTheOwnerOfAnAwaitedRoutine) {
  auto second = SceneObject::Create("second");
  auto runner = splash->StartRoutine(splash->ShowOther(second->Add<Splash>()));
  second->Destroy();
  // The inner routines end together with their owner, but the outer one belongs to the splash and
  // continues in the next frame as if they had finished.
  EXPECT_EQ(TakeEventLog(), "~fade ~show ");
  EXPECT_TRUE(runner);
  world::Frames();
  EXPECT_EQ(TakeEventLog(), "other ended ~showOther ");
  EXPECT_FALSE(runner);
}

static Routine WaitForTwoFrameEnds() {
  co_await EndOfFrame();
  eventLog += "end" + std::to_string(Clock::frame) + " ";
  co_await EndOfFrame();
  eventLog += "end" + std::to_string(Clock::frame) + " ";
}

TEST_F(Routines, WaitForTheEndOfEachFrameOnce) {
  splash->StartRoutine(WaitForTwoFrameEnds());
  world::Frames(3);
  // The second wait needs a new frame; if the same frame end satisfied it, the log would be "end1
  // end1 ".
  EXPECT_EQ(TakeEventLog(), "end1 end2 ");
}

// Takes its parameters by value, so that the coroutine keeps its own copies. The caller's
// temporaries may be gone when it resumes after the wait.
static Routine Ask(std::vector<std::string> answers, std::function<void()> done) {
  co_await NextFrame();
  done();
  eventLog += answers[1];
}
static Routine AskInTwoSteps(std::string text) {
  // g++ 12 can't handle such arguments within a co_await expression, so the call and the lambda below have lines of their own.
  Routine ask = Ask({"no", "yes "}, [text] { eventLog += text; });
  co_await ask;
  auto ready = [text] { return !text.empty(); };
  co_await Until(ready);
  eventLog += "asked ";
}

TEST_F(Routines, KeepTheirArguments) {
  // The text is too long for the buffer within a std::string, so a coroutine that kept a mere
  // reference would read freed memory.
  splash->StartRoutine(AskInTwoSteps("a text that is on the heap "));
  world::Frames();
  EXPECT_EQ(TakeEventLog(), "a text that is on the heap yes asked ");
}

TEST_F(Routines, WithoutAHostTheyContinueWhenTheirOwnerSaysSo) {
  RunningRoutine byHand(splash->Fade("hand"));
  // Runs up to the first wait. Each Step resumes the routine whether or not its wait is over, so
  // no frame is needed.
  byHand.Step();
  EXPECT_EQ(TakeEventLog(), "");
  byHand.Step();  // skips the wait for the next frame
  EXPECT_EQ(TakeEventLog(), "faded ");
  byHand.Step();  // skips the wait of a second
  EXPECT_TRUE(byHand.IsDone());
  EXPECT_EQ(TakeEventLog(), "~hand ");
}
