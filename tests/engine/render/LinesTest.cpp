#include "engine/render/Lines.h"
#include "tests/World.h"
using namespace engine;

TEST(Trail, FadesWhereItWasLeft) {
  auto trail = world::Make<TrailRenderer>();
  trail->life = .5f;
  trail->step = 1;
  for (int i = 0; i < 10; ++i) {
    trail->object->Transform()->SetPosition({0, 0, float(i)});
    world::Frames();
  }
  EXPECT_EQ(trail->Count(), 10);
  EXPECT_EQ(trail->Points()[3].position, Vector3(0, 0, 3));

  // Simulates a car that returns to its object pool: its trail stops growing, stays in place, fades, and then destroys itself.
  trail->grows = false;
  trail->destroysItself = true;
  auto pool = SceneObject::Create("pool");
  trail->object->SetParent(pool);
  pool->Transform()->SetPosition({50, 0, 0});
  world::Frames();
  EXPECT_EQ(trail->Points()[3].position, Vector3(0, 0, 3));

  world::Play(.38);
  EXPECT_GT(trail->Count(), 0) << "the last point fades 0.5 s after it was added";
  world::Play(.2);
  EXPECT_FALSE(trail);
}
