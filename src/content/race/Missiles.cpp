// Projectiles of attackers, as resources: missiles, the explosion at their end, and the ring on the road that marks their target.
#include "content/race/Missiles.h"
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/core/Static.h"
#include "engine/render/Light.h"
#include "engine/render/Shapes.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/effects/EffectLight.h"
#include "game/race/setpieces/BlackHawkMissileOld.h"
#include "game/race/setpieces/ExplosionDamage.h"
#include "game/race/setpieces/FormationAttackTargetMarker.h"
#include "game/race/setpieces/TurretGroup.h"

using namespace KovraEngine;
using namespace KovraEngine::Gameplay;

namespace content {

// Adds the flash as an object of its own, so that it can be kept in front of the smoke.
static Ref<Transform> AddFlash(SceneObject& explosion) {
  const Ref<ParticleSystem> flash = MakeEffect("explosionFlash", &explosion);
  flash->object->Transform()->SetLocalPosition({0, 1.5f, 0});
  return flash->object->Transform();
}

// Adds a second, smaller burst beside the first one.
static Ref<ParticleSystem> AddSecondBurst(SceneObject& explosion) {
  const Ref<ParticleSystem> burst = MakeEffect("explosionAfter", &explosion);
  burst->object->Transform()->SetLocalPosition({1.6f, .8f, -1.2f});
  return burst;
}

static Owned<SceneObject> MakeExplosion(const std::string& path) {
  Owned<SceneObject> object = SceneObject::CreateTemplate(BaseName(path));
  object->Add<ExplosionDamage>();
  Ref<Explosion> explosion = object->Add<Explosion>();
  explosion->m_ParticleSystemRoot = MakeEffect("explosion", object.get());
  explosion->m_PlayOnEnable = false;
  explosion->m_Lifetime = 5;  // s
  explosion->m_Flashes = {AddFlash(*explosion->m_ParticleSystemRoot->object)};
  explosion->m_FlashDistanceFudge = 3;  // moves the flash this many m towards the viewer, out of the smoke
  explosion->m_SubExplosions = {
      {.RootSystem = AddSecondBurst(*explosion->m_ParticleSystemRoot->object), .Delay = .45f, .Probability = .6f}};
  const Ref<Light> glow = SceneObject::Create("glow", object.get())->Add<Light>();
  glow->kind = Light::Kind::Lamp;
  glow->range = 38;
  glow->intensity = 2.6f;
  glow->color = {1, .6f, .2f};
  glow->object->Transform()->SetLocalPosition({0, 2, 0});
  // The light begins as a flash, and then glows like a fire.
  glow->object->Add<EffectLight>()->strengthOverAge = Curve::Lines({{0, 1}, {.08f, 1}, {.3f, .24f}, {.55f, .14f}, {1.6f, 0}});
  return object;
}

static void AddMissileBody(SceneObject& object) {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  builder.Pipe({0, 0, -.9f}, {0, 0, .7f}, .13f, 8, Brush::Lacquer(0xD8DCE0, {.roughness = .4f}), Ends::Closed);
  builder.Pipe({0, 0, .7f}, {0, 0, 1.05f}, .08f, 8, Brush::Lacquer(0xD02020, {.roughness = .4f}), Ends::Closed);
  const Brush dark{0x1C2026};
  for (float side : {-1.f, 1.f}) {
    builder.Beam({side * .1f, 0, -.7f}, {side * .4f, 0, -.85f}, .05f, dark);
    builder.Beam({0, side * .1f, -.7f}, {0, side * .4f, -.85f}, .05f, dark);
  }
  AddPiece(object, "body", std::move(mesh));
}

// Adds a flame at a missile's tail, and returns the trail behind it.
static Ref<TrailRenderer> AddMissileTrail(SceneObject& object) {
  Ref<TrailRenderer> trail = SceneObject::Create("trail", &object)->Add<TrailRenderer>();
  trail->SetSharedMaterial(GlowingLineMaterial());
  trail->startWidth = .1f;
  trail->endWidth = .7f;
  trail->life = .5f;
  trail->step = 1;
  trail->startColor = Color::Hex(0xFFB060, .1f);
  trail->endColor = Color::Hex(0xFF7020);
  trail->shine = 3;
  Ref<ParticleSystem> flame = MakeEffect("exhaust", &object);
  flame->object->Transform()->SetLocalPosition({0, 0, -.95f});
  flame->object->Transform()->SetLocalEulerAngles({0, 180, 0});
  flame->object->Transform()->SetLocalScale(Vector3(2.4f));
  flame->Play();
  return trail;
}

template <class T> static Owned<SceneObject> MakeMissile(const std::string& path) {
  Owned<SceneObject> object = SceneObject::CreateTemplate(BaseName(path));
  Ref<BlackHawkMissile> missile = object->Add<T>();
  missile->m_ExplosionEffects = {Resources::Load<Explosion>("Race/Explosion")};
  missile->m_CameraShakeImpulse = ImpulseOf("missile");
  missile->m_ShakeMultiplier = 5;  // strength of the camera shake by turret missiles, which don't use the impulse
  AddMissileBody(*object);
  missile->m_Trail = AddMissileTrail(*object);
  return object;
}

// Makes the missile of the pursuit helicopter, which does no damage. It has a class of its own.
static Owned<SceneObject> MakePursuitMissile(const std::string&) {
  Owned<SceneObject> object = SceneObject::CreateTemplate("PursuitMissile");
  Ref<BlackHawkMissileOld> missile = object->Add<BlackHawkMissileOld>();
  AddMissileBody(*object);
  missile->missileTrail = AddMissileTrail(*object);
  missile->missileTrail->object->SetActive(false);  // hidden until the launch, so that the trail begins there
  return object;
}

// Makes a ring of light on the road, below a column of light that is visible from afar.
static Owned<SceneObject> MakeMarker(const std::string&) {
  static Static<Owned<Material>> ringMaterial, columnMaterial;
  if (!ringMaterial) {
    ringMaterial = Material::Create("AttackMarker");
    columnMaterial = Material::Create("AttackMarker");
    columnMaterial->EnableKeyword("STANDS");
  }
  Owned<SceneObject> object = SceneObject::CreateTemplate("AttackMarker");
  Ref<SceneObject> ring = SceneObject::Create("ring", object.get());
  ring->Transform()->SetLocalPosition({0, .15f, 0});
  ring->Transform()->SetLocalEulerAngles({90, 0, 0});
  Ref<MeshRenderer> renderer = ring->Add<MeshRenderer>();
  renderer->mesh = SquareMesh();
  renderer->castsShadow = false;
  renderer->SetSharedMaterial(ringMaterial.get());
  const Ref<FormationAttackTargetMarker> marker = object->Add<FormationAttackTargetMarker>();
  marker->m_Ring = renderer;
  // The column of light. The marker turns the pointer, and the column with it, towards the player.
  marker->m_Pointer = SceneObject::Create("pointer", object.get())->Transform();
  const Ref<MeshRenderer> column = SceneObject::Create("column", marker->m_Pointer->object)->Add<MeshRenderer>();
  column->object->Transform()->SetLocalEulerAngles({0, 180, 0});
  column->mesh = SquareMesh();
  column->castsShadow = false;
  column->SetSharedMaterial(columnMaterial.get());
  marker->m_Curtain = column;
  return object;
}

Ref<BlackHawkMissileLaunchEffect> AddLaunchFlare(SceneObject& muzzle) {
  static Static<Owned<Material>> flare;
  if (!flare) {
    flare = Material::Create("Flare");
    flare->SetVector("_Color", {4, 2.4f, 1, 1});
  }
  Ref<MeshRenderer> light = SceneObject::Create("flare", &muzzle)->Add<MeshRenderer>();
  light->mesh = SquareMesh();
  light->castsShadow = false;
  light->SetSharedMaterial(flare.get());
  light->object->Transform()->SetLocalScale(Vector3(6));
  Ref<BlackHawkMissileLaunchEffect> effect = muzzle.Add<BlackHawkMissileLaunchEffect>();
  effect->m_Flare = light->object->Transform();
  return effect;
}

static const ResourceMaker explosion("Race/Explosion", &MakeExplosion);
static const ResourceMaker gunshipMissile("Race/GunshipMissile", &MakeMissile<BlackHawkMissile>);
static const ResourceMaker turretMissile("Race/TurretMissile", &MakeMissile<TurretMissile>);
static const ResourceMaker pursuitMissile("Race/PursuitMissile", &MakePursuitMissile);
static const ResourceMaker marker("Race/AttackMarker", &MakeMarker);

}  // namespace content
