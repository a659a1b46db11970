// Birds that fly up and objects that fly off when a car passes.
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/RigidBody.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/SDKTriggeredEmitter.h"
#include "game/race/track/SmashableObject.h"
#include "tests/World.h"

using namespace engine;

namespace {
// An emitter with its gate at z = 0, which the driver passes in the direction of z.
struct TriggeredEmitter : testing::Test {
  const Ref<SDKTriggeredEmitter> emitter = world::Make<SDKTriggeredEmitter>();
  const Ref<Transform> driver = SceneObject::Create("driver")->Transform();

  TriggeredEmitter() {
    emitter->driver = driver;
    emitter->particleSystemTemplates = {Resources::Load<SceneObject>("Track/Birds/gulls")};
    emitter->emitCount = 10;
    emitter->rigidBodyTemplates = {Resources::Load<SceneObject>("Track/Things/crate")};
    emitter->numTemplatesToLaunch = 2;
  }
  void DriveTo(float z) {
    driver->SetPosition({3, 0, z});
    world::Frames();
  }
  static int FlyingCrates() {
    const auto isFlying = [](const Ref<SmashableObject>& crate) {
      return Magnitude(crate->object->Get<RigidBody>()->Velocity()) > 3;
    };
    return int(std::ranges::count_if(SceneObject::AllInScenes<SmashableObject>(), isFlying));
  }
};
}  // namespace

TEST_F(TriggeredEmitter, EmitsOnlyTheFirstTimeTheDriverPasses) {
  for (const float z : {-5.f, 5.f, -5.f, 5.f}) DriveTo(z);
  EXPECT_EQ(FlyingCrates(), emitter->numTemplatesToLaunch);
  EXPECT_EQ(emitter->object->Get<ParticleSystem>(Scope::Descendants)->Count(), emitter->emitCount);
}

// Track pieces are created before they are moved to their place, so the driver can be beyond the gate at first.
TEST_F(TriggeredEmitter, IgnoresADriverWhoHasNotPassedTheGate) {
  DriveTo(50);
  DriveTo(51);
  EXPECT_EQ(FlyingCrates(), 0);
}

// Launched objects can hit cars, so the same race must launch them in the same way.
TEST_F(TriggeredEmitter, LaunchesObjectsReproducibly) {
  emitter->numTemplatesToLaunch = 1;
  const auto launchVelocity = [&] {
    Random::Seed(5);
    emitter->Emit();
    return SceneObject::AllInScenes<SmashableObject>().back()->object->Get<RigidBody>()->Velocity();
  };
  const Vector3 first = launchVelocity();
  EXPECT_GT(Magnitude(first), 3);
  EXPECT_EQ(launchVelocity(), first);
}
