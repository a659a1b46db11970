// The equipment of a boss truck: the bombs that it throws, the fires after each hit, and its end.
#include "content/cars/BossTrim.h"
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/race/RaceShots.h"
#include "content/race/RaceTemplates.h"
#include "content/race/WreckPieces.h"
#include "content/tracks/MeshBuilder.h"
#include "core/Layers.h"
#include "engine/core/Static.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Lines.h"
#include "engine/render/Shapes.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/setpieces/TruckBossController.h"
#include "game/race/setpieces/TruckBossDamage.h"
#include "game/race/track/SmashableObject.h"

using namespace KovraEngine;
using namespace KovraEngine::Gameplay;

namespace content {

static constexpr uint32_t iron = 0x24272C, orange = 0xFF7A10, glow = 0xFF3010;
static constexpr float bombRadius = .62f;  // m, without its spikes

// Makes a ball with a burning belt and spikes all round.
static Owned<Mesh> MakeBombBody() {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  constexpr int sides = 16, rows = 10;
  const auto pointAt = [](int i, int row) {
    const float longitude = float(i) / sides * 2 * Pi, latitude = float(row) / rows * Pi;
    return Vector3(std::sin(latitude) * std::cos(longitude), std::cos(latitude), std::sin(latitude) * std::sin(longitude)) *
        bombRadius;
  };
  for (int row = 0; row < rows; ++row) {
    const bool isBelt = row == rows / 2 - 1 || row == rows / 2;
    const bool isRing = row == 2 || row == rows - 3;  // one above the belt, and one below it
    const Brush brush = isBelt ? Brush{glow, Surface::Glow} : Brush{isRing ? orange : iron};
    for (int i = 0; i < sides; ++i)
      builder.Quad(pointAt(i, row), pointAt(i + 1, row), pointAt(i + 1, row + 1), pointAt(i, row + 1), brush);
  }

  constexpr int spikes = 12;
  constexpr float goldenAngle = 2.39996f;  // radians; spreads the spikes evenly
  for (int i = 0; i < spikes; ++i) {
    const float y = 1 - 2 * (float(i) + .5f) / spikes, longitude = float(i) * goldenAngle, radius = std::sqrt(1 - y * y);
    const Vector3 outward(std::cos(longitude) * radius, y, std::sin(longitude) * radius);
    builder.Pipe(outward * (bombRadius * .95f), outward * (bombRadius * 1.32f), .07f, 6, {0xB8BEC6}, Ends::Closed);
  }
  return mesh;
}

// Adds a flash around the bomb, which makes it visible from afar.
static Ref<MeshRenderer> AddBombFlash(SceneObject& bomb) {
  static Static<Owned<Material>> flare;
  if (!flare) {
    flare = Material::Create("Flare");
    flare->SetVector("_Color", {5, .9f, .25f, 1});  // brighter than white, so that it glows
  }
  const Ref<MeshRenderer> flash = SceneObject::Create("flash", &bomb)->Add<MeshRenderer>();
  flash->mesh = SquareMesh();
  flash->castsShadow = false;
  flash->SetSharedMaterial(flare.get());
  flash->object->Transform()->SetLocalScale(Vector3(9));
  return flash;
}

static void AddBombTrail(SceneObject& bomb) {
  const Ref<TrailRenderer> trail = SceneObject::Create("trail", &bomb)->Add<TrailRenderer>();
  trail->SetSharedMaterial(GlowingLineMaterial());
  trail->startWidth = .5f;
  trail->endWidth = .05f;
  trail->life = .35f;
  trail->step = .5f;
  trail->startColor = Color::Hex(0xFF7020, .7f);
  trail->endColor = Color::Hex(0xFF2008, 0);
  trail->shine = 2.5f;
}

static Owned<SceneObject> MakeBomb(const std::string&) {
  Owned<SceneObject> bomb = SceneObject::CreateTemplate("TruckBomb");
  bomb->layer = Layers::EngineSmashable;  // cars report hits on this layer
  AddPiece(*bomb, "body", MakeBombBody());
  bomb->Add<SphereCollider>()->SetRadius(bombRadius * 1.1f);
  Ref<RigidBody> body = bomb->Add<RigidBody>();
  body->SetMass(.3f);
  body->SetInterpolated(true);
  bomb->Add<SmashableObject>();
  const Ref<MeshRenderer> flash = AddBombFlash(*bomb);
  AddBombTrail(*bomb);
  Ref<TruckBossProjectile> projectile = bomb->Add<TruckBossProjectile>();
  projectile->m_RigidBody = body;
  projectile->m_CollisionMask = LayerMasks::EngineRivalCar;  // explodes when it is knocked back at the truck
  projectile->explosionTemplate = Resources::Load<Explosion>("Race/Explosion");
  projectile->m_Flash = flash->object->Transform();
  projectile->m_Marker = Resources::Load<FormationAttackTargetMarker>("Race/AttackMarker")
                             ->object->Copy(bomb.get())
                             ->Get<FormationAttackTargetMarker>();
  return bomb;
}

// ---- the final explosion

// Makes one of the explosions that tear the truck to pieces. They are smaller than a missile's, since several come together, right
// in front of the player.
static Owned<SceneObject> MakeBurst(const std::string&) {
  Owned<SceneObject> burst = SceneObject::CreateTemplate("TruckBurst");
  Ref<Explosion> explosion = burst->Add<Explosion>();
  explosion->m_ParticleSystemRoot = MakeEffect("explosion", burst.get());
  explosion->m_ParticleSystemRoot->object->Transform()->SetLocalScale(Vector3(.55f));
  explosion->m_PlayOnEnable = false;
  explosion->m_Lifetime = 5;
  return burst;
}

// Makes the flying pieces of the truck, at their places on it.
static Owned<SceneObject> MakeDebris(const std::string&) {
  Owned<SceneObject> debris = SceneObject::CreateTemplate("TruckDebris");
  debris->Add<Debris>();
  const Brush armour{0x22252A}, plate{0x8E1512}, edge{orange}, rubber{0x101012}, rim{0x9AA0A8};
  for (int i = 0; i < 10; ++i) {  // plates in two rows, from the cab to the tail
    const Vector3 position(i % 2 ? 1.2f : -1.2f, .6f + .5f * float(i % 3), 3.5f - float(i));
    const Vector3 size(1 + .5f * float(i % 3), .12f, .9f + .35f * float(i % 4));
    AddDebrisPiece(*debris, "plate", position, size,
        [&](MeshBuilder& builder) { builder.Box(Vector3(0, -size.y / 2, 0), size, armour, plate); });
  }
  for (float axle : {4.f, -3.f, -4.f})
    for (float x : {-1.1f, 1.1f})
      AddDebrisPiece(*debris, "wheel", {x, 0, axle}, {.45f, 1.2f, 1.2f}, [&](MeshBuilder& builder) {
        builder.Pipe({-.22f, 0, 0}, {.22f, 0, 0}, .6f, 16, rubber, Ends::Closed);
        builder.Pipe({-.23f, 0, 0}, {.23f, 0, 0}, .34f, 12, rim, Ends::Closed);
      });
  AddDebrisPiece(*debris, "launcher", {0, 1.5f, -7}, {1.3f, 1.3f, 1}, [&](MeshBuilder& builder) {
    builder.Pipe({0, 0, -.5f}, {0, 0, .5f}, .62f, 14, armour, Ends::Closed);
    builder.Pipe({0, 0, -.56f}, {0, 0, -.4f}, .68f, 14, edge, Ends::Closed);
    builder.Pipe({0, 0, -.58f}, {0, 0, .52f}, .42f, 12, {glow, Surface::Glow}, Ends::Closed);
  });
  return debris;
}

// ---- the controller

// Adds fire and smoke to the truck's body, which appear as it loses health.
static void AddFires(TruckBossDamage& damage, Vector3 chimney) {
  constexpr float always = 1.1f;  // threshold above the full health, for effects that are always shown
  // health: fraction of the truck's health below which the effect is shown
  const auto addFire = [&](const char* effect, float health, Vector3 position, float size = 1) {
    const Ref<ParticleSystem> particles = MakeEffect(effect, damage.m_Body->object);
    particles->object->Transform()->SetLocalPosition(position);
    particles->object->Transform()->SetLocalEulerAngles({-90, 0, 0});
    particles->object->Transform()->SetLocalScale(Vector3(size));
    damage.m_Stages.push_back({health, particles});
  };
  for (float side : {-1.f, 1.f}) addFire("exhaust", always, chimney * Vector3(side, 1, 1), 3);
  addFire("truckSmoke", .8f, {.5f, 2.8f, -1});
  addFire("truckFire", .55f, {-.6f, 2.8f, -4.5f});
  addFire("truckSmoke", .55f, {-.6f, 3.2f, -5});
  addFire("truckFire", .3f, {.4f, 2.8f, 0});
}

void AddTruckBoss(SceneObject& object) {
  const Ref<TruckBossController> controller = object.Add<TruckBossController>();
  controller->m_ProjectileTemplate = Resources::Load<TruckBossProjectile>("Race/TruckBomb");
  // Other rivals start every 100 m. The truck starts between two of them, so that none hides it during its introduction.
  controller->m_AheadDistance = 155;
  controller->m_ProjectileDetonationTime = 1.3f;  // the time in which a player at full speed arrives from 100 m away
  controller->m_ProjectileDamage = 30;
  controller->m_ProjectileDamageRadius = 4.5f;  // m; small enough to keep one side of the road safe

  const Ref<TruckBossDamage> damage = object.Add<TruckBossDamage>();
  const Ref<SceneObject> body = SceneObject::Create("TruckBody", &object);
  damage->m_Body = body->Transform();
  BossTrim trim = MakeBossTrim();
  damage->m_Trim = AddPiece(*body, "trim", std::move(trim.mesh))->object;
  damage->m_Trim->SetActive(false);
  AddFires(*damage, trim.chimney);
  damage->m_Explosion = Resources::Load<Explosion>("Race/TruckBurst");
  damage->m_Bursts = {{0, 1, -3}, {.8f, 1.5f, 3}, {-.6f, 2, -6}, {0, 1.5f, 0}};  // places on the truck, one after the other
  damage->m_Debris = Resources::Load<Debris>("Race/TruckDebris");
  damage->m_LastBlow = AddTakedownShot(object, {.duration = 3.6f, .timeScale = .14f, .from = {-6.5f, 2.6f, -8}});
  damage->m_LastBlow->cameraPlacement = ScriptedSequence::CameraPlacement::AroundCar;
}

static const ResourceMaker bomb("Race/TruckBomb", &MakeBomb);
static const ResourceMaker burst("Race/TruckBurst", &MakeBurst);
static const ResourceMaker debris("Race/TruckDebris", &MakeDebris);
static const ResourceMaker truckBoss("Extras/TruckBossController", [](const std::string&) {
  Owned<SceneObject> object = SceneObject::CreateTemplate("TruckBossController");
  AddTruckBoss(*object);
  return object;
});

}  // namespace content
