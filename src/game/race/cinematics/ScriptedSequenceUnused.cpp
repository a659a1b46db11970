// Effects of SequenceUnusedSettings, which no sequence uses yet. SequenceCamera contains the effects on the camera.
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/physics/RigidBody.h"
#include "game/race/cinematics/ScriptedSequence.h"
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

// In the order of SequenceUnusedSettings.h, which describes the fields.
void SequenceUnusedSettings::Declare(engine::Declaration& d) {
  FIELD(enableCameraOnSequenceStart);
  FIELD(endSequenceIfWaitConditionMet);
  FIELD(autoEndIfCarOnGround);
  FIELD(autoEndAfterVelocityApex);
  FIELD(disableSceneObjectAfterPlaying);
  FIELD(RejectNewScriptedSequencesBeforeExire);
  FIELD(alwaysTriggerInEditor);

  FIELD(IsIngameCinematicCutScene);
  FIELD(playerTeleportOnSequenceStart);
  FIELD(aiTeleportOnSequenceStart);
  FIELD(multiplyPlayerControlByTimeScale);
  FIELD(AffectCarSpeed);
  FIELD(carSpeedCurve);

  FIELD(alwaysFullMagnitude);
  FIELD(holdingTimeScaleMultiplier);
  FIELD(timeTransform);
  FIELD(multiplyTimeScaleByPlayerNavigatorDanager);

  FIELD(cameraUpdateMode);
  FIELD(cameraDeviationTransformB);
  FIELD(cameraOffsetPositionA);
  FIELD(cameraOffsetPositionB);
  FIELD(usePlayerRotation);
  FIELD(SetCameraBehindPlayerForCustomLookTarget);
  FIELD(CameraDistanceBehindPlayer);
  FIELD(restrictAngleDeviation);
  FIELD(maxDegreesDeviation);

  FIELD(FOVTransform);
  FIELD(cameraFOVLerp);

  FIELD(useReverseGameplayCam);
  FIELD(cameraDistanceAffectCurve);
  FIELD(affectShakeAndSlam);
  FIELD(shakeAndSlamCurve);
}

// ---- start and end

static void Teleport(Ref<DriftCar> car, const engine::Transform& to) {
  if (!car) return;
  car->DisableSkids();
  // The car has to be at its new place before the following calls, since ground, navigation nodes
  // and track position depend on where it stands.
  car->object->Transform()->SetPositionAndRotation(to.Position(), to.Rotation());
  car->Handling()->SnapToGround(/*castDist=*/1000);
  if (car->Navigator()) car->Navigator()->InitNodes();
  car->CalculatePositionOnTrack({.resetMax = true});
}

void ScriptedSequence::TeleportCars() const {
  if (playerTeleportOnSequenceStart) Teleport(GameEngine::PlayerCar(), *playerTeleportOnSequenceStart);
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  // The player's car is moved even without a car manager; only the rivals need one.
  if (!race || !race->CarManager()) return;
  const auto& rivals = race->CarManager()->GetRivalCarsNonAlloc();
  for (size_t i = 0; i < aiTeleportOnSequenceStart.size(); ++i) {
    const Ref<engine::Transform> place = aiTeleportOnSequenceStart[i];
    // A null entry is logged but keeps its index, so later places still go to the right rivals:
    // with the places P, null, Q, rivals 0 and 2 move and rival 1 stays. Places beyond the last
    // rival are ignored.
    if (!place) engine::LogError("### null entry in aiTeleportOnSequenceStart list > sequence: " + object->name);
    else if (i < rivals.size()) Teleport(rivals[i], *place);
  }
}

bool ScriptedSequence::EndsEarly() const {
  // NONE is excluded because a sequence without a condition has nothing to fulfil and must not end
  // for that reason. This test doesn't compare the time with WaitTime, so a condition that is met
  // early can end the sequence before its wait point. It comes before the lookup of the player's
  // car, which it doesn't need.
  if (endSequenceIfWaitConditionMet && waitFlag != SEQUENCE_WAIT_FLAG::NONE && !IsWaiting()) return true;
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) return false;
  const DriftHandling& handling = *player->Handling();
  if (autoEndIfCarOnGround && handling.IsTouchingGround()) return true;
  // Tests only the current vertical speed, so a car that is already falling when the sequence
  // starts ends it at the first check.
  return autoEndAfterVelocityApex && handling.carRB->Velocity().y < 0;
}

// ---- time scale

float ScriptedSequence::HoldingFactor() const {
  // With a sequenceDuration of 4 s and a waitPoint of .5, the factor applies from 2 s on, until
  // the condition is met. Before and after that it is 1.
  const bool isHeld = _currentTime >= WaitTime() && IsWaiting();
  return isHeld ? holdingTimeScaleMultiplier : 1;
}

// The more likely a collision, the slower time passes, but not slower than a tenth of its normal speed.
float ScriptedSequence::MaxTimeScaleInDanger() const {
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  // Infinity instead of 1, so that a time scale above 1 isn't limited while the setting is off or
  // there is no navigator.
  if (!multiplyTimeScaleByPlayerNavigatorDanager || !player || !player->Navigator()) return engine::Infinity;
  const float danger = player->Navigator()->VelProbeDanger();  // 0 to 1
  // A danger of .3 allows at most .7. A danger of .95 would leave .05, which is raised to .1, so
  // that time never stops here.
  return engine::Clamp(1 - danger, .1f, 1);
}

// ---- steering and camera

float ScriptedSequence::CarSpeedCurrent() const { return AffectCarSpeed ? EvaluateCurve(carSpeedCurve, 1) : 1; }

// The factor is a neutral 1 if the switch is off, and also if it is on but the curve isn't set.
float ScriptedSequence::SlamFactor() const { return affectShakeAndSlam ? EvaluateCurve(shakeAndSlamCurve, 1) : 1; }

Vector3 ScriptedSequence::AdditionalOffset() const {
  // The shift follows the progress in a straight line and is weighted like the camera's move, so
  // it disappears in the chase view. With heights of 2 m for A and 4 m for B, a progress of .5 and
  // a weight of .5, the camera rises by 3 * .5 = 1.5 m.
  return engine::Lerp(cameraOffsetPositionA, cameraOffsetPositionB, SequenceP()) * PositionOffsetPercentage();
}

// Turns the transforms once, towards the object's position at the time of the call; it doesn't
// keep them aimed afterwards. Either transform may be null.
void ScriptedSequence::SetTransformLookAtOrigin() {
  for (auto& pose : {cameraDeviationTransformA, cameraDeviationTransformB})
    if (pose) pose->LookAt(object->Transform()->Position());
}

}  // namespace KovraEngine
