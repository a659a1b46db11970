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
  trail->grows = false;
  trail->destroysItself = true;
  trail->object->SetParent(SceneObject::Create("pool"));  // as if its car had gone back to a pool
  world::Play(.4);
  EXPECT_GT(trail->Count(), 0);
  world::Play(.2);
  EXPECT_FALSE(trail);
}
