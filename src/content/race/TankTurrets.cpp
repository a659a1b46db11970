// Turrets for the tanks of a convoy: a cannon that fires after a countdown, or a box of rockets. Lengths are in m: x to the right,
// y up, z forward. The origin of both turrets is where they stand on the tank.
#include "content/race/TankTurrets.h"
#include "content/cars/ModelPieces.h"
#include "content/effects/Effects.h"
#include "content/race/Missiles.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/storage/Resources.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/setpieces/TankCannonTurret.h"
#include "game/race/setpieces/TankRocketTurret.h"
#include "game/race/track/RandomObjectSelector.h"

using namespace KovraEngine;
using namespace KovraEngine::Gameplay;

namespace content {

static const Brush olive = Brush::Lacquer(0x566038, {.roughness = .5f});
static const Brush dark = Brush::Lacquer(0x20241C, {.roughness = .4f});
static const Brush warning{0xFF3A10, Surface::Glow};

static Ref<SceneObject> AddMuzzle(SceneObject& parent, Vector3 position) {
  const Ref<SceneObject> muzzle = SceneObject::Create("muzzle", &parent);
  muzzle->Transform()->SetLocalPosition(position);
  return muzzle;
}

static Ref<ParticleSystem> AddSmoke(SceneObject& muzzle) {
  const Ref<ParticleSystem> smoke = MakeEffect("rockDust", &muzzle);  // the dust of rocks also looks right for a cannon
  smoke->object->Transform()->SetLocalScale(Vector3(.3f));
  return smoke;
}

// ---- the cannon

// Makes the part that turns with the turret: its base and body, with a hatch and a lamp on the roof.
static Owned<Mesh> MakeCannonHead() {
  constexpr float bodyY = .12f, bodyHeight = .62f, roofY = bodyY + bodyHeight;
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  builder.Column(Vector3(0), /*bottomRadius=*/1.05f, /*topRadius=*/.95f, /*height=*/.16f, /*sides=*/12, dark);
  builder.Box({0, bodyY, -.15f}, {1.7f, bodyHeight, 2.1f}, olive);
  builder.Box({.35f, roofY, -.3f}, {.6f, .16f, .6f}, dark);
  builder.Box({-.5f, roofY, -.5f}, {.16f, .2f, .16f}, warning);
  return mesh;
}

// Makes the barrel, from its mount to the muzzle brake. Its origin is the axis about which it tilts.
static Owned<Mesh> MakeCannonBarrel() {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  builder.Box({0, -.22f, .1f}, {.6f, .44f, .4f}, dark);
  builder.Pipe({0, 0, .2f}, {0, 0, 2.9f}, /*radius=*/.11f, /*sides=*/10, olive, Ends::Closed);
  builder.Pipe({0, 0, 2.7f}, {0, 0, 3.05f}, /*radius=*/.17f, /*sides=*/10, dark, Ends::Closed);
  return mesh;
}

static void AddCannon(SceneObject& turret) {
  AddPiece(turret, "head", MakeCannonHead());
  const Ref<SceneObject> barrel = SceneObject::Create("barrel", &turret);
  barrel->Transform()->SetLocalPosition({0, .42f, .8f});
  AddPiece(*barrel, "tube", MakeCannonBarrel());
  const Ref<SceneObject> muzzle = AddMuzzle(*barrel, {0, 0, 3.1f});  // just ahead of the muzzle brake

  const Ref<TankCannonTurret> cannon = turret.Add<TankCannonTurret>();
  cannon->m_BarrelPivot = barrel->Transform();
  cannon->m_BarrelRotationSpeed = 110;
  cannon->m_Muzzle = muzzle->Transform();
  cannon->m_LaunchEffect = AddLaunchFlare(*muzzle);
  cannon->m_SmokeEmitter = AddSmoke(*muzzle);
  cannon->m_SmokeParticleCount = 8;
  cannon->m_MissileProjectile = Resources::Load<BlackHawkMissile>("Race/GunshipMissile");
  cannon->m_MissileDamage = 60;
  cannon->m_MissileDamageRadius = 3.4f;
}

// ---- the box of rockets, with tubes in four columns and two rows

static constexpr float outerTubeX = .7f, innerTubeX = .23f;
static constexpr float lowerTubeY = .7f, upperTubeY = 1.1f;

// Makes a box on a foot. The tips of rockets glow in its tubes.
static Owned<Mesh> MakeRocketBox() {
  Owned<Mesh> mesh(new Mesh);
  MeshBuilder builder(*mesh);
  builder.Column(Vector3(0), /*bottomRadius=*/.8f, /*topRadius=*/.7f, /*height=*/.3f, /*sides=*/12, dark);
  builder.Box({0, .2f, 0}, {.9f, .5f, 1.1f}, dark);
  builder.Box({0, .5f, 0}, {1.9f, .8f, 1.7f}, olive);
  for (float x : {-outerTubeX, -innerTubeX, innerTubeX, outerTubeX})
    for (float y : {lowerTubeY, upperTubeY}) {
      builder.Pipe({x, y, .8f}, {x, y, .9f}, /*radius=*/.16f, /*sides=*/10, dark, Ends::Closed);
      builder.Pipe({x, y, .86f}, {x, y, .92f}, /*radius=*/.09f, /*sides=*/8, warning, Ends::Closed);
    }
  return mesh;
}

// Returns the attack of a rocket box: a single salvo, at one of two arrangements of targets.
static FormationAttackSequence RocketSalvo() {
  // Rows list positions across the road, from 0 at the left edge to 1 at the right one. All targets are on the left, since half of
  // the attacks are mirrored.
  const FormationAttackFormation single{
      .Rows = {{.05f}, {.38f}, {.2f}},
      .AllowColumnReversal = true,
      .AllowColumnInversion = true,
      .RowForwardSpacing = {12, 16},
      .FormationWidth = 18,
  };
  FormationAttackFormation pairs = single;
  pairs.Rows = {{0, .3f}, {.1f, .38f}};
  pairs.RowForwardSpacing = {14, 18};
  FormationAttackSequence sequence;
  sequence.Formations = {single, pairs};
  sequence.Repeats = 0;
  sequence.TargetLockTime = {1.2f, 1.7f};
  sequence.LeadDistance = 85;
  return sequence;
}

static void AddRockets(SceneObject& turret) {
  static const FormationAttackSequence salvo = RocketSalvo();  // the controller keeps a pointer to it
  constexpr float muzzleY = .9f;                               // between the two rows of tubes, which share their muzzles
  AddPiece(turret, "box", MakeRocketBox());
  const Ref<TankRocketAttackController> attack = turret.Add<TankRocketAttackController>();
  attack->AttackSequences = {&salvo};
  attack->TargetPlayerIfIdle = false;
  attack->m_TargetMarkerTemplate = Resources::Load<FormationAttackTargetMarker>("Race/AttackMarker");
  attack->m_ProjectileData = {.ProjectileTemplate = Resources::Load<BlackHawkMissile>("Race/GunshipMissile"),
      .Damage = 55,
      .DamageRadius = 2.6f,
      .TravelTime = 1.2f};
  for (float x : {-outerTubeX, outerTubeX, -innerTubeX, innerTubeX}) {  // in the order in which they fire
    const Ref<SceneObject> muzzle = AddMuzzle(turret, {x, muzzleY, 1});
    attack->m_LaunchData.push_back({muzzle->Transform(), AddLaunchFlare(*muzzle)});
  }
  attack->m_SmokeEmitter = AddSmoke(turret);
  attack->m_SmokeParticlesPerLaunch = 6;
  turret.Add<TankRocketTurret>();
}

void AddTankTurrets(SceneObject& vehicle, Vector3 deck) {
  const Ref<SceneObject> turrets = SceneObject::Create("turrets", &vehicle);
  turrets->Transform()->SetLocalPosition(deck);
  turrets->Add<RandomObjectSelector>();  // shows either the cannon or the rockets
  AddCannon(*SceneObject::Create("cannon", turrets));
  AddRockets(*SceneObject::Create("rockets", turrets));
}

}  // namespace content
