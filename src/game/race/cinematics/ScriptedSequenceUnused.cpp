// Effects of SequenceUnusedSettings, which no sequence uses yet. Those on the camera are in CarCameraUnused.cpp.
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/physics/RigidBody.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/cinematics/SequenceUnusedSettings.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

void SequenceUnusedSettings::FovLerp::Declare(engine::Declaration& d) {
  FIELD(Enabled);
  FIELD(Start);
  FIELD(End);
  FIELD(Curve);
}

void SequenceUnusedSettings::Declare(engine::Declaration& d) {
  FIELD(alwaysFullMagnitude);
  FIELD(alwaysTriggerInEditor);
  FIELD(endSequenceIfWaitConditionMet);
  FIELD(holdingTimeScaleMultiplier);
  FIELD(autoEndIfCarOnGround);
  FIELD(autoEndAfterVelocityApex);
  FIELD(enableCameraOnSequenceStart);
  FIELD(disableSceneObjectAfterPlaying);
  FIELD(IsIngameCinematicCutScene);
  FIELD(RejectNewScriptedSequencesBeforeExire);
  FIELD(playerTeleportOnSequenceStart);
  FIELD(aiTeleportOnSequenceStart);
  FIELD(timeTransform);
  FIELD(multiplyTimeScaleByPlayerNavigatorDanager);
  FIELD(multiplyPlayerControlByTimeScale);
  FIELD(AffectCarSpeed);
  FIELD(carSpeedCurve);
  FIELD(cameraUpdateMode);
  FIELD(useReverseGameplayCam);
  FIELD(restrictAngleDeviation);
  FIELD(maxDegreesDeviation);
  FIELD(affectShakeAndSlam);
  FIELD(shakeAndSlamCurve);
  FIELD(SetCameraBehindPlayerForCustomLookTarget);
  FIELD(CameraDistanceBehindPlayer);
  FIELD(cameraDistanceAffectCurve);
  FIELD(usePlayerRotation);
  FIELD(cameraDeviationTransformB);
  FIELD(cameraOffsetPositionA);
  FIELD(cameraOffsetPositionB);
  FIELD(FOVTransform);
  FIELD(cameraFOVLerp);
}

static void Teleport(Ref<DriftCar> car, const engine::Transform& to) {
  if (!car) return;
  car->DisableSkids();
  car->object->Transform()->SetPositionAndRotation(to.Position(), to.Rotation());
  car->Handling()->SnapToGround(/*castDist=*/1000);
  if (car->Navigator()) car->Navigator()->InitNodes();
  car->CalculatePositionOnTrack({.resetMax = true});
}

void ScriptedSequence::TeleportCars() const {
  if (playerTeleportOnSequenceStart) Teleport(GameEngine::PlayerCar(), *playerTeleportOnSequenceStart);
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager()) return;
  const auto& rivals = race->CarManager()->GetRivalCarsNonAlloc();
  for (size_t i = 0; i < aiTeleportOnSequenceStart.size(); ++i) {
    if (!aiTeleportOnSequenceStart[i])
      engine::LogError("### null entry in aiTeleportOnSequenceStart list > sequence: " + object->name);
    else if (i < rivals.size()) Teleport(rivals[i], *aiTeleportOnSequenceStart[i]);
  }
}

bool ScriptedSequence::EndsEarly() const {
  if (endSequenceIfWaitConditionMet && waitFlag != SEQUENCE_WAIT_FLAG::NONE && !IsWaiting()) return true;
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) return false;
  return (autoEndIfCarOnGround && player->Handling()->IsTouchingGround()) ||
      (autoEndAfterVelocityApex && player->Handling()->carRB->Velocity().y < 0);
}

float ScriptedSequence::HoldingFactor() const {
  return _currentTime >= waitPoint * sequenceDuration && IsWaiting() ? holdingTimeScaleMultiplier : 1;
}

// Returns the highest time scale that is allowed now: the more likely a collision, the lower, but at least .1.
float ScriptedSequence::MaxTimeScaleInDanger() const {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!multiplyTimeScaleByPlayerNavigatorDanager || !player || !player->Navigator()) return engine::Infinity;
  const float danger = player->Navigator()->VelProbeDanger();  // 0 to 1
  return engine::Clamp(1 - danger, .1f, 1);
}

float ScriptedSequence::SlamFactor() const { return affectShakeAndSlam ? EvaluateCurve(shakeAndSlamCurve, 1) : 1; }
Vector3 ScriptedSequence::AdditionalOffset() const {
  return engine::Lerp(cameraOffsetPositionA, cameraOffsetPositionB, SequenceP()) * PositionOffsetPercentage();
}

void ScriptedSequence::SetTransformLookAtOrigin() {
  for (auto& pose : {cameraDeviationTransformA, cameraDeviationTransformB})
    if (pose) pose->LookAt(object->Transform()->Position());
}

}  // namespace KovraEngine
