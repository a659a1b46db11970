// The controller of the boss truck, with its fires and its end. The bombs are in TruckBomb.cpp.
#include "content/race/TruckBoss.h"
#include "content/cars/BossTrim.h"
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/race/Sequences.h"
#include "content/race/WreckPieces.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/setpieces/TruckBossController.h"
#include "game/race/setpieces/TruckBossDamage.h"

using namespace KovraEngine;

namespace content {

// ---- the pieces that fly apart when the truck is destroyed, at their places on it

static const Brush armor{0x22252A};

// Adds plates of different sizes in two rows, from the cab to the tail.
static void AddArmorPlates(SceneObject& debris) {
  const Brush red{0x8E1512};
  for (int i = 0; i < 10; ++i) {
    const Vector3 position(i % 2 ? 1.2f : -1.2f, .6f + .5f * float(i % 3), 3.5f - float(i));
    const Vector3 size(1 + .5f * float(i % 3), .12f, .9f + .35f * float(i % 4));
    AddDebrisPiece(debris, "plate", position, size, [&](MeshBuilder& builder) {
      builder.Box(/*base=*/{0, -size.y / 2, 0}, size, /*side=*/armor, /*top=*/red);
    });
  }
}

static void BuildTruckWheel(MeshBuilder& builder) {
  const Brush rubber{0x101012}, rim{0x9AA0A8};
  builder.Pipe({-.22f, 0, 0}, {.22f, 0, 0}, /*radius=*/.6f, /*sides=*/16, rubber, Ends::Closed);
  builder.Pipe({-.23f, 0, 0}, {.23f, 0, 0}, /*radius=*/.34f, /*sides=*/12, rim, Ends::Closed);
}

// Builds the tube from which the truck throws its bombs, with an orange edge and a glowing inside.
static void BuildLauncher(MeshBuilder& builder) {
  const Brush orange{0xFF7A10}, glow{0xFF3010, Surface::Glow};
  builder.Pipe({0, 0, -.5f}, {0, 0, .5f}, /*radius=*/.62f, /*sides=*/14, armor, Ends::Closed);
  builder.Pipe({0, 0, -.56f}, {0, 0, -.4f}, /*radius=*/.68f, /*sides=*/14, orange, Ends::Closed);
  builder.Pipe({0, 0, -.58f}, {0, 0, .52f}, /*radius=*/.42f, /*sides=*/12, glow, Ends::Closed);
}

static Owned<SceneObject> MakeTruckDebris(const std::string&) {
  Owned<SceneObject> debris = SceneObject::CreateTemplate("TruckDebris");
  debris->Add<Debris>();
  AddArmorPlates(*debris);
  for (float axleZ : {4.f, -3.f, -4.f})
    for (float x : {-1.1f, 1.1f}) AddDebrisPiece(*debris, "wheel", {x, 0, axleZ}, {.45f, 1.2f, 1.2f}, &BuildTruckWheel);
  AddDebrisPiece(*debris, "launcher", {0, 1.5f, -7}, {1.3f, 1.3f, 1}, &BuildLauncher);
  return debris;
}

static const ResourceMaker truckDebris("Race/TruckDebris", &MakeTruckDebris);

// ---- health

namespace {
struct TruckEffect {
  const char* name;
  Vector3 position;
  float size = 1;
};
}  // namespace

// Adds an effect to the truck's body. It is shown while the truck's health, from 0 to 1, is below this value.
static void AddDamageEffect(TruckBossDamage& damage, float health, const TruckEffect& effect) {
  const Ref<ParticleSystem> particles = MakeEffect(effect.name, damage.m_Body->object);
  particles->object->Transform()->SetLocalPosition(effect.position);
  particles->object->Transform()->SetLocalEulerAngles({-90, 0, 0});
  particles->object->Transform()->SetLocalScale(Vector3(effect.size));
  damage.m_Stages.push_back({health, particles});
}

static void AddDamageEffects(TruckBossDamage& damage, Vector3 rightChimney) {
  constexpr float always = 1.1f;  // above the full health of 1, so that the effect is always shown
  const Vector3 leftChimney(-rightChimney.x, rightChimney.y, rightChimney.z);
  for (const Vector3& chimney : {leftChimney, rightChimney})
    AddDamageEffect(damage, always, {.name = "exhaust", .position = chimney, .size = 3});
  AddDamageEffect(damage, .8f, {.name = "truckSmoke", .position = {.5f, 2.8f, -1}});
  AddDamageEffect(damage, .55f, {.name = "truckFire", .position = {-.6f, 2.8f, -4.5f}});
  AddDamageEffect(damage, .55f, {.name = "truckSmoke", .position = {-.6f, 3.2f, -5}});
  AddDamageEffect(damage, .3f, {.name = "truckFire", .position = {.4f, 2.8f, 0}});
}

// Adds the component that shows the truck's health, and its end in slow motion.
static void AddTruckDamage(SceneObject& object) {
  const Ref<TruckBossDamage> damage = object.Add<TruckBossDamage>();
  const Ref<SceneObject> body = SceneObject::Create("TruckBody", &object);
  damage->m_Body = body->Transform();
  BossTrim trim = MakeBossTrim();
  damage->m_Trim = AddPiece(*body, "trim", std::move(trim.mesh))->object;
  damage->m_Trim->SetActive(false);
  AddDamageEffects(*damage, trim.chimney);

  damage->m_Explosion = Resources::Load<Explosion>("Race/TruckBurst");
  damage->m_Bursts = {{0, 1, -3}, {.8f, 1.5f, 3}, {-.6f, 2, -6}, {0, 1.5f, 0}};
  damage->m_Debris = Resources::Load<Debris>("Race/TruckDebris");
  damage->m_LastBlow = AddBossEndShot(object,
      {
          .duration = 3.6f,
          .timeScale = Curve::Lines({{0, .14f}, {.7f, .14f}, {1, 1}}),
          .from = {-6.5f, 2.6f, -8},
          .lookOffset = {0, 2.6f, 0},  // the wreck flies below the banner that announces the takedown
      });
  damage->m_LastBlow->cameraPlacement = ScriptedSequence::CameraPlacement::AroundCar;
  damage->m_LastBlow->keepsCarInPicture = true;
}

// ---- the controller

void AddTruckBoss(SceneObject& object) {
  const Ref<TruckBossController> controller = object.Add<TruckBossController>();
  controller->m_ProjectileTemplate = Resources::Load<TruckBossProjectile>("Race/TruckBomb");
  // Other rivals start every 100 m. The truck starts between two of them, so that none hides it during its introduction.
  controller->m_AheadDistance = 155;
  controller->m_ProjectileDetonationTime = 1.3f;  // the time in which a player at full speed arrives from 100 m away
  controller->m_ProjectileDamage = 30;
  controller->m_ProjectileDamageRadius = 4.5f;  // m; small enough to keep one side of the road safe
  AddTruckDamage(object);
}

static const ResourceMaker truckBossController("Extras/TruckBossController", [](const std::string&) {
  Owned<SceneObject> object = SceneObject::CreateTemplate("TruckBossController");
  AddTruckBoss(*object);
  return object;
});

}  // namespace content
