#include "content/tracks/TankerEnd.h"
#include "content/effects/Effects.h"
#include "content/tracks/TankerWreck.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Light.h"
#include "engine/storage/Resources.h"
#include "game/boot/DQuality.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/effects/EffectLight.h"
#include "game/race/effects/Explosion.h"
#include "game/race/effects/FxDamage.h"
#include "game/race/session/tutorials/TutorialTankerTakedown.h"
#include "game/race/setpieces/Debris.h"

using KovraEngine::Debris, KovraEngine::ScriptedSequence;

namespace content {

// ---- fire

// Creates the particles of a large fire. Fire that fills the picture is expensive without a graphics card, so the lowest quality
// level has fewer, slightly larger particles.
static Ref<ParticleSystem> MakeGreatFire(std::string_view name, Ref<SceneObject> parent) {
  constexpr float rateFactor = .55f, sizeFactor = 1.2f;
  const Ref<ParticleSystem> fire = MakeEffect(name, parent);
  if (UserSettingsData::Quality()->levelQuality != eLevelQuality::Low) return fire;
  for (const auto& layer : fire->object->All<ParticleSystem>(Scope::Descendants)) {
    if (layer->settings.look != ParticleLook::Puff) continue;
    layer->settings.rate *= rateFactor;
    layer->settings.sizeFactor *= sizeFactor;
    for (auto& burst : layer->settings.bursts) {
      burst.maxCount = uint16_t(float(burst.maxCount) * rateFactor);
      burst.minCount = burst.maxCount;
    }
  }
  return fire;
}

static constexpr Vector3 turnedUpwards{-90, 0, 0};  // Euler angles of an effect that rises

static void AddFire(SceneObject& parent, Vector3 position) {
  for (auto [effect, strength] : {std::pair("truckFire", 1.f), {"truckSmoke", .4f}}) {
    const Ref<ParticleSystem> fire = MakeGreatFire(effect, &parent);
    fire->strength = strength;
    fire->object->Transform()->SetLocalPosition(position);
    fire->object->Transform()->SetLocalEulerAngles(turnedUpwards);
  }
}

// Lights the surroundings of the explosion.
static void AddGlow(SceneObject& blast) {
  const Ref<Light> glow = SceneObject::Create("glow", &blast)->Add<Light>();
  glow->object->Transform()->SetLocalPosition({0, 5, 0});
  glow->kind = Light::Kind::Lamp;
  glow->range = 60;  // m
  glow->intensity = 5;
  glow->color = {1, .55f, .18f};
  glow->object->Add<EffectLight>()->strengthOverAge = Curve::Lines({{0, 1}, {.1f, 1}, {.4f, .45f}, {1.2f, .25f}, {3, 0}});
}

// Adds the explosion of the fuel, and returns its object. parent: the wreck, or an object at the origin of the truck's shape
static Ref<SceneObject> AddBlast(SceneObject& parent) {
  const Ref<SceneObject> object = SceneObject::Create("Blast", &parent);
  object->Transform()->SetLocalPosition({0, 1, tankCenter.z});
  const Ref<Explosion> blast = object->Add<Explosion>();
  blast->m_RandomizeRotation = false;
  blast->m_Lifetime = 12;  // s

  const Ref<ParticleSystem> fire = MakeGreatFire("fuelBlast", object);
  fire->object->Transform()->SetLocalEulerAngles(turnedUpwards);
  blast->m_ParticleSystemRoot = fire;
  const Ref<ParticleSystem> flash = MakeEffect("explosionFlash", fire->object);
  blast->m_Flashes = {flash->object->Transform()};
  blast->m_FlashDistanceFudge = 4;  // m towards the viewer, out of the smoke
  AddGlow(*object);
  return object;
}

void AddTankerBlast(SceneObject& truck, Vector3 carOrigin) {
  const Ref<SceneObject> burst = SceneObject::Create("Burst", &truck);
  burst->Transform()->SetLocalPosition(carOrigin);
  AddBlast(*burst);
  AddFire(*burst, tankCenter);
  for (const auto& fire : burst->All<ParticleSystem>(Scope::Descendants, Inactive::Include)) fire->settings.playsOnEnable = true;
  burst->SetActive(false);

  const Ref<FxBurst> trigger = truck.Add<FxBurst>();  // activates the burst
  trigger->burst = burst;
  trigger->onlyTakenDown = true;
}

// ---- the end of the lesson

// Films the explosion from the road ahead, in slow motion at first, and from further away as the fire grows.
static Ref<ScriptedSequence> AddOutro(SceneObject& parent) {
  const Ref<ScriptedSequence> film = SceneObject::Create("Outro", &parent)->Add<ScriptedSequence>();
  film->sequenceDuration = 9;  // s
  film->runOnce = false;       // the player may repeat the lesson
  film->playerInvincibleInSequence = true;
  film->timeCurve = Curve::Lines({{0, .25f}, {.2f, .35f}, {.5f, .8f}, {1, 1}});
  // The sequence alone controls the camera, from beginning to end.
  film->cameraPositionOffsetCurve = Curve::Constant(1);
  film->cameraRotationOffsetCurve = Curve::Constant(1);
  film->customLookAtCurve = Curve::Constant(1);
  film->cameraDeviationTransformA = film->object->Transform();
  film->cameraFOVAdjust = 50;  // degrees
  film->cameraFOVHijackCurve = Curve::Constant(1);
  film->LookOffset = {0, 3.5f, 0};  // the camera looks at the fire, which is above the truck
  film->LookOffsetCurve = Curve::Constant(1);
  return film;
}

void AddTankerEnd(SceneObject& parent, KovraEngine::Tutorials::TutorialTankerTakedown& lesson) {
  const TankerWreck wreck = AddTankerWreck(parent);
  AddFire(*wreck.object, wreck.tankCenter);
  lesson.m_TankerTakedownObject = wreck.object;
  lesson.m_TankerTakedownExplosion = AddBlast(*wreck.object);
  lesson.m_Debris = Resources::Load<Debris>("Race/TankerDebris");
  lesson.m_OutroSequence = {
      .Sequence = AddOutro(parent),
      .CameraDistance = {13, 30},
      .LateralPan = {5.5f, 3},  // between the walls
      .VerticalPan = {2.6f, 5},
  };
}

}  // namespace content
