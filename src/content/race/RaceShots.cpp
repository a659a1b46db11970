// The shots during a race. Those after it are in EndShots.cpp.
#include "content/race/RaceShots.h"
#include "content/race/Sequences.h"
#include "game/race/cinematics/HollywoodTime.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/cinematics/SequenceEnterHandlers.h"
#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "game/race/session/GameEngine.h"

using engine::Curve, engine::Ref, engine::SceneObject, KovraEngine::ScriptedSequence;

namespace content {

// ---- takedowns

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

// Adds the shots of takedowns. TakedownSequenceSelector.h describes how they are chosen.
static Ref<TakedownSequenceSelector> AddTakedownShots(SceneObject& parent) {
  const Ref<TakedownSequenceSelector> shots = SceneObject::Create("Takedowns", &parent)->Add<TakedownSequenceSelector>();
  SceneObject& root = *shots->object;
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
  return shots;
}

// ---- long jumps

namespace {
// The camera's movement during a jump. Positions are relative to the car, in m: to its right, up, ahead.
struct JumpView {
  engine::Vector3 from;
  engine::Vector3 to;
  FieldsOfView fields;
};
}  // namespace

// Adds a shot that circles the player's car while it flies over a ramp.
static void AddJumpShot(SceneObject& parent, const JumpView& view) {
  const Ref<ScriptedSequence> shot = AddSequence(parent, "Leap", {.duration = 2});
  shot->object->Add<KovraEngine::SequenceDurationFromJumpVelocity>();
  shot->isHollywoodSequence = true;
  shot->playSlowMotionAudio = true;
  shot->timeCurve = Curve::Lines({{0, .3f}, {.75f, .3f}, {1, 1}});
  shot->lowTimeScaleSteeringBoost = .16f;

  shot->cameraPlacement = ScriptedSequence::CameraPlacement::AroundCar;
  shot->usePositionRelativeToCar = true;
  shot->transitionAToB = true;
  shot->ABEaseCurve = Curve::Ease(0, 0, 1, 1);
  shot->cameraDeviationSettingsA.RelativeToPlayerForward = true;
  shot->cameraDeviationSettingsB.RelativeToPlayerForward = true;
  shot->cameraDeviationPositionA = view.from;
  shot->cameraDeviationPositionB = view.to;
  shot->cameraPositionOffsetCurve = Curve({{0, 0}, {.12f, 1}, {.7f, 1}, {1, 0}});

  shot->lookAtPlayer = true;
  // Values above 1 count as 1. So the camera looks at the car from halfway to its place until halfway back.
  shot->cameraRotationOffsetCurve = Curve::Lines({{0, 0}, {.12f, 2}, {.8f, 2}, {1, 0}});
  SetFieldsOfView(*shot, view.fields);
  shot->cameraFOVHijackCurve = AwayAndBack();
}

// Adds the shots of long jumps, from beside the car or from below its exhaust flames. In each, the camera sinks and moves forwards.
static void AddJumpShots(SceneObject& parent) {
  const Ref<KovraEngine::HollywoodTime> slowMotion = SceneObject::Create("SlowMotion", &parent)->Add<KovraEngine::HollywoodTime>();
  const Ref<SceneObject> jumps = SceneObject::Create("Leaps", slowMotion->object);
  for (const float side : {-1.f, 1.f}) {
    const JumpView beside{.from = {4 * side, 1.6f, -4.5f}, .to = {6 * side, -.8f, 0}, .fields = {.landscape = 85, .upright = 112}};
    const JumpView below{.from = {1.5f * side, -.6f, -7}, .to = {5 * side, -2, -3}, .fields = {.landscape = 62, .upright = 96}};
    AddJumpShot(*jumps, beside);
    AddJumpShot(*jumps, below);
  }
  slowMotion->massiveJumps = jumps->Add<KovraEngine::HollywoodTimeSelector>();
  slowMotion->massiveJumps->startsAtRandom = true;
}

// ---- crashes

// Adds the shot in which the camera descends to a car that has respawned.
static Ref<ScriptedSequence> AddRespawnShot(SceneObject& parent) {
  const Ref<ScriptedSequence> shot = AddSequence(parent, "Respawn", {.duration = .8f});
  shot->cameraPositionOffsetCurve = Curve::Lines({{0, 1}, {1, 0}});
  shot->usePositionRelativeToCar = true;
  shot->cameraDeviationSettingsA.RelativeToPlayerForward = true;
  shot->cameraDeviationPositionA = {0, 6, -16};
  return shot;
}

// Adds the shot of the player's wreck, which stays at its last picture as long as the results are open.
static Ref<ScriptedSequence> AddCrashShot(SceneObject& parent) {
  const Ref<ScriptedSequence> shot = AddSequence(parent, "PlayerCrash", {.duration = 30});
  shot->waitFlag = SEQUENCE_WAIT_FLAG::waitIndefinitely;
  shot->waitPoint = .9f;
  shot->timeCurve = Curve::Lines({{0, .15f}, {.04f, .3f}, {.1f, 1}, {1, 1}});

  shot->cameraPositionOffsetCurve = Curve::Constant(1);
  shot->cameraRotationOffsetCurve = Curve::Constant(1);
  shot->customLookAtCurve = Curve::Constant(1);
  shot->usePositionRelativeToCar = true;
  shot->staysOverRoad = true;  // the wreck slides far
  shot->disableCameraAntiClipping = false;
  shot->cameraFOVAdjust = 56;
  shot->cameraFOVHijackCurve = Curve::Lines({{0, 0}, {.03f, 1}, {1, 1}});
  return shot;
}

void AddRaceShots(GameEngine& race, SceneObject& parent) {
  race.respawnSequence = AddRespawnShot(parent);
  race.playerCrashSequence = AddCrashShot(parent);
  race.SetEndSequences(AddEndShots(parent));
  race.SetTakedownSequences(AddTakedownShots(parent));
  race.SetOutOfBounds(AddOutOfBoundsShot(parent));
  AddJumpShots(parent);
}

}  // namespace content
