#include "game/race/cinematics/ScriptedSequence.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Quaternion, engine::Ref, engine::Vector3;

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

bool ScriptedSequence::Activate(bool reset) {
  if (runOnce && _didRun) return false;
  if (reset) Reset();
  _didRun = true;
  for (auto& component : object->Components())
    if (auto* handler = dynamic_cast<IScriptedSequenceEnterHandler*>(component.get())) handler->OnSequenceEnter(*this);
  TeleportCars();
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
  if (EndsEarly()) Expire();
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
  if (timeTransform) return timeTransform->LocalPosition().y;  // not used by any sequence yet
  const float fullEffect = EvaluateCurve(timeCurve, 1) * HoldingFactor();
  const float scale = (fullEffect - 1) * Magnitude() + 1;
  return std::min(scale, MaxTimeScaleInDanger()) * timeScaleMultiplierProgrammatic;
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
    const bool isMoving = cameraDeviationTransformB && transitionAToB;  // not used by any sequence yet
    return isMoving ? engine::LerpUnclamped(from, cameraDeviationTransformB->Position(), progress) : from;
  }
  const Vector3 from = Deviation(cameraDeviationPositionA, cameraDeviationSettingsA);
  if (!transitionAToB) return from;
  return engine::LerpUnclamped(from, Deviation(cameraDeviationPositionB, cameraDeviationSettingsB), progress);
}

Quaternion ScriptedSequence::RotationCurrent() const {
  const float progress = EvaluateCurve(ABEaseCurve, SequenceP());
  if (cameraDeviationTransformA) {
    const Quaternion from = cameraDeviationTransformA->Rotation();
    const bool isMoving = cameraDeviationTransformB && transitionAToB;  // not used by any sequence yet
    return isMoving ? engine::Lerp(from, cameraDeviationTransformB->Rotation(), progress) : from;
  }
  const Quaternion from = engine::Euler(cameraDeviationRotationA);
  return transitionAToB ? engine::Lerp(from, engine::Euler(cameraDeviationRotationB), progress) : from;
}

}  // namespace KovraEngine
