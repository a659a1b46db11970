// Explosions, their light, and triggers that cause them.
#include <gtest/gtest.h>
#include "core/pooling/Pool.h"
#include "engine/render/Light.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/effects/EffectLight.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/effects/Explosion.h"
#include "game/race/effects/ExposureEffect.h"
#include "game/race/track/TriggerExplosion.h"
#include "tests/World.h"
#include "tests/race/RaceBench.h"

using namespace engine;

TEST(Explosion, ComesFromThePoolAndItsLightFades) {
  RaceBench bench;
  bench.AddRoad(400);
  bench.AddPlayer("civic");
  const Ref<Explosion> explosionTemplate = Resources::Load<Explosion>("Race/Explosion");
  EffectsManager& effects = *EffectsManager::Instance();
  Ref<Explosion> first = effects.Spawn(explosionTemplate, {0, 0, 60}, Vector3Up);
  ASSERT_TRUE(first);
  EXPECT_TRUE(Norv::Pooling::PooledInstance::IsPooled(first->object));
  const Ref<Light> glow = first->object->Get<EffectLight>(Scope::Descendants)->object->Get<Light>();
  world::Play(.06);
  const float flash = glow->intensity;
  EXPECT_GT(flash, 1);
  EXPECT_GT(first->m_ParticleSystemRoot->Count(), 0) << "the explosion has no particles";
  world::Play(.4);
  EXPECT_LT(glow->intensity, flash / 2);
  world::Play(5);  // waits until the explosion has ended
  EXPECT_EQ(effects.HowManyActive(), 0);
  EXPECT_TRUE(first) << "the instance isn't kept for reuse";
}

TEST(Explosion, IsReusedInItsOriginalSize) {
  RaceBench bench;
  bench.AddRoad(400);
  bench.AddPlayer("civic");
  const Ref<Explosion> explosionTemplate = Resources::Load<Explosion>("Race/Explosion");
  EffectsManager& effects = *EffectsManager::Instance();
  const auto spawn = [&] { return effects.Spawn(explosionTemplate, {0, 0, 60}, Vector3Up)->object->Transform(); };
  spawn()->SetLocalScale(Vector3(3));
  world::Play(6);
  constexpr int moreThanPooled = 5;
  for (int i = 0; i < moreThanPooled; ++i) EXPECT_NEAR(spawn()->LocalScale().x, 1, 1e-4f);
}

TEST(Explosion, DazzlesOnlyIfItIsNearAndInView) {
  RaceBench bench;
  bench.AddRoad(400);
  bench.AddPlayer("civic");
  const Ref<ExposureEffect> exposure = Camera::Main()->object->Get<ExposureEffect>();
  const Ref<Explosion> explosionTemplate = Resources::Load<Explosion>("Race/Explosion");
  for (const auto& [ahead, dazzles] : {std::pair(15.f, true), {200.f, false}, {-15.f, false}, {-200.f, false}}) {  // m
    const Transform& eye = *Camera::Main()->object->Transform();
    EffectsManager::Instance()->Spawn(explosionTemplate, eye.Position() + eye.Forward() * ahead, Vector3Up);
    EXPECT_EQ(exposure->State() != ExposureEffect::FadeState::None, dazzles) << ahead;
    exposure->Clear();
  }
}

namespace {
// A race whose level contains an explosion.
struct LevelWithExplosion : RaceBench {
  Ref<Explosion> placed = Resources::Load<Explosion>("Race/Explosion")->object->Copy(level->object)->Get<Explosion>();
  LevelWithExplosion() {
    placed->object->SetActive(false);
    AddRoad(400);
    AddPlayer("civic");
  }
};
}  // namespace

TEST(Explosion, IsPlayedInPlaceIfItBelongsToTheLevel) {
  const LevelWithExplosion bench;
  const Ref<Explosion>& placed = bench.placed;
  for (int round = 0; round < 2; ++round) {
    EXPECT_EQ(EffectsManager::Instance()->Spawn(placed, {0, 0, 60}, Vector3Up), placed);
    world::Play(1);
    EXPECT_TRUE(placed->IsPlaying());
    world::Play(4.2);  // longer than the explosion's lifetime
    ASSERT_TRUE(placed);
    EXPECT_FALSE(placed->object->IsSwitchedOn());
  }
}

TEST(Explosion, CanBeTriggeredInAnotherSize) {
  KovraAudio::AudioManager::Initialize();
  const LevelWithExplosion bench;
  const Ref<TriggerExplosion> trigger = SceneObject::Create("trigger", bench.level->object)->Add<TriggerExplosion>();
  trigger->m_ExplosionTemplates = {bench.placed};
  trigger->m_ExplosionScale = 2;
  for (int round = 0; round < 3; ++round) {
    trigger->Trigger();
    EXPECT_NEAR(bench.placed->object->Transform()->LocalScale().x, 2, 1e-4f) << "the scale is applied repeatedly";
  }
  EXPECT_TRUE(Data_Audio::sounds().HelicopterMissileExplode()->IsPlaying());
}
