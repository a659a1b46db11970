// The end of the gunship that hunts the player: it is shot down shortly before the finish, and its burning wreck falls on the road.
#include "content/effects/Effects.h"
#include "content/race/HelicopterModel.h"
#include "content/race/Helicopters.h"
#include "content/race/Sequences.h"
#include "content/race/WreckPieces.h"
#include "content/tracks/MeshBuilder.h"
#include "engine/animation/Animator.h"
#include "engine/storage/ResourceMaker.h"
#include "engine/storage/Resources.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/setpieces/BlackHawkSpawner.h"
#include "game/race/setpieces/ChopperFinaleEvents.h"
#include "game/race/setpieces/Debris.h"
#include "game/race/track/TriggerActions.h"
#include "game/race/track/Triggers.h"

using namespace KovraEngine;

namespace content {

// ---- the wreck

static constexpr uint32_t burnt = 0x24201E, torn = 0x6A3014;

static void BuildCabin(MeshBuilder& builder) {
  builder.Hull({
      {.z = 3.2f, .y = -.4f, .width = .1f, .height = .1f, .color = burnt},  // nose
      {.z = 2.2f, .y = -.2f, .width = 1.5f, .height = 1.5f, .color = burnt},
      {.z = .5f, .y = 0, .width = 1.9f, .height = 2.2f, .color = burnt},
      {.z = -1.6f, .y = .1f, .width = 2.1f, .height = 2.5f, .color = burnt},
      {.z = -2, .y = .1f, .width = 1.6f, .height = 1.9f, .color = torn},  // where the tail has broken off
      {.z = -2.1f, .y = .1f, .width = .2f, .height = .3f, .color = torn},
  });
  const Brush metal = Brush::Lacquer(burnt, {.roughness = .2f});
  for (float side : {-1.f, 1.f})  // stumps of the wings
    builder.Beam({side * .9f, -.2f, -1}, {side * 2.5f, -.7f, -1.6f}, /*thickness=*/.26f, metal);
}

static void BuildTail(MeshBuilder& builder) {
  builder.Hull({
      {.z = 3.4f, .y = -.1f, .width = .2f, .height = .3f, .color = torn},  // where the cabin has broken off
      {.z = 3.2f, .y = -.1f, .width = 1.4f, .height = 1.6f, .color = torn},
      {.z = 1, .y = 0, .width = .8f, .height = 1, .color = burnt},
      {.z = -3.6f, .y = .2f, .width = .35f, .height = .45f, .color = burnt},
      {.z = -3.7f, .y = .2f, .width = .05f, .height = .05f, .color = burnt},
  });
  const Brush metal = Brush::Lacquer(burnt, {.roughness = .2f});
  builder.Beam({0, .2f, -2.9f}, {0, 2, -4}, /*thickness=*/.2f, metal);  // fin
}

// Adds a piece of the wreck, rotated by 180 degrees because the gunship flies backwards.
static Ref<SceneObject> AddGunshipPiece(
    SceneObject& wreck, const char* name, Vector3 position, Vector3 size, const std::function<void(MeshBuilder&)>& build) {
  const Ref<SceneObject> piece = AddDebrisPiece(wreck, name, position, size, build);
  piece->Transform()->SetLocalEulerAngles({0, 180, 0});
  return piece;
}

// Adds eight plates of different sizes, alternately on both sides.
static void AddPlates(SceneObject& wreck) {
  for (int i = 0; i < 8; ++i) {
    const Vector3 position(i % 2 ? 1.4f : -1.4f, .4f * float(i % 3), 3.f - float(i));
    const Vector3 size(.5f + .3f * float(i % 3), .1f, .6f + .4f * float(i % 2));
    const Brush metal{i % 3 ? burnt : torn};
    AddGunshipPiece(wreck, "plate", position, size, [&](MeshBuilder& builder) {
      builder.Box(/*base=*/{0, -size.y / 2, 0}, size, metal);
    });
  }
}

static void AddFire(Ref<SceneObject> piece, const char* effect, float size) {
  MakeEffect(effect, piece)->object->Transform()->SetLocalScale(Vector3(size));
}

// Makes the gunship's wreck: cabin and tail burn, and the rotor flies on.
static Owned<SceneObject> MakeGunshipWreck(const std::string&) {
  Owned<SceneObject> wreck = SceneObject::CreateTemplate("GunshipWreck");
  const Ref<Debris> debris = wreck->Add<Debris>();
  debris->m_Out = {2, 7};
  debris->m_Up = {1, 8};
  const Ref<SceneObject> cabin = AddGunshipPiece(*wreck, "cabin", {0, .4f, -2}, {2, 2.2f, 4.5f}, &BuildCabin);
  const Ref<SceneObject> tail = AddGunshipPiece(*wreck, "tail", {0, 1, 5}, {1, 1.4f, 7}, &BuildTail);
  AddFire(cabin, "truckFire", 2.2f);
  AddFire(cabin, "truckSmoke", 1.8f);
  AddFire(tail, "truckFire", 1.3f);
  AddDebrisPhysics(*AddMainRotor(*wreck)->object, {9, .3f, 9});
  AddPlates(*wreck);
  return wreck;
}

static const ResourceMaker gunshipWreck("Race/GunshipWreck", &MakeGunshipWreck);

// ---- the events near the finish

// Adds the slow motion in which the player watches the gunship.
static Ref<ScriptedSequence> AddFinaleShot(SceneObject& finale) {
  const Ref<ScriptedSequence> shot = AddBossEndShot(finale,
      {
          .duration = 5,
          .timeScale = Curve::Lines({{0, .2f}, {.54f, .2f}, {.64f, .6f}, {1, 1}}),  // slow until the gunship is hit
          .from = {-2.6f, .9f, -6},
          .lookOffset = {0, -5.5f, 0},  // keeps the road in the picture, whatever the sky looks like
      });
  shot->useAIControl = true;
  shot->cameraFOVAdjust = 33;
  shot->cameraFOVHijackCurve = Curve::Lines({{0, 0}, {.12f, 1}, {.8f, 1}, {1, 0}});
  return shot;
}

// distance: m from the start, or below 0 from the finish
static void AddDistanceTrigger(SceneObject& finale, float distance, Ref<Triggerable> effect) {
  const Ref<DistanceTriggerer> trigger = SceneObject::Create("mark", &finale)->Add<DistanceTriggerer>();
  trigger->m_Distance = distance;
  trigger->m_Triggerables = {effect};
}

void AddGunshipFinale(SceneObject& level) {
  SceneObject& finale = *SceneObject::Create("Finale", &level);
  const Ref<ChopperFinaleEvents> events = finale.Add<ChopperFinaleEvents>();
  events->missileTemplate = Resources::Load<BlackHawkMissile>("Race/GunshipMissile");
  events->wreck = Resources::Load<Debris>("Race/GunshipWreck");
  events->shot = AddFinaleShot(finale);
  finale.Add<Animator>()->SetController("chopperFinale");  // calls the functions of ChopperFinaleEvents

  // The gunship first flies further ahead, so that it is shot down at a distance.
  const Ref<BlackHawkTrackingTrigger> retreat = finale.Add<BlackHawkTrackingTrigger>();
  retreat->m_TrackingDistance = 88;
  AddDistanceTrigger(finale, -680, retreat);

  const Ref<TriggerAnimatorPlay> crash = finale.Add<TriggerAnimatorPlay>();
  crash->m_StateName = "Triggered";  // the state of chopperFinale in which the gunship explodes
  crash->m_CrossfadeDuration = 0;
  AddDistanceTrigger(finale, -480, crash);
}

}  // namespace content
