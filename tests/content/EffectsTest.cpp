#include "content/effects/Effects.h"
#include "tests/World.h"
using namespace content;

TEST(Effects, StayWithinTheirBudget) {
  constexpr float maxRate = 700;  // particles per second
  for (const std::string& name : EffectNames()) {
    float rate = 0;
    for (const ParticleSettings& layer : EffectNamed(name)) rate += layer.rate;
    EXPECT_LE(rate, maxRate) << name;
  }
}

TEST(Effects, CrashesThrowManySparksAtOnce) {
  const Ref<ParticleSystem> crash = MakeEffect("crashSparks");
  crash->Play();
  world::Frames(1);
  int sparks = 0;
  for (const Ref<ParticleSystem>& layer : crash->object->All<ParticleSystem>(Scope::Descendants)) sparks += layer->Count();
  EXPECT_GT(sparks, 250);
}

TEST(Effects, UnknownEffectsThrow) { EXPECT_THROW(MakeEffect("none such"), std::out_of_range); }

// ImpulseOf caches its results. A failed call must leave nothing in the cache, so the second call has to fail, too.
TEST(Effects, UnknownImpulsesThrowEachTime) {
  for (const char* call : {"first", "second"}) EXPECT_THROW(ImpulseOf("none such"), std::out_of_range) << call << " call";
}
