#include "game/race/cameras/RSCameraRig.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/NarrowScreenView.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Clamp01, engine::Transform, engine::Vector3;

namespace KovraEngine {

REGISTER(RSMotionFlow);
REGISTER(RSCameraRig);

void RSMotionFlow::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(SegmentEntrance);
  FIELD(SegmentExit);
  FIELD(locatorA);
  FIELD(locatorB);
  FIELD(leadInCurve);
  FIELD(locatorTransitionCurve);
  FIELD(FOVCurve);
  FIELD(supressEnvironmentalCameraShakes);
  FIELD(ambientRumble);
  FIELD(HasSlowMoPhase);
  FIELD(slowMoInPoint);
  FIELD(slowMoDuration);
  FIELD(timeScaleCurve);
  FIELD(superTag);
  FIELD(superDuration);

  // ---- not used by the game yet
  FIELD(behaviourType);
  FIELD(useOverallEnvelope);
  FIELD(Envelope);
  FIELD(exitPoint);
  FIELD(ambientBroadRumble);
}

void RSCameraRig::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(rsMotionStack);

  // ---- not used by the game yet
  FIELD(UseManualOpponentSpawns);
  FIELD(takedownSpawnPoints);
}

// ---- a segment

void RSMotionFlow::AimAt(Vector3 position) {
  if (!Aims()) return;
  locatorA->LookAt(position);
  locatorB->LookAt(position);
}

// Runs the slow motion once. Its length is measured in real time, so that it doesn't depend on the time scale.
void RSMotionFlow::RunSlowMotion(float progress, ScriptedSequence& sequence) {
  const bool isOver = slowMoCurrentTime > slowMoDuration;
  if (!HasSlowMoPhase || isOver) {
    sequence.timeScaleMultiplierProgrammatic = 1;
  } else if (slowMoDuration > 0 && progress > slowMoInPoint) {
    slowMoCurrentTime += Timers::UIDT();
    const float slowMoProgress = slowMoCurrentTime / slowMoDuration;
    sequence.timeScaleMultiplierProgrammatic = slowMoProgress <= 1 ? timeScaleCurve.Evaluate(slowMoProgress) : 1;
  }
}

// The HUD shows the race's title. The text of superTag only decides whether there is a title.
void RSMotionFlow::ShowSuper() {
  if (superTag.empty() || superDuration <= 0 || didTriggerSuper) return;
  didTriggerSuper = true;
  GameEngine::Instance()->SendHUDEvent({.eventType = HUD_EVENT_TYPE::displaySuper, .eventParam = superDuration});
}

// ---- the camera within a segment

static void SetSequenceCamera(ScriptedSequence& sequence, const Transform& location, float fieldOfView) {
  sequence.cameraDeviationTransformA->SetPositionAndRotation(location.Position(), location.Rotation());
  sequence.cameraFOVAdjust = RollingStartFieldOfView(fieldOfView);
}

static void ShowStart(const RSMotionFlow& segment, ScriptedSequence& sequence) {
  SetSequenceCamera(sequence, *segment.locatorA, segment.FOVCurve.Evaluate(0));
}
static void ShowEnd(const RSMotionFlow& segment, ScriptedSequence& sequence) {
  SetSequenceCamera(sequence, *segment.locatorB, segment.FOVCurve.Evaluate(1));
}

// Moves the camera from its present place towards its place between the locators. weight: 0 to 1, the share of this way
static void MoveTowardsPath(const RSMotionFlow& segment, float progress, float weight, ScriptedSequence& sequence) {
  const float transition = segment.locatorTransitionCurve.Evaluate(progress);
  const Vector3 position = engine::LerpUnclamped(segment.locatorA->Position(), segment.locatorB->Position(), transition);
  const engine::Quaternion rotation = engine::Lerp(segment.locatorA->Rotation(), segment.locatorB->Rotation(), transition);
  const float fieldOfView = RollingStartFieldOfView(segment.FOVCurve.Evaluate(progress));

  Transform& camera = *sequence.cameraDeviationTransformA;
  camera.SetPosition(engine::LerpUnclamped(camera.Position(), position, weight));
  camera.SetRotation(engine::Lerp(camera.Rotation(), rotation, weight));
  sequence.cameraFOVAdjust = engine::LerpUnclamped(sequence.cameraFOVAdjust, fieldOfView, weight);
}

// Small values are more frequent than large ones.
static float RandomShareOfShake() { return RandomNorv::Value() * RandomNorv::Value(); }

static void RumbleCamera(const RSMotionFlow& segment) {
  const engine::Ref<CarCamera> chaseCamera = GameEngine::Instance()->Camera();
  if (!chaseCamera) return;
  if (segment.ambientRumble > 0) chaseCamera->Rumble(segment.ambientRumble * RandomShareOfShake());
  if (segment.ambientBroadRumble > 0 && RandomNorv::Value() > .99f)  // not used by the game yet
    chaseCamera->ShakeBroad(segment.ambientBroadRumble * RandomShareOfShake());
}

// previous: the segment before this one, or null
static void PlaySegment(RSMotionFlow& segment, const RSMotionFlow* previous, float progress, ScriptedSequence& sequence) {
  const float clampedProgress = Clamp01(progress);
  sequence.overallMagnitude = segment.Strength(clampedProgress);
  sequence.supressEnvironmentalCameraShakes = segment.supressEnvironmentalCameraShakes;
  RumbleCamera(segment);
  segment.RunSlowMotion(clampedProgress, sequence);
  segment.ShowSuper();

  // The camera begins where the previous segment has left it. The curve is applied twice, which makes a gentle start gentler still.
  if (previous) ShowEnd(*previous, sequence);
  else ShowStart(segment, sequence);
  const float leadIn = segment.leadInCurve.Evaluate(progress);
  MoveTowardsPath(segment, clampedProgress, segment.leadInCurve.Evaluate(leadIn), sequence);
}

// Stays at the end of the last segment until the sequence is over.
static void HoldLastShot(RSMotionFlow& segment, ScriptedSequence& sequence) {
  sequence.overallMagnitude = segment.Strength(1);
  segment.RunSlowMotion(/*progress=*/1, sequence);  // the slow motion may not be over yet
  ShowEnd(segment, sequence);
}

// ---- the rig

void RSCameraRig::Activate() {
  object->SetActive(true);
  _active = true;
  Follow();
}

void RSCameraRig::Follow() {
  if (rsMotionStack.empty()) return;
  const engine::Ref<ScriptedSequence> sequence = GameEngine::Instance()->CurrentScriptedSequence();
  if (!sequence) {
    engine::LogInfo("SS is null,going inactive");  // SS: the scripted sequence of the start
    return object->SetActive(false);
  }
  Move(GameEngine::PlayerCar()->object->Transform(), *sequence);
}

void RSCameraRig::Move(const engine::Ref<Transform>& car, ScriptedSequence& sequence) {
  RSMotionFlow& segment = *rsMotionStack[_rsMotionIndex];
  RSMotionFlow* previous = _rsMotionIndex > 0 ? rsMotionStack[_rsMotionIndex - 1].Get() : nullptr;
  const bool isLast = _rsMotionIndex + 1 == rsMotionStack.size();
  segment.AimAt(car->Position());
  if (previous) previous->AimAt(car->Position());

  const float carZ = car->Position().z;
  const float entranceZ = segment.SegmentEntrance->Position().z;
  const float exitZ = segment.SegmentExit->Position().z;
  const bool hasPassedExit = carZ > exitZ;
  if (hasPassedExit && isLast) {
    _leadOut = true;
    return HoldLastShot(segment, sequence);
  }
  if (hasPassedExit) ++_rsMotionIndex;  // from the next frame on; this frame still shows the end of the current segment

  // Before the first segment, the camera waits at its start. Between two segments, it stays at the end of the first one.
  if (carZ > entranceZ) {
    const float progress = (carZ - entranceZ) / (exitZ - entranceZ);
    PlaySegment(segment, previous, progress, sequence);
    if (isLast && Clamp01(progress) > segment.exitPoint) _leadOut = true;  // not used by the game yet
  } else if (!previous) {
    sequence.overallMagnitude = segment.Strength(0);
    ShowStart(segment, sequence);
  }

  // The camera's rotation is a mixture of those of two or three locators, so the camera has to be aimed again.
  if (segment.Aims() && (!previous || previous->Aims())) {
    sequence.cameraDeviationTransformA->LookAt(car->Position());
    sequence.customLookTarget = car;
  }
}

// ---- not used by the game yet

bool RSCameraRig::TryGetNextManualSpawnPoint(Vector3& position) {
  position = engine::Vector3Zero;
  if (_manualOpponentSpawnIndex >= takedownSpawnPoints.size()) return false;
  position = takedownSpawnPoints[_manualOpponentSpawnIndex]->Position();
  ++_manualOpponentSpawnIndex;
  return true;
}

}  // namespace KovraEngine
