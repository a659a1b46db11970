#include "tests/engine/core/EventLog.h"

using namespace engine;

namespace {
class Screen : public Component {
 public:
  bool ready = false, shown = false;
  Routine Fade(std::string name) {
    Guard guard{name};
    co_await NextFrame();
    heard += "faded ";
    co_await Seconds(1);
  }
  Routine Show() {
    Guard guard{"show"};
    co_await Fade("fade");
    shown = true;
    co_await Until([this] { return ready; });
    heard += "ready ";
  }
  Routine Fail() {
    Guard guard{"fail"};
    co_await NextFrame();
    throw std::runtime_error("expected");
  }
  Routine Catch() {
    try {
      co_await Fail();
    } catch (const std::exception& e) {
      heard += e.what();
    }
    co_await RealSeconds(0.5f);
    heard += " real ";
  }
  Routine Close() {
    Guard guard{"close"};
    object->Destroy();
    heard += "still ";
    co_await NextFrame();
    heard += "never";
  }
  Routine Other(Ref<Screen> other) {
    Guard guard{"other"};
    co_await other->Show();
    heard += "gone ";
  }
  Routine After(Ref<RunningRoutine> first) {
    co_await first;
    heard += "after ";
  }
  // g++ 12 can't handle these arguments within a co_await expression, so the call needs a line of its own.
  Routine Ask(std::vector<std::string> answers, std::function<void()> done) {
    co_await NextFrame();
    done();
    heard += answers[1];
  }
  Routine Asks(std::string text) {
    Routine ask = Ask({"no", "yes "}, [text] { heard += text; });
    co_await ask;
    auto ready = [text] { return text.size() == 26; };
    co_await Until(ready);
    heard += "asked ";
  }
  Routine End() {
    co_await EndOfFrame();
    heard += "end" + std::to_string(Clock::frame) + " ";
    co_await EndOfFrame();
    heard += "end" + std::to_string(Clock::frame) + " ";
  }
};

struct Routines : testing::Test {
  Ref<SceneObject> object = SceneObject::Create("screen");
  Ref<Screen> screen = object->Add<Screen>();
  world::Logged log;
};
}  // namespace

TEST_F(Routines, ResumeWhenTheirConditionIsMet) {
  auto runner = screen->StartRoutine(screen->Show());
  auto after = screen->StartRoutine(screen->After(runner));
  world::Frames();
  EXPECT_EQ(Heard(), "faded ");
  screen->SetEnabled(false);  // has no effect on routines
  world::Frames(49);
  EXPECT_TRUE(Heard() == "" && !screen->shown);
  world::Frames(2);
  EXPECT_TRUE(Heard() == "~fade " && screen->shown && runner && after);
  screen->ready = true;
  world::Frames();
  EXPECT_TRUE(Heard() == "ready ~show after " && !runner && !after);
}

TEST_F(Routines, ReleaseWhatTheyHoldWhenTheyAreStopped) {
  auto runner = screen->StartRoutine(screen->Show());
  runner->Stop();
  EXPECT_TRUE(Heard() == "~fade ~show " && !runner);  // inner scopes first
  runner = screen->StartRoutine(screen->Show());
  object->SetActive(false);
  EXPECT_TRUE(Heard() == "~fade ~show " && !runner && !screen->StartRoutine(screen->Show()) && Heard() == "");
  EXPECT_TRUE(log.Has("a routine can't be started on an inactive object"));
  object->SetActive(true);
  EXPECT_FALSE(runner);
  screen->StartRoutine(screen->Close());  // destroys its own object
  EXPECT_TRUE(!screen && Heard() == "still ~close ");
}

TEST_F(Routines, ExceptionsReachTheAwaiterAndRealTimeContinuesAtScaleZero) {
  Clock::scale = 0;
  screen->StartRoutine(screen->Catch());
  world::Frames(1, .3);
  EXPECT_EQ(Heard(), "~fail expected");
  world::Frames(2, .3);
  EXPECT_EQ(Heard(), " real ");
  auto runner = screen->StartRoutine(screen->Fail());
  world::Frames();
  EXPECT_TRUE(!runner && Heard() == "~fail " && log.Has("error: screen (Screen): expected"));
}

TEST_F(Routines, OutliveTheOwnerOfAnAwaitedRoutine) {
  auto second = SceneObject::Create("second");
  auto runner = screen->StartRoutine(screen->Other(second->Add<Screen>()));
  second->Destroy();
  EXPECT_TRUE(Heard() == "~fade ~show " && runner);
  world::Frames();
  EXPECT_TRUE(Heard() == "gone ~other " && !runner);
}

TEST_F(Routines, WaitForTheEndOfEachFrameOnce) {
  screen->StartRoutine(screen->End());
  world::Frames(3);
  EXPECT_EQ(Heard(), "end1 end2 ");
  screen->StartRoutine(screen->Asks("a text that is on the heap"));
  world::Frames();
  EXPECT_EQ(Heard(), "a text that is on the heapyes asked ");
  RunningRoutine byHand(screen->Fade("hand"));
  byHand.Step();
  byHand.Step();
  byHand.Step();
  EXPECT_TRUE(byHand.IsDone() && Heard() == "faded ~hand ");
}
