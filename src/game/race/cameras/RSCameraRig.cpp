#include "game/race/cameras/RSCameraRig.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/SceneCameras.h"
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

void RSMotionFlow::AimAt(Vector3 position) {
  if (Aims()) {
    locatorA->LookAt(position);
    locatorB->LookAt(position);
  }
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

// Shows the race's title once. The text of superTag isn't shown: it only decides whether there is a title.
void RSMotionFlow::ShowSuper() {
  if (superTag.empty() || superDuration <= 0 || didTriggerSuper) return;
  didTriggerSuper = true;
  GameEngine::Instance()->SendHUDEvent({.eventType = HUD_EVENT_TYPE::displaySuper, .eventParam = superDuration});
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
    engine::LogInfo("The scripted sequence of the start has ended");
    return object->SetActive(false);
  }
  Move(*GameEngine::PlayerCar()->object->Transform(), *sequence);
}

static void SetSequenceCamera(ScriptedSequence& sequence, const Transform& location, float fieldOfView) {
  sequence.cameraDeviationTransformA->SetPositionAndRotation(location.Position(), location.Rotation());
  sequence.cameraFOVAdjust = RollingStartFieldOfView(fieldOfView);
}

// Stays at the end of the last segment until the sequence is over.
static void HoldLastShot(RSMotionFlow& segment, ScriptedSequence& sequence) {
  sequence.overallMagnitude = segment.Strength(1);
  segment.RunSlowMotion(/*progress=*/1, sequence);  // the slow motion may not be over yet
  SetSequenceCamera(sequence, *segment.locatorB, segment.FOVCurve.Evaluate(1));
}

void RSCameraRig::Move(const Transform& car, ScriptedSequence& sequence) {
  RSMotionFlow& segment = *rsMotionStack[_rsMotionIndex];
  RSMotionFlow* previous = _rsMotionIndex > 0 ? rsMotionStack[_rsMotionIndex - 1].Get() : nullptr;
  const bool isLast = _rsMotionIndex + 1 == rsMotionStack.size();
  const float carZ = car.Position().z;
  const float entranceZ = segment.SegmentEntrance->Position().z;
  const float exitZ = segment.SegmentExit->Position().z;
  segment.AimAt(car.Position());
  if (previous) previous->AimAt(car.Position());

  const bool hasPassedExit = carZ > exitZ;
  if (hasPassedExit && isLast) {
    _leadOut = true;
    return HoldLastShot(segment, sequence);
  }
  if (hasPassedExit) ++_rsMotionIndex;  // from the next frame on; this frame still shows the end of the current segment

  // Between two segments, the camera stays at the end of the first one.
  if (carZ > entranceZ) {
    const float progress = (carZ - entranceZ) / (exitZ - entranceZ);
    if (isLast && Clamp01(progress) > segment.exitPoint) _leadOut = true;
    MoveWithinSegment(segment, previous, progress, sequence);
  } else if (!previous) {  // before the first entrance
    sequence.overallMagnitude = segment.Strength(0);
    SetSequenceCamera(sequence, *segment.locatorA, segment.FOVCurve.Evaluate(0));
  }

  if (segment.Aims() && (!previous || previous->Aims())) {
    // The rotations of two locators were interpolated, so the camera has to be aimed again.
    sequence.cameraDeviationTransformA->LookAt(car.Position());
    sequence.customLookTarget = GameEngine::PlayerCar()->object->Transform();
  }
}

// Shakes the camera, slows down time and shows the title, as far as the segment asks for it.
static void PlayEffects(RSMotionFlow& segment, float progress, ScriptedSequence& sequence) {
  if (const engine::Ref<CarCamera> chaseCamera = GameEngine::Instance()->Camera()) {
    const auto random = [] { return RandomNorv::Value() * RandomNorv::Value(); };
    if (segment.ambientRumble > 0) chaseCamera->Rumble(segment.ambientRumble * random());
    if (segment.ambientBroadRumble > 0 && RandomNorv::Value() > .99f)  // not used by the game yet
      chaseCamera->ShakeBroad(segment.ambientBroadRumble * random());
  }
  segment.RunSlowMotion(progress, sequence);
  segment.ShowSuper();
  sequence.supressEnvironmentalCameraShakes = segment.supressEnvironmentalCameraShakes;
}

void RSCameraRig::MoveWithinSegment(
    RSMotionFlow& segment, const RSMotionFlow* previous, float progress, ScriptedSequence& sequence) {
  // The curve is applied twice, which makes a gentle start gentler still.
  const float leadIn = segment.leadInCurve.Evaluate(progress);
  const float weight = segment.leadInCurve.Evaluate(leadIn);
  const float clampedProgress = Clamp01(progress);
  sequence.overallMagnitude = segment.Strength(clampedProgress);

  // The camera moves from the end of the previous segment to its place in the current segment.
  if (previous) SetSequenceCamera(sequence, *previous->locatorB, previous->FOVCurve.Evaluate(1));
  else SetSequenceCamera(sequence, *segment.locatorA, segment.FOVCurve.Evaluate(0));
  PlayEffects(segment, clampedProgress, sequence);

  // The camera's place in this segment is between the two locators.
  const float transition = segment.locatorTransitionCurve.Evaluate(clampedProgress);
  const Vector3 position = engine::LerpUnclamped(segment.locatorA->Position(), segment.locatorB->Position(), transition);
  const engine::Quaternion rotation = engine::Lerp(segment.locatorA->Rotation(), segment.locatorB->Rotation(), transition);

  Transform& camera = *sequence.cameraDeviationTransformA;
  camera.SetPosition(engine::LerpUnclamped(camera.Position(), position, weight));
  camera.SetRotation(engine::Lerp(camera.Rotation(), rotation, weight));
  sequence.cameraFOVAdjust +=
      (RollingStartFieldOfView(segment.FOVCurve.Evaluate(clampedProgress)) - sequence.cameraFOVAdjust) * weight;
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
