#include "tests/engine/core/EventLog.h"

using namespace engine;

namespace {
template <int N> struct Ordered : Component {
  void AtFirstFrame() override { eventLog += "first" + std::to_string(N) + " "; }
  void EachStep() override { eventLog += "step" + std::to_string(N) + " "; }
  void EachFrame() override {
    eventLog += "frame" + std::to_string(N) + " ";
    if (N == 2) throw std::runtime_error("expected");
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

// Component 1 runs first in frames and last in physics steps. AtFirstFrame follows the order of creation.
TEST(Frame, RunsItsStagesInOrderDespiteExceptions) {
  const OriginalStages originalStages;
  SetOrder<Ordered<1>>(/*frame=*/-1, /*step=*/1);
  auto object = SceneObject::Create("object");
  object->Add<Ordered<2>>();
  Ref<Ordered<1>> one = object->Add<Ordered<1>>();
  one->StartRoutine(one->Run());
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
  world::Frames(1, 3);
  EXPECT_NEAR(Clock::time, Clock::maxDelta, .001);
}

TEST(Frame, NoPhysicsStepRunsWhilePaused) {
  SceneObject::Create("object")->Add<Ordered<1>>();
  world::Frames(1, .03);
  TakeEventLog();
  Clock::scale = 0;
  Clock::step = .001f;  // shorter than the remainder of the last frame
  world::Frames();
  EXPECT_THAT(TakeEventLog(), testing::Not(testing::HasSubstr("step")));
}
