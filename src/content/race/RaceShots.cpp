// The shots during a race, and the functions that all shots are made with.
#include "content/race/RaceShots.h"
#include "engine/core/Curve.h"
#include "game/race/cinematics/HollywoodTime.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/cinematics/SequenceEnterHandlers.h"
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/session/GameEngine.h"

using engine::Curve, engine::Ref, engine::SceneObject, KovraEngine::ScriptedSequence;

namespace content {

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

void SetFieldsOfView(ScriptedSequence& shot, const FieldsOfView& fields) {
  using KovraEngine::SequenceFieldOfViewOnEnter;
  Ref<SequenceFieldOfViewOnEnter> lens = shot.object->Get<SequenceFieldOfViewOnEnter>();
  if (!lens) lens = shot.object->Add<SequenceFieldOfViewOnEnter>();
  lens->m_Landscape = fields.landscape;
  lens->m_Upright = fields.upright;
}

Ref<ScriptedSequence> AddWreckShot(SceneObject& parent, const char* name, const WreckShot& settings) {
  const Ref<ScriptedSequence> shot = AddSequence(parent, name, {.duration = settings.duration});
  const Curve fullWeight = Curve::Constant(1);  // from the first to the last picture, since the shot begins and ends with a cut
  shot->timeCurve = Curve::Constant(.3f);
  SetCameraWeight(*shot, fullWeight);
  shot->customLookAtCurve = fullWeight;
  shot->LookOffsetCurve = fullWeight;
  shot->cameraPlacement = ScriptedSequence::CameraPlacement::BesideTarget;
  shot->playerInvincibleInSequence = true;
  shot->playSlowMotionAudio = true;
  shot->disableCameraAntiClipping = false;
  // The camera moves from A to B; both are m to the side of the wreck, up, and ahead.
  shot->cameraDeviationPositionA = {3.6f * settings.side, .6f, 8};
  shot->cameraDeviationPositionB = {2.4f * settings.side, .8f, 7.4f};
  SetFieldsOfView(*shot, {.landscape = 46, .upright = 70});
  return shot;
}

// Returns how strongly a shot controls the camera: it takes over gradually from the chase camera, and gradually returns to it.
static Curve AwayAndBack() { return Curve({{0, 0}, {.17f, 1}, {.75f, 1}, {1, 0}}); }

// Changes the field of view during the shot: to these angles, and back to that of the chase camera.
static void ZoomAndBack(ScriptedSequence& shot, const FieldsOfView& fields) {
  SetFieldsOfView(shot, fields);
  shot.cameraFOVHijackCurve = AwayAndBack();
}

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

namespace {
// A short slow motion with a slight zoom, for hits and small takedowns.
struct SlowMotionZoom {
  float duration;   // s
  float timeScale;  // fraction of the game's speed
  float zoom;       // weight of the narrower view, 0 to 1
};
}  // namespace

static Ref<ScriptedSequence> AddSlowMotionZoom(SceneObject& parent, const char* name, const SlowMotionZoom& settings) {
  const Ref<ScriptedSequence> sequence = AddSequence(parent, name, {.duration = settings.duration});
  sequence->isHollywoodSequence = true;
  const float halfway = settings.timeScale + .15f;  // time speeds up slowly at first
  sequence->timeCurve = Curve::Lines({{0, settings.timeScale}, {.5f, halfway}, {1, 1}});
  sequence->cameraFOVAdjust = 62;
  sequence->cameraFOVHijackCurve = Curve::Lines({{0, 0}, {.2f, settings.zoom}, {1, 0}});
  return sequence;
}

// Adds a shot that circles the player's car while it flies over a ramp.
static Ref<ScriptedSequence> AddLeapShot(SceneObject& parent) {
  const Ref<ScriptedSequence> shot = AddSequence(parent, "Leap", {.duration = 2});
  shot->object->Add<KovraEngine::SequenceDurationFromJumpVelocity>();
  shot->isHollywoodSequence = true;
  shot->playSlowMotionAudio = true;
  shot->lookAtPlayer = true;
  shot->timeCurve = Curve::Lines({{0, .3f}, {.75f, .3f}, {1, 1}});
  shot->usePositionRelativeToCar = true;
  shot->cameraPlacement = ScriptedSequence::CameraPlacement::AroundCar;
  shot->transitionAToB = true;
  shot->cameraDeviationSettingsA.RelativeToPlayerForward = true;
  shot->cameraDeviationSettingsB.RelativeToPlayerForward = true;
  shot->ABEaseCurve = Curve::Ease(0, 0, 1, 1);
  shot->lowTimeScaleSteeringBoost = .16f;
  shot->cameraPositionOffsetCurve = Curve({{0, 0}, {.12f, 1}, {.7f, 1}, {1, 0}});
  // Values above 1 count as 1. So the camera looks at the car from halfway to its place until halfway back.
  shot->cameraRotationOffsetCurve = Curve::Lines({{0, 0}, {.12f, 2}, {.8f, 2}, {1, 0}});
  return shot;
}

// Adds the shots of long jumps, from beside the car or from below its exhaust flames.
static void AddLeapShots(SceneObject& parent) {
  Ref<KovraEngine::HollywoodTime> slowMotion = SceneObject::Create("SlowMotion", &parent)->Add<KovraEngine::HollywoodTime>();
  Ref<SceneObject> leaps = SceneObject::Create("Leaps", slowMotion->object);
  for (const float side : {-1.f, 1.f})
    for (const bool isBelow : {false, true}) {
      const Ref<ScriptedSequence> shot = AddLeapShot(*leaps);
      // From A to B, the camera sinks and moves forwards around the car.
      if (isBelow) {
        shot->cameraDeviationPositionA = {1.5f * side, -.6f, -7};
        shot->cameraDeviationPositionB = {5 * side, -2, -3};
        ZoomAndBack(*shot, {.landscape = 62, .upright = 96});
      } else {
        shot->cameraDeviationPositionA = {4 * side, 1.6f, -4.5f};
        shot->cameraDeviationPositionB = {6 * side, -.8f, 0};
        ZoomAndBack(*shot, {.landscape = 85, .upright = 112});
      }
    }
  slowMotion->massiveJumps = leaps->Add<KovraEngine::HollywoodTimeSelector>();
  slowMotion->massiveJumps->startsAtRandom = true;
}

// Adds the shots of takedowns. TakedownSequenceSelector.h describes how they are chosen.
static Ref<TakedownSequenceSelector> AddTakedownShots(SceneObject& parent) {
  Ref<TakedownSequenceSelector> shots = SceneObject::Create("Takedowns", &parent)->Add<TakedownSequenceSelector>();
  SceneObject& root = *shots->object;
  shots->m_LookAtTarget = SceneObject::Create("LookAt", &root)->Transform();
  shots->m_HitSequences = {AddSlowMotionZoom(root, "Hit", {.duration = .35f, .timeScale = .45f, .zoom = .35f})};
  shots->m_MinorSequences = {AddSlowMotionZoom(root, "Minor", {.duration = .8f, .timeScale = .35f, .zoom = .35f})};

  // After some takedowns, the camera shows the wreck while the AI steers. A short slow motion then lets the player find the road.
  const Ref<ScriptedSequence> back = AddSlowMotionZoom(root, "Back", {.duration = .5f, .timeScale = .35f, .zoom = 0});
  back->playerInvincibleInSequence = true;
  const auto addMajorShot = [&](const WreckShot& settings) {
    const Ref<ScriptedSequence> shot = AddWreckShot(root, "Takedown", settings);
    shot->useAIControl = true;
    shot->followOnSequence = back;
    return shot;
  };
  for (const float side : {-1.f, 1.f}) {
    shots->m_MajorSequences.push_back(addMajorShot({.duration = 1.1f, .side = side}));
    shots->m_SpecialTargetSequences.push_back(addMajorShot({.duration = 1.2f, .side = side}));
  }
  shots->m_MajorSequenceCooldown = 24;  // s

  // Shows the wreck from behind the player, through a long lens.
  const Ref<ScriptedSequence> distant =
      AddTakedownShot(root, {.lookAt = shots->m_LookAtTarget, .duration = 1.2f, .timeScale = .4f, .from = {0, 2.4f, -6}});
  ZoomAndBack(*distant, {.landscape = 32, .upright = 57});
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
  constexpr float duration = 30;  // s; the shot stays at its last picture as long as the results are open
  const Ref<ScriptedSequence> shot = AddSequence(parent, "PlayerCrash", {.duration = duration});
  shot->cameraPositionOffsetCurve = Curve::Constant(1);
  shot->cameraRotationOffsetCurve = Curve::Constant(1);
  shot->customLookAtCurve = Curve::Constant(1);
  shot->usePositionRelativeToCar = true;
  shot->staysOverRoad = true;  // the wreck slides far
  shot->waitFlag = SEQUENCE_WAIT_FLAG::waitIndefinitely;
  shot->waitPoint = .9f;
  shot->disableCameraAntiClipping = false;
  shot->cameraFOVAdjust = 56;
  shot->cameraFOVHijackCurve = Curve::Lines({{0, 0}, {.03f, 1}, {1, 1}});
  shot->timeCurve = Curve::Lines({{0, .15f}, {.04f, .3f}, {.1f, 1}, {1, 1}});
  return shot;
}

void AddRaceShots(GameEngine& race, SceneObject& parent) {
  race.respawnSequence = AddRespawnShot(parent);
  race.playerCrashSequence = AddCrashShot(parent);
  race.SetEndSequences(AddEndShots(parent));
  race.SetTakedownSequences(AddTakedownShots(parent));
  race.SetOutOfBounds(AddOutOfBoundsShot(parent));
  AddLeapShots(parent);
}

}  // namespace content
