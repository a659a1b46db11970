#include "game/race/effects/Shaker.h"
#include "tests/World.h"

using namespace engine;

namespace {
struct Shakers : testing::Test {
  static constexpr float visible = .5f, invisible = .1f;  // m

  const Ref<Shaker> shaker = world::Make<Shaker>();

  Shakers() { shaker->m_EaseFactor = 50; }  // the object reaches each random displacement within a frame
  float Displacement() const { return Magnitude(shaker->object->Transform()->LocalPosition()); }  // m
};
}  // namespace

TEST_F(Shakers, ComeToRest) {
  shaker->Shake(1);
  world::Play(.2);
  EXPECT_GT(Displacement(), visible);
  world::Play(1);
  EXPECT_LT(Displacement(), invisible);
}

TEST_F(Shakers, LimitTheStrength) {
  shaker->Shake(5);
  world::Play(1);  // a shake of strength 5 would last 2.5 s
  EXPECT_LT(Displacement(), invisible);
}

TEST_F(Shakers, IgnoreShakesThatAreWeakerThanTheCurrentOne) {
  shaker->Shake(1);
  world::Play(.2);
  shaker->Shake(.1f);
  world::Frames(2);
  EXPECT_GT(Displacement(), visible) << "the weak shake has replaced the strong one";
}

TEST_F(Shakers, ReturnToTheirPlaceAfterAReset) {
  shaker->Shake(1);
  world::Play(.2);
  shaker->Reset();
  world::Frames(2);
  EXPECT_LT(Displacement(), .001f);
}
