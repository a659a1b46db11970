// Effects beside the road.
#include "engine/storage/Resources.h"
#include "game/race/effects/Explosion.h"
#include "game/race/effects/Hovering.h"
#include "game/race/effects/Shaker.h"
#include "game/race/track/RandomObjectSelector.h"
#include "game/race/track/SmashableObject.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

using namespace engine;

TEST(Hovering, MovesUpAndDown) {
  world::Make<Timers>();
  const Vector3 place(3, 5, 7);
  const Ref<Hovering> floating = world::Make<Hovering>();
  floating->object->Transform()->SetPosition(place);
  floating->hoverHeight = 2;
  float minHeight = Infinity, maxHeight = 0;
  for (int frame = 0; frame < 200; ++frame) {  // 4 s, almost two cycles
    world::Frames();
    const Vector3 position = floating->object->Transform()->Position();
    EXPECT_FLOAT_EQ(position.x, place.x) << "the object drifts away";
    minHeight = std::min(minHeight, position.y);
    maxHeight = std::max(maxHeight, position.y);
  }
  EXPECT_NEAR(minHeight, place.y, .05f);
  EXPECT_NEAR(maxHeight, place.y + floating->hoverHeight, .05f);
}

// Balloons rise from the ground, ever more slowly.
TEST(Hovering, CanRiseAtTheStart) {
  world::Make<Timers>();
  const Ref<Hovering> rising = world::Make<Hovering>();
  rising->rise = 100;  // m
  const auto height = [&] { return rising->object->Transform()->Position().y; };
  world::Frames();
  EXPECT_LT(height(), 2);
  world::Play(3);
  EXPECT_GT(height(), rising->rise / 2);
  world::Play(20);
  EXPECT_NEAR(height(), rising->rise, .2f);
}

TEST(Decoration, DoesNotAffectTheGamesRandomNumbers) {
  world::Make<Timers>();
  const RandomGenerator::State before = Random::Shared().GetState();
  const Ref<RandomObjectSelector> selector = world::Make<RandomObjectSelector>();
  selector->isDecoration = true;
  const Ref<SceneObject> choice = selector->object;
  for (const char* name : {"arch", "balloon"}) SceneObject::Create(name, choice)->Add<Hovering>();
  world::Make<Shaker>()->Shake(1);
  world::Make<Explosion>()->Play();
  world::Frames(3);
  EXPECT_EQ(std::ranges::count_if(choice->Children(), [](const auto& each) { return each->IsSwitchedOn(); }), 1);
  EXPECT_EQ(Random::Shared().GetState(), before);
}

static Ref<ParticleSystem> FindAsphaltDust() {
  for (const auto& system : SceneObject::AllInScenes<ParticleSystem>())
    if (system->object->name.starts_with("AsphaltDust")) return system;
  return nullptr;
}

TEST(DustEmitter, RaisesDustWhereItsObjectHitsTheGround) {
  const Vector3 placeOnGround(0, 0, 20);
  constexpr float height = 4;  // m, from which an object falls for 0.9 s
  RaceBench bench;
  const Ref<SceneObject> crate = Resources::Load<SceneObject>("Track/Things/crate")->Copy(bench.level->object);
  crate->Transform()->SetPosition(placeOnGround + Vector3Up * height);
  world::Frames(2);  // loose objects hang in their place until something wakes them
  crate->Get<SmashableObject>()->WakeRB(/*seconds=*/10);
  EXPECT_FALSE(FindAsphaltDust());

  world::Play(1.1);
  const Ref<ParticleSystem> dust = FindAsphaltDust();
  ASSERT_TRUE(dust);
  EXPECT_GT(dust->Count(), 5);
  EXPECT_LT(Distance(dust->object->Transform()->Position(), placeOnGround), 1.5f);
}
