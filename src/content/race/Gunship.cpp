// The helicopter that hunts the player, the order of its attacks, and its end.
#include <array>
#include "content/effects/Effects.h"
#include "content/race/Helicopters.h"
#include "content/race/Missiles.h"
#include "content/race/RaceShots.h"
#include "content/race/WreckPieces.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/animation/Animator.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/setpieces/BlackHawkAttackController.h"
#include "game/race/setpieces/BlackHawkDifficultyController.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/setpieces/BlackHawkSpawner.h"
#include "game/race/setpieces/ChopperFinaleEvents.h"
#include "game/race/setpieces/Debris.h"
#include "game/race/track/TriggerActions.h"
#include "game/race/track/Triggers.h"

using namespace KovraEngine;
using namespace KovraEngine::Gameplay;

namespace content {

// ---- templates

static Owned<SceneObject> MakeGunship(const std::string&) {
  Owned<SceneObject> object = SceneObject::CreateTemplate("Gunship");
  const auto [shape, mainRotor, tailRotor] = AddHelicopter(*object);
  shape->Transform()->SetLocalEulerAngles({0, 180, 0});  // flies backwards, to face the player
  Ref<BlackHawkAttackController> attack = object->Add<BlackHawkAttackController>();
  attack->m_ProjectileData.ProjectileTemplate = Resources::Load<BlackHawkMissile>("Race/GunshipMissile");
  attack->m_TargetMarkerTemplate = Resources::Load<FormationAttackTargetMarker>("Race/AttackMarker");
  for (float side : {-2.6f, 1.75f, 2.6f, -1.75f}) {  // fire in this order, so that both wings take part
    Ref<SceneObject> origin = SceneObject::Create("launch", shape);
    origin->Transform()->SetLocalPosition({side, -.55f, 1.4f});
    attack->m_LaunchData.push_back({origin->Transform(), AddLaunchFlare(*origin)});
  }
  object->Add<BlackHawkDifficultyController>();
  Ref<BlackHawk> helicopter = object->Add<BlackHawk>();
  helicopter->m_RotorMain = mainRotor;
  helicopter->m_RotorTail = tailRotor;
  helicopter->TrackingDistance = 52;                    // m ahead of the player
  helicopter->m_HoverHeight = 13;                       // m
  helicopter->m_LateralVariance.Distance = {11, 2, 6};  // m by which it moves to and fro: sideways, up, and along the road
  return object;
}

// Makes the gunship's wreck: cabin and tail burn, and the rotor flies on.
static Owned<SceneObject> MakeWreck(const std::string&) {
  Owned<SceneObject> wreck = SceneObject::CreateTemplate("GunshipWreck");
  const Ref<Debris> debris = wreck->Add<Debris>();
  debris->m_Out = {2, 7};
  debris->m_Up = {1, 8};
  const auto add = [&](const char* name, Vector3 position, Vector3 size, const std::function<void(MeshBuilder&)>& build) {
    const Ref<SceneObject> piece = AddDebrisPiece(*wreck, name, position, size, build);
    piece->Transform()->SetLocalEulerAngles({0, 180, 0});
    return piece;
  };
  const uint32_t burnt = 0x24201E, torn = 0x6A3014;
  const Brush burntMetal = Brush::Lacquer(burnt, {.roughness = .2f});
  // Hulls are lists of cross-sections from front to back, each with its z, the height of its middle, width, height and colour; see
  // HullSection.
  const Ref<SceneObject> cabin = add("cabin", {0, .4f, -2}, {2, 2.2f, 4.5f}, [&](MeshBuilder& builder) {
    builder.Hull({{3.2f, -.4f, .1f, .1f, burnt}, {2.2f, -.2f, 1.5f, 1.5f, burnt}, {.5f, 0, 1.9f, 2.2f, burnt},
        {-1.6f, .1f, 2.1f, 2.5f, burnt}, {-2, .1f, 1.6f, 1.9f, torn}, {-2.1f, .1f, .2f, .3f, torn}});
    for (float side : {-1.f, 1.f})
      builder.Beam({side * .9f, -.2f, -1}, {side * 2.5f, -.7f, -1.6f}, .26f, burntMetal);  // stumps of the wings
  });
  const Ref<SceneObject> tail = add("tail", {0, 1, 5}, {1, 1.4f, 7}, [&](MeshBuilder& builder) {
    builder.Hull({{3.4f, -.1f, .2f, .3f, torn}, {3.2f, -.1f, 1.4f, 1.6f, torn}, {1, 0, .8f, 1, burnt},
        {-3.6f, .2f, .35f, .45f, burnt}, {-3.7f, .2f, .05f, .05f, burnt}});
    builder.Beam({0, .2f, -2.9f}, {0, 2, -4}, .2f, burntMetal);  // fin
  });
  const auto addFire = [](const Ref<SceneObject>& piece, const char* effect, float size) {
    MakeEffect(effect, piece)->object->Transform()->SetLocalScale(Vector3(size));
  };
  addFire(cabin, "truckFire", 2.2f);
  addFire(cabin, "truckSmoke", 1.8f);
  addFire(tail, "truckFire", 1.3f);
  AddDebrisPhysics(*AddMainRotor(*wreck)->object, {9, .3f, 9});
  // Eight plates of different sizes, alternately left and right, from front to rear
  for (int i = 0; i < 8; ++i) {
    const Vector3 size(.5f + .3f * float(i % 3), .1f, .6f + .4f * float(i % 2));
    add("plate", {i % 2 ? 1.4f : -1.4f, .4f * float(i % 3), 3.f - float(i)}, size,
        [&](MeshBuilder& builder) { builder.Box(Vector3(0, -size.y / 2, 0), size, {i % 3 ? burnt : torn}); });
  }
  return wreck;
}

// ---- attacks

namespace {
// The gunship's attacks, which get harder in three steps. They hit both edges of the road, where cars without steering end up, and
// a growing part of its length. The middle stays free for players who look ahead.
struct AttackPlan {
  std::array<FormationAttackSequence, 3> attacks;
  FormationAttackDifficultySequence steps;

  explicit AttackPlan(bool isDeadly) {
    constexpr float left = 0, right = 1;  // edges of the road
    for (size_t i = 0; i < attacks.size(); ++i) {
      FormationAttackSequence& attack = attacks[i];
      const float interval = 5 - 1.3f * float(i);  // s; each step attacks more often than the one before
      attack.Formations = {{
          // Rows of targets along the road, each with a target at both edges
          .Rows = std::vector<std::vector<float>>(i + 1, {left, right}),
          .AllowColumnReversal = true,
          .AllowColumnInversion = true,
          .RowForwardSpacing = {16, 20},
          .FormationWidth = 18,
      }};
      attack.CanHarmPlayer = isDeadly;
      attack.AttackInterval = {interval * .5f, interval * .8f};
      attack.TargetLockTime = {1.4f, 2};
      attack.InitialDelay = 4;
      attack.LaunchBufferTime = .15f;  // the explosion still burns when a car arrives that has just lost speed at a wall
      attack.LaunchBufferTimeIncrement = 0;
      // m ahead of the player, about two seconds at full speed. Markers appear there with a delay of half a second, so a good
      // second is left to change lanes.
      attack.LeadDistance = 150;
      steps.Difficulties.push_back({&attack});
    }
    steps.DifficultyIntervals = {14, 18, 60};  // s
  }
  AttackPlan(const AttackPlan&) = delete;  // `steps` refers to `attacks`
};
}  // namespace

static Row<const FormationAttackDifficultySequence> Attacks(bool isDeadly) {
  static const AttackPlan deadly(true), harmless(false);
  return isDeadly ? &deadly.steps : &harmless.steps;
}

void AddGunship(SceneObject& level, const GunshipMissiles& missiles) {
  Ref<BlackHawkSpawner> spawner = SceneObject::Create("Gunship", &level)->Add<BlackHawkSpawner>();
  spawner->object->Transform()->SetLocalPosition({0, 30, 120});
  spawner->m_Template = Resources::Load<BlackHawk>("Race/Gunship");
  spawner->m_DifficultySequence = Attacks(/*isDeadly=*/missiles.damage > 0);
  spawner->m_DamageAmount = missiles.damage;
  spawner->m_DamageRadius = missiles.radius;
}

// Adds the gunship's end: 680 m before the finish, it flies further ahead of the player; 200 m later, it is shot down.
void AddGunshipFinale(SceneObject& level) {
  Ref<SceneObject> finale = SceneObject::Create("Finale", &level);
  Ref<ChopperFinaleEvents> events = finale->Add<ChopperFinaleEvents>();
  events->missileTemplate = Resources::Load<BlackHawkMissile>("Race/GunshipMissile");
  events->wreck = Resources::Load<Debris>("Race/GunshipWreck");
  events->shot = AddTakedownShot(*finale, {.duration = 5, .timeScale = .2f, .from = {-2.6f, .9f, -6}});
  // Replaces the curve that AddTakedownShot has made from timeScale: time is slow until the gunship is hit.
  events->shot->timeCurve = Curve::Lines({{0, .2f}, {.54f, .2f}, {.64f, .6f}, {1, 1}});
  events->shot->useAIControl = true;  // the player watches the gunship
  events->shot->keepsCarInPicture = false;
  events->shot->cameraFOVAdjust = 33;
  events->shot->LookOffset = {0, -5.5f, 0};  // keeps the road in the picture, whatever the sky looks like
  events->shot->LookOffsetCurve = Curve::Constant(1);
  events->shot->cameraFOVHijackCurve = Curve::Lines({{0, 0}, {.12f, 1}, {.8f, 1}, {1, 0}});
  finale->Add<Animator>()->SetController("chopperFinale");

  constexpr float retreatAt = -680, crashAt = -480;  // m from the finish
  const auto addTrigger = [&](float distance, Ref<Triggerable> triggerable) {
    Ref<DistanceTriggerer> trigger = SceneObject::Create("mark", finale)->Add<DistanceTriggerer>();
    trigger->m_Distance = distance;
    trigger->m_Triggerables = {triggerable};
  };
  Ref<BlackHawkTrackingTrigger> retreat = finale->Add<BlackHawkTrackingTrigger>();
  retreat->m_TrackingDistance = 88;
  addTrigger(retreatAt, retreat);
  Ref<TriggerAnimatorPlay> crash = finale->Add<TriggerAnimatorPlay>();
  crash->m_StateName = "Triggered";  // state of the animation chopperFinale.json in which the gunship explodes
  crash->m_CrossfadeDuration = 0;
  addTrigger(crashAt, crash);
}

static const ResourceMaker gunship("Race/Gunship", &MakeGunship);
static const ResourceMaker wreck("Race/GunshipWreck", &MakeWreck);

}  // namespace content
