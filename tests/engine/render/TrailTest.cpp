#include "engine/render/Lines.h"
#include "tests/World.h"
using namespace engine;

// The trail of an object that was at 0, 1 … 9 m in ten frames.
struct TrailTest : testing::Test {
  Ref<TrailRenderer> trail = world::Make<TrailRenderer>();

  TrailTest() {
    trail->life = .5f;
    trail->step = 1;
    for (int z = 0; z < 10; ++z) {
      trail->object->Transform()->SetPosition({0, 0, float(z)});
      world::Frames();
    }
  }
};

TEST_F(TrailTest, HasAPointForEachStep) {
  EXPECT_EQ(trail->Count(), 10);
  EXPECT_EQ(trail->Points()[3].position, Vector3(0, 0, 3));
}

// A car that returns to its object pool leaves its trail on the road.
TEST_F(TrailTest, StaysInPlaceWhenItsObjectIsMovedElsewhere) {
  trail->grows = false;
  const Ref<SceneObject> pool = SceneObject::Create("pool");
  trail->object->SetParent(pool);
  pool->Transform()->SetPosition({50, 0, 0});
  world::Frames();
  EXPECT_EQ(trail->Points()[3].position, Vector3(0, 0, 3));
}

TEST_F(TrailTest, DestroysItselfOnceItHasFaded) {
  trail->grows = false;
  trail->destroysItself = true;
  world::Play(.4);
  EXPECT_GT(trail->Count(), 0) << "the last point fades 0.5 s after it was added";
  world::Play(.2);
  EXPECT_FALSE(trail);
}
