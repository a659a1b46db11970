#include <gtest/gtest.h>
#include "core/pooling/Pool.h"
#include "engine/render/Light.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/effects/EffectLight.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/effects/Explosion.h"
#include "game/race/track/TriggerActions.h"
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
  first->object->Transform()->SetLocalScale(Vector3(3));
  world::Play(5);
  EXPECT_EQ(effects.HowManyActive(), 0);
  ASSERT_TRUE(first);  // the instance is pooled for reuse
  for (int i = 0; i < 5; ++i)
    EXPECT_NEAR(effects.Spawn(explosionTemplate, {0, 0, 60}, Vector3Up)->object->Transform()->LocalScale().x, 1, 1e-4f);
}

TEST(Explosion, IsPlayedInPlaceIfItBelongsToTheLevel) {
  KovraAudio::AudioManager::Initialize();
  RaceBench bench;
  bench.AddRoad(400);
  bench.AddPlayer("civic");
  const Ref<Explosion> placed = Resources::Load<Explosion>("Race/Explosion")->object->Copy(bench.level->object)->Get<Explosion>();
  placed->object->SetActive(false);
  for (int time = 0; time < 2; ++time) {
    EXPECT_EQ(EffectsManager::Instance()->Spawn(placed, {0, 0, 60}, Vector3Up), placed);
    world::Play(1);
    EXPECT_TRUE(placed->IsPlaying());
    world::Play(4.2);
    ASSERT_TRUE(placed);
    EXPECT_FALSE(placed->object->IsSwitchedOn());
  }
  const Ref<TriggerExplosion> trigger = SceneObject::Create("trigger", bench.level->object)->Add<TriggerExplosion>();
  trigger->m_ExplosionTemplates = {placed};
  trigger->m_ExplosionScale = 2;
  for (int time = 0; time < 3; ++time) {
    trigger->Trigger();
    EXPECT_NEAR(placed->object->Transform()->LocalScale().x, 2, 1e-4f);
  }
  EXPECT_TRUE(Data_Audio::sounds().HelicopterMissileExplode()->IsPlaying());
}
