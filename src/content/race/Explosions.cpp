// Makes the explosions of missiles and other attacks, and those that tear a boss truck to pieces.
#include "content/effects/Effects.h"
#include "engine/render/Light.h"
#include "engine/storage/ResourceMaker.h"
#include "game/race/effects/EffectLight.h"
#include "game/race/effects/Explosion.h"
#include "game/race/setpieces/ExplosionDamage.h"

namespace content {

static Ref<Explosion> AddExplosion(SceneObject& object) {
  const Ref<Explosion> explosion = object.Add<Explosion>();
  explosion->m_ParticleSystemRoot = MakeEffect("explosion", &object);
  explosion->m_PlayOnEnable = false;
  explosion->m_Lifetime = 5;  // s
  return explosion;
}

// Adds a light that begins as a flash, and then glows like a fire.
static void AddExplosionLight(SceneObject& object) {
  const Ref<Light> light = SceneObject::Create("glow", &object)->Add<Light>();
  light->object->Transform()->SetLocalPosition({0, 2, 0});
  light->kind = Light::Kind::Lamp;
  light->range = 38;
  light->intensity = 2.6f;
  light->color = {1, .6f, .2f};
  // Seconds, and the share of the intensity.
  light->object->Add<EffectLight>()->strengthOverAge = Curve::Lines({{0, 1}, {.08f, 1}, {.3f, .24f}, {.55f, .14f}, {1.6f, 0}});
}

static Owned<SceneObject> MakeExplosion(const std::string&) {
  Owned<SceneObject> object = SceneObject::CreateTemplate("Explosion");
  object->Add<ExplosionDamage>();
  const Ref<Explosion> explosion = AddExplosion(*object);
  const Ref<SceneObject> particles = explosion->m_ParticleSystemRoot->object;

  // The flash is an object of its own, so that it can be kept in front of the smoke.
  const Ref<Transform> flash = MakeEffect("explosionFlash", particles)->object->Transform();
  flash->SetLocalPosition({0, 1.5f, 0});
  explosion->m_Flashes = {flash};
  explosion->m_FlashDistanceFudge = 3;

  const Ref<ParticleSystem> secondBurst = MakeEffect("explosionAfter", particles);
  secondBurst->object->Transform()->SetLocalPosition({1.6f, .8f, -1.2f});
  explosion->m_SubExplosions = {{.RootSystem = secondBurst, .Delay = .45f, .Probability = .6f}};

  AddExplosionLight(*object);
  return object;
}

// Makes one of the explosions that tear a boss truck to pieces. They are smaller than those of missiles, since several come
// together, right in front of the player.
static Owned<SceneObject> MakeTruckBurst(const std::string&) {
  Owned<SceneObject> object = SceneObject::CreateTemplate("TruckBurst");
  const Ref<Explosion> explosion = AddExplosion(*object);
  explosion->m_ParticleSystemRoot->object->Transform()->SetLocalScale(Vector3(.55f));
  return object;
}

static const ResourceMaker explosionMaker("Race/Explosion", &MakeExplosion);
static const ResourceMaker truckBurstMaker("Race/TruckBurst", &MakeTruckBurst);

}  // namespace content
