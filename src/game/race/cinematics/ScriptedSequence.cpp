#include "game/race/cinematics/ScriptedSequence.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/physics/RigidBody.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Quaternion, engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(ScriptedSequence);

engine::Static<engine::Event<>> ScriptedSequence::SequenceDeactivated;

void SequenceCameraPose::DeviationSettings::Declare(engine::Declaration& d) { FIELD(RelativeToPlayerForward); }
void SequenceFieldOfView::FovLerp::Declare(engine::Declaration& d) {
  FIELD(Enabled);
  FIELD(Start);
  FIELD(End);
  FIELD(Curve);
}

void ScriptedSequence::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(triggerID);
  FIELD(overallMagnitude);
  FIELD(alwaysFullMagnitude);
  FIELD(isIntroSequence);
  FIELD(alwaysTriggerInEditor);
  FIELD(isHollywoodSequence);
  FIELD(hollywoodTriggerChance);
  FIELD(sequenceDuration);
  FIELD(runOnce);
  FIELD(waitFlag);
  FIELD(waitPoint);
  FIELD(endSequenceIfWaitConditionMet);
  FIELD(holdingTimeScaleMultiplier);
  FIELD(autoEndIfCarOnGround);
  FIELD(autoEndAfterVelocityApex);
  FIELD(enableCameraOnSequenceStart);
  FIELD(disableSceneObjectAfterPlaying);
  FIELD(BroadcastOnSequenceEnd);
  FIELD(BroadcastMSG);
  FIELD(useAIControl);
  FIELD(playerInvincibleInSequence);
  FIELD(followOnSequence);
  FIELD(IsIngameCinematicCutScene);
  FIELD(RejectNewScriptedSequencesBeforeExire);
  FIELD(playerTeleportOnSequenceStart);
  FIELD(aiTeleportOnSequenceStart);
  FIELD(timeCurve);
  FIELD(timeTransform);
  FIELD(timeScaleMultiplierProgrammatic);
  FIELD(multiplyTimeScaleByPlayerNavigatorDanager);
  FIELD(multiplyPlayerControlByTimeScale);
  FIELD(lowTimeScaleSteeringBoost);
  FIELD(AffectCarSpeed);
  FIELD(carSpeedCurve);
  FIELD(playSlowMotionAudio);
  FIELD(slowMotionEndTrigger);
  FIELD(slowMotionFadeInDuration);
  FIELD(slowMotionFadeOutDuration);
  FIELD(cameraUpdateMode);
  FIELD(useReverseGameplayCam);
  FIELD(disableCameraAntiClipping);
  FIELD(restrictAngleDeviation);
  FIELD(maxDegreesDeviation);
  FIELD(ShakeCameraOnTrigger);
  FIELD(CameraShakeAmplitude);
  FIELD(supressEnvironmentalCameraShakes);
  FIELD(affectShakeAndSlam);
  FIELD(shakeAndSlamCurve);
  FIELD(lookAtPlayer);
  FIELD(applyRotationDeviationToLookAt);
  FIELD(customLookTarget);
  FIELD(SetCameraBehindPlayerForCustomLookTarget);
  FIELD(CameraDistanceBehindPlayer);
  FIELD(customLookAtCurve);
  FIELD(LookOffsetCurve);
  FIELD(LookOffset);
  FIELD(gameplayCameraDistanceOverride);
  FIELD(cameraDistanceAffectCurve);
  FIELD(usePositionRelativeToCar);
  FIELD(usePlayerRotation);
  FIELD(staysOverRoad);
  FIELD(goesRoundCar);
  FIELD(isBesideTarget);
  FIELD(isBeforeBoth);
  FIELD(keepsCarInPicture);
  FIELD(cameraPositionOffsetCurve);
  FIELD(cameraRotationOffsetCurve);
  FIELD(cameraDeviationSettingsA);
  FIELD(cameraDeviationPositionA);
  FIELD(cameraDeviationRotationA);
  FIELD(cameraDeviationTransformA);
  FIELD(cameraDeviationSettingsB);
  FIELD(cameraDeviationPositionB);
  FIELD(cameraDeviationRotationB);
  FIELD(cameraDeviationTransformB);
  FIELD(transitionAToB);
  FIELD(ABEaseCurve);
  FIELD(cameraOffsetPositionA);
  FIELD(cameraOffsetPositionB);
  FIELD(FOVTransform);
  FIELD(cameraFOVHijackCurve);
  FIELD(cameraFOVAdjust);
  FIELD(cameraFOVLerp);
}

// ---- playback

void ScriptedSequence::Reset() {
  _didRun = _didManualExpire = _waitFlagCleared = false;
  _currentTime = 0;
}

bool ScriptedSequence::Activate(bool reset) {
  if (runOnce && _didRun) return false;
  if (reset) Reset();
  _didRun = true;
  for (auto& component : object->Components())
    if (auto* handler = dynamic_cast<IScriptedSequenceEnterHandler*>(component.get())) handler->OnSequenceEnter(*this);
  if (playerTeleportOnSequenceStart) Teleport(GameEngine::PlayerCar(), *playerTeleportOnSequenceStart);
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->CarManager()) {
    const auto& rivals = race->CarManager()->GetRivalCarsNonAlloc();
    for (size_t i = 0; i < aiTeleportOnSequenceStart.size(); ++i) {
      if (!aiTeleportOnSequenceStart[i])
        engine::LogError("### null entry in aiTeleportOnSequenceStart list > sequence: " + object->name);
      else if (i < rivals.size()) Teleport(rivals[i], *aiTeleportOnSequenceStart[i]);
    }
  }
  Started();
  return true;
}

// The order matters: the car is snapped to the ground with its previous rotation.
void ScriptedSequence::Teleport(Ref<DriftCar> car, const engine::Transform& to) {
  if (!car) return;
  car->DisableSkids();
  car->object->Transform()->SetPosition(to.Position());
  car->Handling()->SnapToGround(/*castDist=*/1000);
  car->object->Transform()->SetRotation(to.Rotation());
  if (car->Navigator()) car->Navigator()->InitNodes();
  car->CalculatePositionOnTrack({.resetMax = true});
}

bool ScriptedSequence::IsWaiting() const {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return waitFlag != SEQUENCE_WAIT_FLAG::NONE && race && !race->CheckSequenceWaitFlag(waitFlag);
}

void ScriptedSequence::UpdateSequence() {
  _currentTime += GameEngine::Instance()->UnscaledDeltaTime();
  if (!IsWaiting()) _waitFlagCleared = true;
  if (!_waitFlagCleared) _currentTime = engine::Clamp(_currentTime, 0, waitPoint * sequenceDuration);
  if (endSequenceIfWaitConditionMet && waitFlag != SEQUENCE_WAIT_FLAG::NONE && !IsWaiting()) Expire();
  Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) return;
  if (autoEndIfCarOnGround && player->Handling()->IsTouchingGround()) Expire();
  if (autoEndAfterVelocityApex && player->Handling()->carRB->Velocity().y < 0) Expire();
}

void ScriptedSequence::Deactivate() {
  if (disableSceneObjectAfterPlaying) object->SetActive(false);
  SequenceDeactivated();
}

float ScriptedSequence::TimeScaleCurrent() const {
  if (timeTransform) return timeTransform->LocalPosition().y;
  float scale = EvaluateCurve(timeCurve, 1);
  if (_currentTime >= waitPoint * sequenceDuration && IsWaiting()) scale *= holdingTimeScaleMultiplier;
  scale = (scale - 1) * Magnitude() + 1;
  Ref<DriftCar> player = GameEngine::PlayerCar();
  if (multiplyTimeScaleByPlayerNavigatorDanager && player && player->Navigator())
    scale = std::min(scale, engine::Clamp(1 - player->Navigator()->VelProbeDanger(), .1f, 1));
  return scale * timeScaleMultiplierProgrammatic;
}

// ---- camera

Vector3 ScriptedSequence::Deviation(Vector3 offset, const DeviationSettings& settings) const {
  Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) return offset;
  const engine::Transform& car = *player->object->Transform();
  return (usePositionRelativeToCar ? car.Position() : engine::Vector3Zero) +
      (settings.RelativeToPlayerForward ? car.Rotation() * offset : offset);
}

Vector3 ScriptedSequence::PositionCurrent() const {
  const float progress = EvaluateCurve(ABEaseCurve, SequenceP());
  if (cameraDeviationTransformA) {
    const Vector3 from = cameraDeviationTransformA->Position();
    if (!cameraDeviationTransformB || !transitionAToB) return from;
    return engine::LerpUnclamped(from, cameraDeviationTransformB->Position(), progress);
  }
  const Vector3 from = Deviation(cameraDeviationPositionA, cameraDeviationSettingsA);
  return transitionAToB ? engine::LerpUnclamped(from, Deviation(cameraDeviationPositionB, cameraDeviationSettingsB), progress)
                        : from;
}

Quaternion ScriptedSequence::RotationCurrent() const {
  const float progress = EvaluateCurve(ABEaseCurve, SequenceP());
  if (cameraDeviationTransformA) {
    const Quaternion from = cameraDeviationTransformA->Rotation();
    if (!cameraDeviationTransformB || !transitionAToB) return from;
    return engine::Lerp(from, cameraDeviationTransformB->Rotation(), progress);
  }
  const Quaternion from = engine::Euler(cameraDeviationRotationA);
  return transitionAToB ? engine::Lerp(from, engine::Euler(cameraDeviationRotationB), progress) : from;
}

void ScriptedSequence::SetTransformLookAtOrigin() {
  for (auto& pose : {cameraDeviationTransformA, cameraDeviationTransformB})
    if (pose) pose->LookAt(object->Transform()->Position());
}

}  // namespace KovraEngine
