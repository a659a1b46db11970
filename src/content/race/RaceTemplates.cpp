#include "content/race/RaceTemplates.h"
#include "content/effects/Effects.h"
#include "content/tracks/PieceTemplates.h"
#include "core/Layers.h"
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Static.h"
#include "engine/physics/PhysicMaterial.h"
#include "engine/render/Camera.h"
#include "engine/storage/Resources.h"
#include "game/audio/PlayerCarAudio.h"
#include "game/meta/missions/EngineHintManager.h"
#include "game/race/cameras/CameraRumble.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/CarCameraAntiClipSolver.h"
#include "game/race/cinematics/HollywoodTime.h"
#include "game/race/cinematics/SequenceEnterHandlers.h"
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/effects/ColorGradeCamera.h"
#include "game/race/effects/EffectsManager.h"
#include "game/race/effects/ExposureEffect.h"
#include "game/race/effects/FxJetstream.h"
#include "game/race/effects/GhostFade.h"
#include "game/race/effects/GlobalShadowModifier.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/session/EndRaceSequences.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/PyrotechnicsManager.h"
#include "game/race/setpieces/TankGroupController.h"
#include "game/race/setpieces/WinnersWelcome.h"
#include "game/race/takedowns/EndlessTakedownLogic.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/race/track/Collectables.h"
#include "game/race/traffic/CivilianCar.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/vehicle/physics/CarBodyDynamics.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/HandlingTuning.h"
#include "game/vehicle/physics/PlayerCarInput.h"

using engine::Curve, engine::Owned, engine::PhysicMaterial, engine::Ref, engine::SceneObject, KovraEngine::ScriptedSequence;

namespace content {

// Shared by all cars, so that a car can be recognised by its material.
enum class Condition { Driving, Wrecked };
static Ref<PhysicMaterial> Bodywork(Condition condition) {
  const bool wrecked = condition == Condition::Wrecked;
  static engine::Static<std::array<Owned<PhysicMaterial>, 2>> materials;
  Owned<PhysicMaterial>& material = materials[wrecked];
  if (!material) {
    material.reset(new PhysicMaterial);
    // Friction against walls only; the handling model does the grip.
    material->staticFriction = wrecked ? .5f : .25f;
    material->dynamicFriction = material->staticFriction;
    material->frictionCombine = wrecked ? engine::Combine::Average : engine::Combine::Minimum;
  }
  return material.get();
}

static Owned<SceneObject> MakeCar(const char* name, int layer, const KovraEngine::HandlingTuning& tuning) {
  Owned<SceneObject> car = SceneObject::CreateTemplate(name);
  car->layer = layer;
  auto handling = car->Add<KovraEngine::DriftHandling>();
  handling->tuning = tuning;
  handling->pMaterial = Bodywork(Condition::Driving);
  handling->crashedPhysicsMaterial = Bodywork(Condition::Wrecked);
  car->Add<KovraEngine::GhostDriver>();
  return car;
}

// Adds DriftCar. This comes last, since DriftCar looks for the other components.
static Ref<KovraEngine::DriftCar> AddCar(SceneObject& object) {
  Ref<KovraEngine::DriftCar> car = object.Add<KovraEngine::DriftCar>();
  car->brakeLightTemplate = engine::Resources::Load<SceneObject>("Race/BrakeLight");
  car->SkidLineTemplate = engine::Resources::Load<SceneObject>("Race/SkidLine");
  car->surfaceSprayTemplate = engine::Resources::Load<SceneObject>("Race/SurfaceSpray");
  AddCarLamps(object);
  return car;
}

Owned<SceneObject> MakePlayerCarTemplate() {
  Owned<SceneObject> car = MakeCar("PlayerCar", Layers::EnginePlayer, KovraEngine::HandlingOfPlayer());
  car->Add<KovraAudio::PlayerCarAudio>();
  car->Add<KovraEngine::PlayerCarInput>();
  Ref<KovraEngine::AISteering> navigator = car->Add<KovraEngine::AISteering>();
  car->Add<KovraEngine::PlayerCarBodyDynamics>();
  AddCar(*car)->auxInput = navigator;
  // Without a larger hit box, since the effect is only visual.
  car->Add<KovraEngine::Effects::SpeedJetstream>()->m_HitBoxScale = engine::Vector3One;
  return car;
}
Owned<SceneObject> MakeRivalCarTemplate() {
  Owned<SceneObject> car = MakeCar("RivalCar", Layers::EngineRivalCar, KovraEngine::HandlingOfRival());
  car->Add<KovraAudio::OpponentCarAudio>();
  car->Add<KovraEngine::AISteering>();
  car->Add<KovraEngine::AICarBodyDynamics>();
  car->Add<KovraEngine::TakedownOpponentData>()->TargetType = TakedownTargetType::Standard;
  car->Add<KovraEngine::TakedownOpponentLogic>()->overshootStrength = 1.5f;  // a target that was passed soon comes back
  car->Add<KovraEngine::GhostFade>();
  AddCar(*car);
  return car;
}

// The camera sinks when the car lands, and swings back.
static Ref<CameraSlamSettings> LandingSlam() {
  static engine::Static<Owned<CameraSlamSettings>> landing;
  if (landing) return landing.get();
  landing.reset(new CameraSlamSettings);
  landing->duration = .8f;
  landing->damping = .9f;
  landing->maxAmplitude = 2;
  landing->maxPositionDeviation = 1.1f;
  // Begins at the height to which the flight had lifted the camera.
  landing->weightOverTime = Curve::Lines({{0, 0}, {.22f, .6f}, {1, 0}});
  landing->positionOverTime = Curve::Lines({{0, 0}, {.12f, -1}, {.4f, .2f}, {1, 0}});
  landing->shake = ImpulseOf("jolt");
  return landing.get();
}

Owned<SceneObject> MakeChaseCameraTemplate() {
  Owned<SceneObject> rig = SceneObject::CreateTemplate("ChaseCamera");
  Ref<SceneObject> camera = SceneObject::Create("Camera", rig.get());
  camera->tag = "MainCamera";
  camera->Add<engine::Camera>();
  camera->Add<engine::VirtualCamera>();
  camera->Add<engine::ImpulseListener>();
  camera->Add<engine::CameraBrain>();
  camera->Add<ColorGradeCamera>()->weatherParticles = AddSplashes(*camera);
  camera->Add<ExposureEffect>();
  Ref<CarCamera> chase = rig->Add<CarCamera>();
  chase->rumble = camera->Add<KovraEngine::CameraRumble>();
  chase->_cameraSlamSettings = LandingSlam();
  chase->shakeSource = ImpulseOf("jolt");
  // The camera is highest in bends, to look into them over the roof, and leans most there. At top speed it is nearer the road.
  chase->_heightBySpeed = Curve::Lines({{0, .3f}, {.8f, 1.35f}, {1, 1.15f}});
  // A boost opens the lens wide; then the lens narrows and the camera comes nearer, so that neither the car nor its targets look
  // smaller.
  chase->_landscapeDefaultModifiers = {.Height = -.6f, .Fov = -.15f};
  chase->_landscapeBoostModifiers = {.Distance = -.27f, .Height = -.6f, .Fov = -.38f};
  // In upright pictures, half would be sky, and a bend would leave the picture just as the player brakes for it.
  chase->_portraitDefaultModifiers = {.Height = .5f, .Fov = .16f, .BrakeFov = 80};
  chase->_portraitBoostModifiers = {.Distance = -.18f, .Height = .5f, .Fov = -.08f, .BrakeFov = 80};
  Ref<CarCameraAntiClipSolver> solver = rig->Add<CarCameraAntiClipSolver>();
  // Nothing may stand between the camera and the car's roof.
  solver->SetObstacles(LayerMasks::Default | LayerMasks::EngineWall | LayerMasks::EngineGround, {0, 1.2f, 0});
  return rig;
}

// ---- the controller with its camera sequences

Ref<ScriptedSequence> AddSequence(SceneObject& parent, const char* name, SequenceSettings settings) {
  Ref<ScriptedSequence> sequence = SceneObject::Create(name, &parent)->Add<ScriptedSequence>();
  sequence->sequenceDuration = settings.duration;
  sequence->runOnce = false;
  return sequence;
}

void SetCameraWeight(ScriptedSequence& sequence, const Curve& weight) {
  sequence.cameraPositionOffsetCurve = weight;
  sequence.cameraRotationOffsetCurve = weight;
  sequence.cameraFOVHijackCurve = weight;
}

// The camera stands aside and watches the car drive on.
static Ref<ScriptedSequence> AddOutro(SceneObject& parent, const char* name, engine::Vector3 from, engine::Vector3 to) {
  Ref<ScriptedSequence> outro = AddSequence(parent, name, {.duration = 12});
  outro->cameraPositionOffsetCurve = Curve::Lines({{0, 0}, {.12f, 1}, {1, 1}});
  // The car stays in the picture while the camera moves there.
  outro->cameraRotationOffsetCurve = Curve::Lines({{0, 0}, {.02f, 1}, {1, 1}});
  outro->timeCurve = Curve::Lines({{0, .3f}, {.1f, .3f}, {.3f, .6f}, {1, .6f}});
  outro->disableCameraAntiClipping = false;  // walls push the camera away
  outro->usePositionRelativeToCar = true;
  outro->goesRoundCar = true;
  outro->lookAtPlayer = true;
  outro->keepsCarInPicture = true;
  outro->transitionAToB = true;
  outro->playerInvincibleInSequence = true;
  outro->cameraDeviationSettingsA.RelativeToPlayerForward = true;
  outro->cameraDeviationSettingsB.RelativeToPlayerForward = true;
  outro->cameraDeviationPositionA = from;
  outro->cameraDeviationPositionB = to;
  outro->object->Add<KovraEngine::SequenceFieldOfViewOnEnter>();
  outro->object->Add<KovraEngine::SequenceRoadSideOnEnter>();
  outro->cameraFOVHijackCurve = Curve::Lines({{0, 0}, {.15f, 1}, {1, 1}});
  return outro;
}

// Behind the results, the camera moves to and fro in front of the car, as long as the results are open.
static Ref<ScriptedSequence> AddResultsShot(SceneObject& parent) {
  constexpr engine::Vector3 left{-4.2f, 1.5f, 6.2f}, right{4.2f, 1, 5.4f};
  const Ref<ScriptedSequence> there = AddOutro(parent, "Rest", right, left), back = AddOutro(parent, "RestBack", left, right);
  there->followOnSequence = back;
  back->followOnSequence = there;
  for (const auto& shot : {there, back}) {
    shot->sequenceDuration = 25;
    shot->timeCurve = Curve::Constant(1);
    SetCameraWeight(*shot, Curve::Constant(1));
  }
  return there;
}

// A shot of the winner's car from the front, which looks back at the finish line. Offsets are along the road, however the car
// turns.
static Ref<ScriptedSequence> AddFinishShot(
    SceneObject& parent, const char* name, engine::Vector3 from, engine::Vector3 to, float pitch) {
  const Ref<ScriptedSequence> shot = AddOutro(parent, name, from, to);
  SetCameraWeight(*shot, Curve::Constant(1));
  shot->cameraDeviationSettingsA.RelativeToPlayerForward = false;
  shot->cameraDeviationSettingsB.RelativeToPlayerForward = false;
  shot->applyRotationDeviationToLookAt = true;  // shows the arch and the sky above the car
  shot->cameraDeviationRotationA = {-pitch, 0, 0};
  shot->cameraDeviationRotationB = shot->cameraDeviationRotationA;
  return shot;
}

// First time nearly stops as the car leaves the arch; then the car brakes, sideways, in front of the fireworks.
static void AddFinishFilm(SceneObject& outros, SceneObject& parent, Ref<ScriptedSequence> resultsShot) {
  const Ref<ScriptedSequence> through = AddFinishShot(outros, "ThroughTheArch", {1.5f, .6f, 5.4f}, {2.3f, .7f, 6.6f}, /*pitch=*/11);
  const Ref<ScriptedSequence> halt = AddFinishShot(parent, "Halt", {-4, .9f, 7.5f}, {-1.6f, 1.1f, 5.8f}, /*pitch=*/8);
  through->sequenceDuration = 1.5f;
  through->timeCurve = Curve::Lines({{0, .5f}, {.1f, .1f}, {1, .1f}});
  halt->sequenceDuration = 6;
  halt->timeCurve = Curve::Lines({{0, .5f}, {.06f, .8f}, {1, .8f}});
  halt->ABEaseCurve = Curve::Lines({{0, 0}, {.5f, 1}, {1, 1}});
  through->followOnSequence = halt;
  halt->followOnSequence = resultsShot;
  through->object->Add<KovraEngine::AtFinishCondition>();
}

// For races that are won before the finish line: first the car against the sky, while time hardly moves; then the road ahead, and
// the pursuers.
static void AddEarlyFinishFilm(SceneObject& outros, SceneObject& parent, Ref<ScriptedSequence> resultsShot) {
  const Ref<ScriptedSequence> onward = AddOutro(parent, "Onward", {4.2f, 1, -4.5f}, {1.6f, 2.4f, -8});
  onward->sequenceDuration = 7;
  onward->ABEaseCurve = Curve::Lines({{0, 0}, {.4f, 1}, {1, 1}});
  onward->timeCurve = Curve::Constant(.6f);
  onward->cameraPositionOffsetCurve = Curve::Constant(1);
  onward->cameraRotationOffsetCurve = Curve::Constant(1);
  onward->followOnSequence = resultsShot;
  for (const float side : {-1.f, 1.f}) {  // one of them is selected at random
    const Ref<ScriptedSequence> won =
        AddFinishShot(outros, "OnTheWay", {2.4f * side, .4f, 5.2f}, {1.2f * side, .6f, 6.4f}, /*pitch=*/9);
    won->sequenceDuration = 2.2f;
    won->timeCurve = Curve::Lines({{0, .4f}, {.15f, .25f}, {.3f, .12f}, {1, .14f}});
    won->followOnSequence = onward;
    won->object->Add<KovraEngine::AtFinishCondition>()->m_Invert = true;
  }
}

static Ref<KovraEngine::ScriptedSequenceSelector> AddOutros(SceneObject& parent, Ref<ScriptedSequence> resultsShot) {
  SceneObject& group = *SceneObject::Create("Outros", &parent);
  AddEarlyFinishFilm(group, parent, resultsShot);
  AddFinishFilm(group, parent, resultsShot);
  return group.Add<KovraEngine::ScriptedSequenceSelector>();
}

// Time nearly stops, and the camera leaves the car behind.
static Ref<ScriptedSequence> AddDefeat(
    SceneObject& parent, const char* name, engine::Vector3 from, engine::Vector3 to, Ref<ScriptedSequence> resultsShot) {
  const Ref<ScriptedSequence> shot = AddOutro(parent, name, from, to);
  shot->timeCurve = Curve::Lines({{0, .6f}, {.1f, .4f}, {.35f, .1f}, {1, .1f}});
  shot->ABEaseCurve = Curve::Lines({{0, 0}, {.35f, 1}, {1, 1.3f}});
  shot->followOnSequence = resultsShot;
  return shot;
}

// Shows an overturned car from above, and others as they roll out.
static Ref<KovraEngine::ScriptedSequenceSelector> AddFailures(SceneObject& parent, Ref<ScriptedSequence> resultsShot) {
  SceneObject& group = *SceneObject::Create("Failures", &parent);
  for (bool isOverturned : {false, true}) {
    const auto shot = isOverturned ? AddDefeat(group, "Overturned", {3.5f, 2.2f, 4}, {1, 9, -3}, resultsShot)
                                   : AddDefeat(group, "Upright", {4.5f, .9f, 4.5f}, {5.5f, 2.6f, 9}, resultsShot);
    const Ref<KovraEngine::PlayerCarUprightCondition> condition = shot->object->Add<KovraEngine::PlayerCarUprightCondition>();
    condition->m_UprightThreshold = .5f;
    condition->m_Invert = isOverturned;
  }
  return group.Add<KovraEngine::ScriptedSequenceSelector>();
}

// First the rival who was faster, with the player's car behind, then the player's car.
static Ref<ScriptedSequence> AddCloseFailure(SceneObject& parent, Ref<ScriptedSequence> resultsShot) {
  const Curve constant = Curve::Constant(1);  // both begin with a cut
  const Ref<ScriptedSequence> rival = AddOutro(parent, "FailClose", {1.6f, 1.2f, 6.5f}, {2.2f, 1.5f, 8});
  rival->sequenceDuration = 1.9f;
  rival->timeCurve = Curve::Constant(.35f);
  rival->isBeforeBoth = true;
  rival->lookAtPlayer = false;
  rival->goesRoundCar = false;
  rival->LookOffset = {0, .6f, 0};
  rival->LookOffsetCurve = constant;
  rival->customLookAtCurve = constant;
  const Ref<KovraEngine::SequenceFieldOfViewOnEnter> lens = rival->object->Get<KovraEngine::SequenceFieldOfViewOnEnter>();
  lens->m_Landscape = 44;
  lens->m_Upright = 84;
  rival->followOnSequence = AddDefeat(parent, "Beaten", {-4.5f, .9f, 4.5f}, {-5.5f, 2.6f, 9}, resultsShot);
  for (const auto& shot : {rival, rival->followOnSequence}) SetCameraWeight(*shot, constant);
  return rival;
}

// Shows a wreck from close by as it tumbles along the road.
static Ref<ScriptedSequence> AddWreckShot(SceneObject& parent, const char* name, float duration, float side) {
  const Ref<ScriptedSequence> shot = AddSequence(parent, name, {.duration = duration});
  const Curve constant = Curve::Constant(1);  // it begins with a cut, and ends with one
  shot->timeCurve = Curve::Constant(.3f);
  SetCameraWeight(*shot, constant);
  shot->customLookAtCurve = constant;
  shot->LookOffsetCurve = constant;
  shot->isBesideTarget = true;
  shot->playerInvincibleInSequence = true;
  shot->playSlowMotionAudio = true;
  shot->disableCameraAntiClipping = false;
  shot->cameraDeviationPositionA = {3.6f * side, .6f, 8};
  shot->cameraDeviationPositionB = {2.4f * side, .8f, 7.4f};
  const Ref<KovraEngine::SequenceFieldOfViewOnEnter> lens = shot->object->Add<KovraEngine::SequenceFieldOfViewOnEnter>();
  lens->m_Landscape = 46;
  lens->m_Upright = 70;
  return shot;
}

// First the last wreck, then the player's car, then the road ahead.
static KovraEngine::EndRaceSequences EndSequences(SceneObject& parent) {
  const Ref<ScriptedSequence> wreck = AddWreckShot(parent, "LastWreck", /*duration=*/1.9f, /*side=*/1);
  const Ref<ScriptedSequence> first = AddOutro(parent, "OutroTakedown", {-3.4f, .8f, 5.6f}, {2.4f, 1, 6.2f});
  const Ref<ScriptedSequence> second = AddOutro(parent, "OutroTakedownB", {6.4f, .8f, 5}, {5.4f, 2, -8});
  first->sequenceDuration = 2;
  first->timeCurve = Curve::Constant(.4f);
  SetCameraWeight(*first, Curve::Constant(1));
  second->sequenceDuration = 9;
  second->timeCurve = Curve::Constant(.6f);
  second->cameraPositionOffsetCurve = Curve::Constant(1);
  second->cameraRotationOffsetCurve = Curve::Constant(1);
  second->gameplayCameraDistanceOverride = 3;  // m by which the race moves this shot on, in the direction of the car
  for (const auto& shot : {first, second}) {   // long lenses, since there is nothing else to see
    const Ref<KovraEngine::SequenceFieldOfViewOnEnter> lens = shot->object->Get<KovraEngine::SequenceFieldOfViewOnEnter>();
    lens->m_Landscape = 40;
    lens->m_Upright = 70;
  }
  const Ref<ScriptedSequence> resultsShot = AddResultsShot(parent);
  wreck->followOnSequence = first;
  first->followOnSequence = second;
  second->followOnSequence = resultsShot;
  return {.outroSequence = {.m_Selector = AddOutros(parent, resultsShot)},
      .outroSequenceTakedownA = {.m_Sequence = wreck},
      .outroSequenceTakedownB = {.m_Sequence = second},
      .failSequenceGeneral = {.m_Selector = AddFailures(parent, resultsShot)},
      .failSequenceCloseRace = {.m_Sequence = AddCloseFailure(parent, resultsShot)}};
}

// The camera leaves the chase and comes back to it, softly both times.
static Curve AwayAndBack() { return Curve({{0, 0}, {.17f, 1}, {.75f, 1}, {1, 0}}); }

namespace {
struct FieldsOfView {  // degrees from top to bottom
  float landscape;
  float upright;  // larger, or upright pictures would show half as much beside the car
};
}  // namespace
static void SetLens(ScriptedSequence& shot, const FieldsOfView& fields) {
  const Ref<KovraEngine::SequenceFieldOfViewOnEnter> lens = shot.object->Add<KovraEngine::SequenceFieldOfViewOnEnter>();
  lens->m_Landscape = fields.landscape;
  lens->m_Upright = fields.upright;
  shot.cameraFOVHijackCurve = AwayAndBack();
}

// A slow motion from beside the player's car, which shows how the wreck flies.
Ref<ScriptedSequence> AddTakedownShot(SceneObject& parent, const TakedownShot& settings) {
  Ref<ScriptedSequence> shot = AddSequence(parent, "Takedown", {.duration = settings.duration});
  shot->isHollywoodSequence = true;
  shot->playerInvincibleInSequence = true;
  shot->playSlowMotionAudio = true;
  shot->timeCurve = Curve::Lines({{0, settings.timeScale}, {.7f, settings.timeScale}, {1, 1}});
  shot->cameraPositionOffsetCurve = AwayAndBack();
  shot->cameraRotationOffsetCurve = AwayAndBack();
  shot->customLookAtCurve = AwayAndBack();
  shot->usePositionRelativeToCar = true;
  shot->cameraDeviationSettingsA.RelativeToPlayerForward = true;
  shot->keepsCarInPicture = true;
  shot->cameraDeviationPositionA = settings.from;
  shot->customLookTarget = settings.lookAt;
  shot->LookOffsetCurve = Curve::Constant(1);
  shot->LookOffset = {0, 2.6f, 0};  // the wreck flies below the banner that announces the takedown
  shot->disableCameraAntiClipping = false;
  return shot;
}

// A short slow motion with a slight zoom.
struct SlowMotionZoom {
  float duration;   // s
  float timeScale;  // fraction of the game's speed
  float zoom;       // 0 to 1
};
static Ref<ScriptedSequence> AddSlowMotionZoom(SceneObject& parent, const char* name, const SlowMotionZoom& settings) {
  const Ref<ScriptedSequence> sequence = AddSequence(parent, name, {.duration = settings.duration});
  sequence->isHollywoodSequence = true;
  sequence->timeCurve = Curve::Lines({{0, settings.timeScale}, {.5f, settings.timeScale + .15f}, {1, 1}});
  sequence->cameraFOVAdjust = 62;
  sequence->cameraFOVHijackCurve = Curve::Lines({{0, 0}, {.2f, settings.zoom}, {1, 0}});
  return sequence;
}

static Ref<ScriptedSequence> AddLeapShot(SceneObject& parent) {
  const Ref<ScriptedSequence> shot = AddSequence(parent, "Leap", {.duration = 2});
  shot->object->Add<KovraEngine::SequenceDurationFromJumpVelocity>();
  shot->isHollywoodSequence = true;
  shot->playSlowMotionAudio = true;
  shot->lookAtPlayer = true;
  shot->timeCurve = Curve::Lines({{0, .3f}, {.75f, .3f}, {1, 1}});
  shot->usePositionRelativeToCar = true;
  shot->goesRoundCar = true;
  shot->transitionAToB = true;
  shot->cameraDeviationSettingsA.RelativeToPlayerForward = true;
  shot->cameraDeviationSettingsB.RelativeToPlayerForward = true;
  shot->ABEaseCurve = Curve::Ease(0, 0, 1, 1);
  shot->lowTimeScaleSteeringBoost = .16f;
  shot->cameraPositionOffsetCurve = Curve({{0, 0}, {.12f, 1}, {.7f, 1}, {1, 0}});
  // Above 1, so that the camera looks at the car even where the weight is low.
  shot->cameraRotationOffsetCurve = Curve::Lines({{0, 0}, {.12f, 2}, {.8f, 2}, {1, 0}});
  return shot;
}

// Shots of a great leap, from beside the car or from below its exhaust flames. The camera flies along, so that the car stays large.
static void AddLeapShots(SceneObject& parent) {
  Ref<KovraEngine::HollywoodTime> slowMotion = SceneObject::Create("SlowMotion", &parent)->Add<KovraEngine::HollywoodTime>();
  Ref<SceneObject> leaps = SceneObject::Create("Leaps", slowMotion->object);
  for (const float side : {-1.f, 1.f})
    for (const bool isBelow : {false, true}) {
      const Ref<ScriptedSequence> shot = AddLeapShot(*leaps);
      // The camera sinks as the car tips over and the ground comes nearer, and moves round the car.
      if (isBelow) {
        shot->cameraDeviationPositionA = {1.5f * side, -.6f, -7};
        shot->cameraDeviationPositionB = {5 * side, -2, -3};
        SetLens(*shot, {.landscape = 62, .upright = 96});
      } else {
        shot->cameraDeviationPositionA = {4 * side, 1.6f, -4.5f};
        shot->cameraDeviationPositionB = {6 * side, -.8f, 0};
        SetLens(*shot, {.landscape = 85, .upright = 112});
      }
    }
  leaps->Add<KovraEngine::BeginsAnywhere>();
  slowMotion->massiveJumps = leaps->Add<KovraEngine::HollywoodTimeSelector>();
}

// Adds hints during which time nearly stops, until the player has read the hint, or done what it says.
static void AddHints(SceneObject& parent) {
  const Ref<EngineHintManager> hints = SceneObject::Create("Hints", &parent)->Add<EngineHintManager>();
  auto pause = [&](const char* name, SEQUENCE_WAIT_FLAG until) {
    Ref<ScriptedSequence> hint = AddSequence(*hints->object, name, {.duration = .8f});
    hint->waitFlag = until;
    hint->waitPoint = .5f;
    hint->timeCurve = Curve::Lines({{0, 1}, {.3f, .03f}, {.6f, .03f}, {1, 1}});
    hint->playerInvincibleInSequence = true;
    hint->playSlowMotionAudio = true;
    hint->BroadcastOnSequenceEnd = true;
    return hint;
  };
  hints->brakeHintSequence = pause("Brake", SEQUENCE_WAIT_FLAG::tutorial_brake);
  hints->badDriverHintSequence = pause("Steering", SEQUENCE_WAIT_FLAG::waitIndefinitely);
  hints->boostReminderHintSequence = pause("Boost", SEQUENCE_WAIT_FLAG::boostReminder);
}

// The cars of the traffic, with their relative frequencies.
static const std::pair<std::string, int> trafficCars[] = {{"Vehicle/Civilian/Hatch", 1000}, {"Vehicle/Civilian/Saloon", 1000},
    {"Vehicle/Civilian/Cruiser", 400}, {"Vehicle/Civilian/Pickup", 600}, {"Vehicle/Civilian/Van", 500},
    {"Vehicle/Civilian/Police", 120}};
static std::vector<std::string> TrafficCars() {
  std::vector<std::string> paths;
  for (auto& [path, frequency] : trafficCars) paths.push_back(path);
  return paths;
}
static Ref<CivilianTrafficManager> AddTraffic(SceneObject& parent) {
  Ref<CivilianTrafficManager> traffic = SceneObject::Create("Traffic", &parent)->Add<CivilianTrafficManager>();
  for (auto& [path, frequency] : trafficCars)
    traffic->CarSet.push_back({engine::Resources::Load<KovraEngine::CivilianCar>(path), frequency});
  return traffic;
}

static Ref<TakedownSequenceSelector> AddTakedownShots(SceneObject& parent) {
  Ref<TakedownSequenceSelector> shots = SceneObject::Create("Takedowns", &parent)->Add<TakedownSequenceSelector>();
  SceneObject& root = *shots->object;
  shots->m_LookAtTarget = SceneObject::Create("LookAt", &root)->Transform();
  shots->m_HitSequences = {AddSlowMotionZoom(root, "Hit", {.duration = .35f, .timeScale = .45f, .zoom = .35f})};
  shots->m_MinorSequences = {AddSlowMotionZoom(root, "Minor", {.duration = .8f, .timeScale = .35f, .zoom = .35f})};

  // Sometimes the camera shows what has become of the target. The AI steers meanwhile, and then the player has a moment to find the
  // road.
  const Ref<ScriptedSequence> back = AddSlowMotionZoom(root, "Back", {.duration = .5f, .timeScale = .35f, .zoom = 0});
  back->playerInvincibleInSequence = true;
  for (const float side : {-1.f, 1.f}) {
    shots->m_MajorSequences.push_back(AddWreckShot(root, "Takedown", /*duration=*/1.1f, side));
    shots->m_SpecialTargetSequences.push_back(AddWreckShot(root, "Takedown", /*duration=*/1.2f, side));
  }
  for (const auto* kind : {&shots->m_MajorSequences, &shots->m_SpecialTargetSequences})
    for (const auto& each : *kind) {
      each->useAIControl = true;
      each->followOnSequence = back;
    }
  shots->m_MajorSequenceCooldown = 24;

  // Shows the wreck from behind the player, through a long lens.
  const Ref<ScriptedSequence> distant =
      AddTakedownShot(root, {.lookAt = shots->m_LookAtTarget, .duration = 1.2f, .timeScale = .4f, .from = {0, 2.4f, -6}});
  SetLens(*distant, {.landscape = 32, .upright = 57});
  shots->m_DistantSequences = {distant};
  return shots;
}

static Ref<ScriptedSequence> AddRespawnShot(SceneObject& parent) {
  const Ref<ScriptedSequence> shot = AddSequence(parent, "Respawn", {.duration = .8f});
  shot->cameraPositionOffsetCurve = Curve::Lines({{0, 1}, {1, 0}});
  shot->usePositionRelativeToCar = true;
  shot->cameraDeviationSettingsA.RelativeToPlayerForward = true;
  shot->cameraDeviationPositionA = {0, 6, -16};
  return shot;
}
static Ref<ScriptedSequence> AddCrashShot(SceneObject& parent) {
  const Ref<ScriptedSequence> shot = AddSequence(parent, "PlayerCrash", {.duration = 30});
  shot->cameraPositionOffsetCurve = Curve::Constant(1);
  shot->cameraRotationOffsetCurve = Curve::Constant(1);
  shot->customLookAtCurve = Curve::Constant(1);
  shot->usePositionRelativeToCar = true;
  shot->staysOverRoad = true;                             // the wreck slides far
  shot->waitFlag = SEQUENCE_WAIT_FLAG::waitIndefinitely;  // as long as the results are open
  shot->waitPoint = .9f;
  shot->disableCameraAntiClipping = false;
  shot->cameraFOVAdjust = 56;
  shot->cameraFOVHijackCurve = Curve::Lines({{0, 0}, {.03f, 1}, {1, 1}});
  shot->timeCurve = Curve::Lines({{0, .15f}, {.04f, .3f}, {.1f, 1}, {1, 1}});
  return shot;
}

Owned<SceneObject> MakeRaceControllerTemplate() {
  using Curves = KovraEngine::PerformanceCurves;
  Owned<SceneObject> controller = SceneObject::CreateTemplate("GameEngine");
  Ref<GameEngine> race = controller->Add<GameEngine>();
  race->gameplaySetupCar = engine::Resources::Load<KovraEngine::DriftCar>("Race/PlayerCar");
  race->aiCar = engine::Resources::Load<KovraEngine::DriftCar>("Race/RivalCar");
  race->gameplaySetupCamera = engine::Resources::Load<CarCamera>("Race/ChaseCamera");
  race->performanceCurve_TopSpeed = Curves::TopSpeed;
  race->performanceCurve_Accel = Curves::Accel;
  race->performanceCurve_Handling = Curves::Handling;
  race->performanceCurve_TireGrip = Curves::TireGrip;
  race->performanceCurve_Boost = Curves::Boost;
  race->performanceCurve_BoostRefillRate = Curves::BoostRefillRate;
  race->takedownFlashCurve = Curve::Lines({{0, 1}, {.2f, .2f}, {.4f, .8f}, {1, 0}});
  using enum Kovra::RoadSurfaceType;
  for (auto surface : {Asphalt, Dirt, Water, Ice}) race->AddSurface(GroundMaterial(surface), surface);
  race->skidLineContainer = SceneObject::Create("SkidLines", controller.get())->Transform();

  SceneObject& sequences = *SceneObject::Create("Sequences", controller.get());
  race->respawnSequence = AddRespawnShot(sequences);
  race->playerCrashSequence = AddCrashShot(sequences);
  race->SetEndSequences(EndSequences(sequences));
  race->SetTakedownSequences(AddTakedownShots(sequences));
  AddLeapShots(sequences);
  AddHints(*controller);
  race->SetTraffic(AddTraffic(*controller));
  const Ref<Explosion> explosion = engine::Resources::Load<Explosion>("Race/Explosion");
  SceneObject::Create("DynamicObjectPool", controller.get())->Add<Norv::Pooling::Pool>()->m_PoolDescriptors = {
      {.Template = explosion->object->Transform(), .Count = 4, .GrowSize = 2}};
  Ref<SceneObject> effects = SceneObject::Create("Effects", controller.get());
  effects->Add<EffectsManager>();
  Ref<PyrotechnicsManager> pyrotechnics = effects->Add<PyrotechnicsManager>();
  pyrotechnics->defaultExplosion = explosion;
  pyrotechnics->explosionShake = ImpulseOf("explosion");
  SceneObject::Create("Tanks", controller.get())->Add<KovraEngine::TankGroupController>();
  Ref<SceneObject> endlessTakedown = SceneObject::Create("EndlessTakedown", controller.get());
  AddTruckBoss(*endlessTakedown);
  const auto rampage = endlessTakedown->Add<KovraEngine::Gameplay::EndlessTakedown::EndlessTakedownLogic>();
  // In m. A player who has passed a target, above all the heavy boss, soon has it ahead again.
  rampage->m_OpponentTeleportDistance = 50;
  rampage->m_OpponentTeleportAheadDistance = 180;

  race->collectionFXTemplate = engine::Resources::Load<CollectableFX>("Race/PickUpLight");
  AddIntros(*race);
  AddNearShadows(*controller, /*distance=*/87);
  controller->Get<KovraEngine::GlobalShadowModifier>()->SetEnabled(false);  // until the race has its intro
  race->SetFinishMesh(AddFinishLine(*controller));
  return controller;
}

static const engine::ResourceMaker pickUpLight("Race/PickUpLight", [](const std::string& path) {
  Owned<SceneObject> object = SceneObject::CreateTemplate(BaseName(path));
  object->Add<CollectableFX>()->particles = MakeEffect("pickUp", object.get());
  return object;
});
static const engine::ResourceMaker playerCar("Race/PlayerCar", [](const std::string&) { return MakePlayerCarTemplate(); });
static const engine::ResourceMaker rivalCar("Race/RivalCar", [](const std::string&) { return MakeRivalCarTemplate(); });
static const engine::ResourceMaker chaseCamera("Race/ChaseCamera", [](const std::string&) { return MakeChaseCameraTemplate(); });
static const engine::ResourceMaker controller(
    "GameEngine", [](const std::string&) { return MakeRaceControllerTemplate(); },
    engine::ResourceMaker::From<engine::SceneObject>(TrafficCars()));

}  // namespace content
