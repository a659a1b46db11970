#include "content/effects/Effects.h"
#include "tests/World.h"
using namespace content;

TEST(Effects, StayWithinTheirBudget) {
  for (const std::string& name : EffectNames()) {
    float rate = 0;
    for (const ParticleSettings& settings : EffectNamed(name)) rate += settings.rate;
    EXPECT_LE(rate, 700) << name;
  }
  Ref<ParticleSystem> crash = MakeEffect("crashSparks");
  crash->Play();
  world::Frames();
  int living = 0;
  for (auto& layer : crash->object->All<ParticleSystem>(Scope::Descendants)) living += layer->Count();
  EXPECT_GT(living, 250);
  EXPECT_THROW(MakeEffect("none such"), std::out_of_range);
}
