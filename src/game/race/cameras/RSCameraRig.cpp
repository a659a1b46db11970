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
  FIELD(useOverallEnvelope);
  FIELD(Envelope);
  FIELD(leadInCurve);
  FIELD(locatorTransitionCurve);
  FIELD(FOVCurve);
  FIELD(behaviourType);
  FIELD(exitPoint);
  FIELD(supressEnvironmentalCameraShakes);
  FIELD(ambientRumble);
  FIELD(ambientBroadRumble);
  FIELD(HasSlowMoPhase);
  FIELD(slowMoInPoint);
  FIELD(slowMoDuration);
  FIELD(timeScaleCurve);
  FIELD(superTag);
  FIELD(superDuration);
}
void RSCameraRig::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(rsMotionStack);
  FIELD(UseManualOpponentSpawns);
  FIELD(takedownSpawnPoints);
}

void RSMotionFlow::AimAt(Vector3 place) {
  if (Aims()) {
    locatorA->LookAt(place);
    locatorB->LookAt(place);
  }
}

// Runs the slow motion once. Measured in real time, so that its length doesn't depend on the time scale.
void RSMotionFlow::RunSlowMotion(float way, ScriptedSequence& sequence) {
  if (!HasSlowMoPhase) sequence.timeScaleMultiplierProgrammatic = 1;
  else if (slowMoDuration > 0 && way > slowMoInPoint) {
    slowMoCurrentTime += Timers::UIDT();
    HasSlowMoPhase = slowMoCurrentTime <= slowMoDuration;
    sequence.timeScaleMultiplierProgrammatic = HasSlowMoPhase ? timeScaleCurve.Evaluate(slowMoCurrentTime / slowMoDuration) : 1;
  }
}
void RSMotionFlow::ShowSuper() {
  if (superTag.empty() || superDuration <= 0 || std::exchange(didTriggerSuper, true)) return;
  GameEngine::Instance()->SendHUDEvent({.eventType = HUD_EVENT_TYPE::displaySuper, .eventParam = superDuration});
}

// ---- the rig

void RSCameraRig::Activate() {
  object->SetActive(true);
  _active = true;
  Follow();
}

bool RSCameraRig::TryGetNextManualSpawnPoint(Vector3& position) {
  const bool isLeft = _manualOpponentSpawnIndex < takedownSpawnPoints.size();
  position = isLeft ? takedownSpawnPoints[_manualOpponentSpawnIndex++]->Position() : engine::Vector3Zero;
  return isLeft;
}

void RSCameraRig::Follow() {
  if (rsMotionStack.empty()) return;
  engine::Ref<ScriptedSequence> sequence = GameEngine::Instance()->CurrentScriptedSequence();
  if (!sequence) {
    engine::LogInfo("SS is null,going inactive");
    return object->SetActive(false);
  }
  Move(*GameEngine::PlayerCar()->object->Transform(), *sequence);
}

static void Show(ScriptedSequence& sequence, const Transform& at, float fieldOfView) {
  sequence.cameraDeviationTransformA->SetPositionAndRotation(at.Position(), at.Rotation());
  sequence.cameraFOVAdjust = FieldOfViewAtStart(fieldOfView);
}

void RSCameraRig::Move(const Transform& car, ScriptedSequence& sequence) {
  RSMotionFlow& now = *rsMotionStack[_rsMotionIndex];
  RSMotionFlow* before = _rsMotionIndex > 0 ? rsMotionStack[_rsMotionIndex - 1].Get() : nullptr;
  const bool isFirst = _rsMotionIndex == 0, isLast = _rsMotionIndex + 1 == rsMotionStack.size();
  const float z = car.Position().z, from = now.SegmentEntrance->Position().z, to = now.SegmentExit->Position().z;
  const bool hasLeft = z > to;
  if (hasLeft && isLast) _leadOut = true;
  else if (hasLeft) ++_rsMotionIndex;  // takes effect in the next frame

  now.AimAt(car.Position());
  if (before) before->AimAt(car.Position());
  if (hasLeft && isLast) {
    sequence.overallMagnitude = now.Strength(1);
    return Show(sequence, *now.locatorB, now.FOVCurve.Evaluate(1));
  }
  if (z > from) {
    const float way = (z - from) / (to - from);
    if (isLast && Clamp01(way) > now.exitPoint) _leadOut = true;
    MoveWithin(now, before, way, sequence);
  } else if (isFirst) {
    sequence.overallMagnitude = now.Strength(0);
    Show(sequence, *now.locatorA, now.FOVCurve.Evaluate(0));
  }
  if (!now.Aims() || (before && !before->Aims())) return;
  sequence.cameraDeviationTransformA->LookAt(car.Position());
  sequence.customLookTarget = GameEngine::PlayerCar()->object->Transform();
}

void RSCameraRig::MoveWithin(RSMotionFlow& now, const RSMotionFlow* before, float way, ScriptedSequence& sequence) {
  const float lead = now.leadInCurve.Evaluate(way), share = now.leadInCurve.Evaluate(lead), p = Clamp01(way);
  sequence.overallMagnitude = now.Strength(p);
  if (before) Show(sequence, *before->locatorB, before->FOVCurve.Evaluate(1));
  else Show(sequence, *now.locatorA, now.FOVCurve.Evaluate(0));

  if (engine::Ref<CarCamera> chase = GameEngine::Instance()->Camera()) {
    auto random = [] { return RandomNorv::Value() * RandomNorv::Value(); };
    if (now.ambientRumble > 0) chase->Rumble(now.ambientRumble * random());
    if (now.ambientBroadRumble > 0 && RandomNorv::Value() > .99f) chase->ShakeBroad(now.ambientBroadRumble * random(), 0);
  }
  now.RunSlowMotion(p, sequence);
  now.ShowSuper();
  sequence.supressEnvironmentalCameraShakes = now.supressEnvironmentalCameraShakes;

  const float along = now.locatorTransitionCurve.Evaluate(p);
  const Vector3 place = engine::LerpUnclamped(now.locatorA->Position(), now.locatorB->Position(), along);
  const engine::Quaternion turn = engine::Lerp(now.locatorA->Rotation(), now.locatorB->Rotation(), along);
  Transform& camera = *sequence.cameraDeviationTransformA;
  camera.SetPosition(engine::LerpUnclamped(camera.Position(), place, share));
  camera.SetRotation(engine::Lerp(camera.Rotation(), turn, share));
  sequence.cameraFOVAdjust += (FieldOfViewAtStart(now.FOVCurve.Evaluate(p)) - sequence.cameraFOVAdjust) * share;
}

}  // namespace KovraEngine
