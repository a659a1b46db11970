#include "engine/animation/Impulses.h"
#include "tests/World.h"
using namespace engine;
using namespace world;

struct ImpulsesTest : testing::Test {
  static constexpr int channel = 1, otherChannel = 2;
  // Adds an impulse at the origin that moves cameras up and down.
  ImpulsesTest() {
    ImpulseDefinition knock;
    knock.propagationSpeed = 1e6f;  // m/s: the impulse arrives at once
    knock.channel = channel;
    Impulses::Add(knock, /*position=*/{0, 0, 0}, /*displacement=*/{0, 1, 0});
    Frames(2);
  }
};

TEST_F(ImpulsesTest, FadeWithDistance) {
  const float near = std::abs(Impulses::At({1, 0, 0}, channel).y);
  const float far = std::abs(Impulses::At({60, 0, 0}, channel).y);
  EXPECT_GT(near, far);
  EXPECT_GT(far, 0);
}

TEST_F(ImpulsesTest, EndAfterTheirDuration) {
  Play(1);
  EXPECT_EQ(Impulses::At({1, 0, 0}, channel), Vector3(0));
}

TEST_F(ImpulsesTest, OnlyReachTheirChannel) { EXPECT_EQ(Impulses::At({1, 0, 0}, otherChannel), Vector3(0)); }
