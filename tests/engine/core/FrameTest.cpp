#include "tests/engine/core/EventLog.h"

using namespace engine;

namespace {
constexpr int faulty = 2;  // number of the component that throws an exception in each frame

// Logs its calls with its number.
template <int N> struct Ordered : Component {
  void AtFirstFrame() override { eventLog += "first" + std::to_string(N) + " "; }
  void EachStep() override { eventLog += "step" + std::to_string(N) + " "; }
  void EachFrame() override {
    eventLog += "frame" + std::to_string(N) + " ";
    if (N == faulty) throw std::runtime_error("expected");
  }
  void AfterFrame() override { eventLog += "after" + std::to_string(N) + " "; }
  Routine Run() {
    for (;;) {
      co_await NextFrame();
      eventLog += "routine ";
      co_await EndOfFrame();
      eventLog += "end ";
    }
  }
};

// Restores the stages of the engine at its end, so that a test can replace them.
struct OriginalStages {
  const std::array<StageFunction, int(Stage::Count)> functions = std::to_array(stages);
  ~OriginalStages() { std::ranges::copy(functions, stages); }
};
}  // namespace

// AtFirstFrame follows the order of creation. A component and a stage throw exceptions, which must not stop the others.
TEST(Frame, RunsItsStagesInOrderDespiteExceptions) {
  SetOrder<Ordered<1>>(/*frame=*/-1, /*step=*/1);  // component 1 runs first in frames and last in physics steps
  auto object = SceneObject::Create("object");
  object->Add<Ordered<faulty>>();
  Ref<Ordered<1>> one = object->Add<Ordered<1>>();
  one->StartRoutine(one->Run());

  const OriginalStages originalStages;
  for (auto& stage : stages) stage = nullptr;
  stages[int(Stage::Solve)] = [] { eventLog += "solve "; };
  stages[int(Stage::Tweens)] = [] {
    eventLog += "tweens ";
    throw std::runtime_error("expected");
  };
  stages[int(Stage::Drawing)] = [] { eventLog += "draw "; };

  world::CapturedLog log;
  world::Frames(1, .05);  // two physics steps of 0.02 s
  EXPECT_EQ(TakeEventLog(),
      "first2 first1 "
      "step2 step1 solve "
      "step2 step1 solve "
      "frame1 frame2 "
      "routine "
      "tweens "
      "after1 after2 "
      "draw "
      "end ");
  EXPECT_TRUE(log.Has("error: object (Ordered<2>): expected"));
}

TEST(Frame, GameTimeDoesntJumpAfterAStall) {
  constexpr double stall = 3;  // s
  world::Frames(1, stall);
  EXPECT_NEAR(Clock::time, Clock::maxDelta, .001);
}

TEST(Frame, NoPhysicsStepRunsWhilePaused) {
  SceneObject::Create("object")->Add<Ordered<1>>();
  world::Frames(1, .03);  // a physics step of 0.02 s, and a remainder of 0.01 s
  TakeEventLog();
  Clock::scale = 0;
  Clock::step = .001f;  // s; the remainder would now be enough for ten steps
  world::Frames();
  EXPECT_THAT(TakeEventLog(), testing::Not(testing::HasSubstr("step")));
}
