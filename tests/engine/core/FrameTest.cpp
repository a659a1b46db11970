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
}  // namespace

TEST(Frame, RunsItsStagesInOrderDespiteExceptions) {
  auto before = std::to_array(stages);
  SetOrder<Ordered<1>>(-1, 1);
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
  world::Frames(1, .05);
  EXPECT_EQ(
      TakeEventLog(), "first2 first1 step2 step1 solve step2 step1 solve frame1 frame2 routine tweens after1 after2 draw end ");
  EXPECT_TRUE(log.Has("error: object (Ordered<2>): expected"));
  std::ranges::copy(before, stages);
}

TEST(Frame, GameTimeNeitherJumpsAfterAStallNorRunsWhilePaused) {
  world::Frames(1, 3);
  EXPECT_NEAR(Clock::time, .1, .001);
  SceneObject::Create("object")->Add<Ordered<1>>();
  world::Frames(1, .03);
  TakeEventLog();
  Clock::scale = 0;
  Clock::step = .001f;  // shorter than the remainder of the last frame
  world::Frames();
  EXPECT_THAT(TakeEventLog(), testing::Not(testing::HasSubstr("step")));
}

TEST(Random, TheSameSeedAlwaysGivesTheSameNumbers) {
  Random::Seed(12345);
  std::vector<int> drawn;
  for (int i = 0; i < 5; ++i) drawn.push_back(Random::Range(0, 1000));
  EXPECT_EQ(drawn, (std::vector<int>{538, 581, 478, 941, 295}));
  const auto state = Random::Shared().GetState();
  const float next = Random::Value();
  Random::Shared().SetState(state);
  EXPECT_EQ(Random::Value(), next);
  for (int i = 0; i < 1000; ++i) {
    const int far = Random::Range(INT32_MIN, INT32_MAX);
    const float near = Random::Range(-1.f, 1.f);
    EXPECT_LT(far, INT32_MAX);
    EXPECT_GE(near, -1);
    EXPECT_LE(near, 1);
  }
  EXPECT_EQ(Random::Range(3, 3), 3);
}
