#include "game/race/cinematics/ScriptedSequence.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Quaternion, engine::Ref, engine::Vector3;

// Effects of settings that no sequence uses yet are in ScriptedSequenceUnused.cpp.

namespace KovraEngine {

REGISTER(ScriptedSequence);

engine::Static<engine::Event<>> ScriptedSequence::SequenceDeactivated;

void SequenceCameraPose::DeviationSettings::Declare(engine::Declaration& d) { FIELD(RelativeToPlayerForward); }

void ScriptedSequence::Declare(engine::Declaration& d) {
  Component::Declare(d);
  SequenceUnusedSettings::Declare(d);
  FIELD(triggerID);
  FIELD(overallMagnitude);
  FIELD(isIntroSequence);
  FIELD(isHollywoodSequence);
  FIELD(hollywoodTriggerChance);
  FIELD(sequenceDuration);
  FIELD(runOnce);
  FIELD(waitFlag);
  FIELD(waitPoint);
  FIELD(BroadcastOnSequenceEnd);
  FIELD(BroadcastMSG);
  FIELD(useAIControl);
  FIELD(playerInvincibleInSequence);
  FIELD(followOnSequence);
  FIELD(timeCurve);
  FIELD(timeScaleMultiplierProgrammatic);
  FIELD(lowTimeScaleSteeringBoost);
  FIELD(playSlowMotionAudio);
  FIELD(slowMotionEndTrigger);
  FIELD(slowMotionFadeInDuration);
  FIELD(slowMotionFadeOutDuration);
  FIELD(disableCameraAntiClipping);
  FIELD(ShakeCameraOnTrigger);
  FIELD(CameraShakeAmplitude);
  FIELD(supressEnvironmentalCameraShakes);
  FIELD(lookAtPlayer);
  FIELD(applyRotationDeviationToLookAt);
  FIELD(customLookTarget);
  FIELD(customLookAtCurve);
  FIELD(LookOffsetCurve);
  FIELD(LookOffset);
  FIELD(gameplayCameraDistanceOverride);
  FIELD(usePositionRelativeToCar);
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
  FIELD(transitionAToB);
  FIELD(ABEaseCurve);
  FIELD(cameraFOVHijackCurve);
  FIELD(cameraFOVAdjust);
}

// ---- playback

void ScriptedSequence::Reset() {
  _didRun = _didManualExpire = _waitFlagCleared = false;
  _currentTime = 0;
}

bool ScriptedSequence::Activate() {
  if (runOnce && _didRun) return false;
  Reset();
  _didRun = true;
  for (auto& component : object->Components())
    if (auto* handler = dynamic_cast<IScriptedSequenceEnterHandler*>(component.get())) handler->OnSequenceEnter(*this);
  TeleportCars();  // not used by any sequence yet
  Started();
  return true;
}

bool ScriptedSequence::IsWaiting() const {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return waitFlag != SEQUENCE_WAIT_FLAG::NONE && race && !race->CheckSequenceWaitFlag(waitFlag);
}

void ScriptedSequence::UpdateSequence() {
  _currentTime += GameEngine::Instance()->UnscaledDeltaTime();
  if (!IsWaiting()) _waitFlagCleared = true;  // a sequence waits only once
  if (!_waitFlagCleared) _currentTime = engine::Clamp(_currentTime, 0, waitPoint * sequenceDuration);
  if (EndsEarly()) Expire();  // not used by any sequence yet
}

// A sequence without a duration runs for one frame.
bool ScriptedSequence::IsPlaying() const {
  const bool isOver = sequenceDuration > 0 ? _currentTime >= sequenceDuration : _currentTime > 0;
  return _didRun && !isOver && !_didManualExpire;
}

void ScriptedSequence::Deactivate() {
  if (disableSceneObjectAfterPlaying) object->SetActive(false);
  SequenceDeactivated();
}

float ScriptedSequence::TimeScaleCurrent() const {
  if (timeTransform) return timeTransform->LocalPosition().y;                 // not used by any sequence yet
  const float fullTimeScale = EvaluateCurve(timeCurve, 1) * HoldingFactor();  // no sequence sets a HoldingFactor yet
  const float scale = (fullTimeScale - 1) * Magnitude() + 1;
  return std::min(scale, MaxTimeScaleInDanger()) * timeScaleMultiplierProgrammatic;  // no sequence limits it in danger yet
}

float ScriptedSequence::FieldOfViewWeight() const {
  if (FOVTransform) return FOVTransform->LocalPosition().y;  // not used by any sequence yet
  return EvaluateCurve(cameraFOVHijackCurve, 0);
}

// ---- camera

Vector3 ScriptedSequence::PosePosition(Vector3 offset, const DeviationSettings& settings) const {
  Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) return offset;
  const engine::Transform& car = *player->object->Transform();
  return (usePositionRelativeToCar ? car.Position() : engine::Vector3Zero) +
      (settings.RelativeToPlayerForward ? car.Rotation() * offset : offset);
}

// With cameraDeviationTransformA, there is only a movement if cameraDeviationTransformB is set, too.
bool ScriptedSequence::MovesToPoseB() const { return transitionAToB && (!cameraDeviationTransformA || cameraDeviationTransformB); }

Vector3 ScriptedSequence::PositionCurrent() const {
  const bool hasTransforms = bool(cameraDeviationTransformA);
  const Vector3 from =
      hasTransforms ? cameraDeviationTransformA->Position() : PosePosition(cameraDeviationPositionA, cameraDeviationSettingsA);
  if (!MovesToPoseB()) return from;
  const Vector3 to =
      hasTransforms ? cameraDeviationTransformB->Position() : PosePosition(cameraDeviationPositionB, cameraDeviationSettingsB);
  return engine::LerpUnclamped(from, to, EvaluateCurve(ABEaseCurve, SequenceP()));
}

Quaternion ScriptedSequence::RotationCurrent() const {
  const bool hasTransforms = bool(cameraDeviationTransformA);
  const Quaternion from = hasTransforms ? cameraDeviationTransformA->Rotation() : engine::Euler(cameraDeviationRotationA);
  if (!MovesToPoseB()) return from;
  const Quaternion to = hasTransforms ? cameraDeviationTransformB->Rotation() : engine::Euler(cameraDeviationRotationB);
  return engine::Lerp(from, to, EvaluateCurve(ABEaseCurve, SequenceP()));
}

}  // namespace KovraEngine
