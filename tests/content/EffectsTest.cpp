#include "content/effects/Effects.h"
#include "tests/World.h"
using namespace content;

TEST(Effects, StayWithinTheirBudget) {
  constexpr float maxRate = 700;  // particles a second
  for (const std::string& name : EffectNames()) {
    float rate = 0;
    for (const ParticleSettings& settings : EffectNamed(name)) rate += settings.rate;
    EXPECT_LE(rate, maxRate) << name;
  }
}

TEST(Effects, CrashesThrowManySparksAtOnce) {
  const Ref<ParticleSystem> crash = MakeEffect("crashSparks");
  crash->Play();
  world::Frames();
  int particles = 0;
  for (auto& layer : crash->object->All<ParticleSystem>(Scope::Descendants)) particles += layer->Count();
  constexpr int many = 250;
  EXPECT_GT(particles, many);
}

TEST(Effects, UnknownNamesThrow) {
  EXPECT_THROW(MakeEffect("none such"), std::out_of_range);
  // Calls ImpulseOf twice, since it caches its results: a failed call must leave nothing in the cache.
  for (int call = 0; call < 2; ++call) EXPECT_THROW(ImpulseOf("none such"), std::out_of_range) << "call " << call;
}
