// Effects of settings that no sequence uses yet are in ScriptedSequenceUnused.cpp.
#include "game/race/cinematics/ScriptedSequence.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/cinematics/SequenceEnterHandlers.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Quaternion, engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(ScriptedSequence);

// One event serves all sequences and carries no arguments, so a listener learns that some sequence
// was deactivated, but not which one.
engine::Static<engine::Event<>> ScriptedSequence::SequenceDeactivated;

void SequenceCameraPose::DeviationSettings::Declare(engine::Declaration& d) { FIELD(RelativeToPlayerForward); }

// In the order of ScriptedSequenceSettings.h, which describes the fields.
void ScriptedSequence::Declare(engine::Declaration& d) {
  Component::Declare(d);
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
  FIELD(followOnSequence);

  FIELD(useAIControl);
  FIELD(playerInvincibleInSequence);

  FIELD(timeCurve);
  FIELD(timeScaleMultiplierProgrammatic);
  FIELD(lowTimeScaleSteeringBoost);
  FIELD(playSlowMotionAudio);
  FIELD(slowMotionEndTrigger);
  FIELD(slowMotionFadeInDuration);
  FIELD(slowMotionFadeOutDuration);

  FIELD(lookAtPlayer);
  FIELD(applyRotationDeviationToLookAt);
  FIELD(customLookTarget);
  FIELD(customLookAtCurve);
  FIELD(LookOffset);
  FIELD(LookOffsetCurve);
  FIELD(keepsCarInPicture);

  FIELD(cameraPlacement);
  FIELD(staysOverRoad);
  FIELD(cameraPositionOffsetCurve);
  FIELD(cameraRotationOffsetCurve);
  FIELD(usePositionRelativeToCar);
  FIELD(cameraDeviationPositionA);
  FIELD(cameraDeviationRotationA);
  FIELD(cameraDeviationSettingsA);
  FIELD(cameraDeviationTransformA);
  FIELD(transitionAToB);
  FIELD(ABEaseCurve);
  FIELD(cameraDeviationPositionB);
  FIELD(cameraDeviationRotationB);
  FIELD(cameraDeviationSettingsB);

  FIELD(cameraFOVAdjust);
  FIELD(cameraFOVHijackCurve);

  FIELD(disableCameraAntiClipping);
  FIELD(ShakeCameraOnTrigger);
  FIELD(CameraShakeAmplitude);
  FIELD(supressEnvironmentalCameraShakes);
  FIELD(gameplayCameraDistanceOverride);

  SequenceUnusedSettings::Declare(d);
}

// ---- playback

void ScriptedSequence::Reset() {
  // Clearing _didRun also lifts the runOnce lock: after a call from outside, a sequence that has
  // already run can be activated again.
  _didRun = _didManualExpire = _waitFlagCleared = false;
  _currentTime = 0;
}

bool ScriptedSequence::Activate() {
  // This check has to come before Reset(), which clears the flag that it reads.
  if (runOnce && _didRun) return false;
  Reset();
  // Set before the handlers run, because IsPlaying() is false without it.
  _didRun = true;
  for (auto& component : object->Components())
    if (auto* handler = dynamic_cast<IScriptedSequenceEnterHandler*>(component.get())) handler->OnSequenceEnter(*this);
  TeleportCars();  // not used by any sequence yet
  Started();
  return true;
}

bool ScriptedSequence::IsWaiting() const {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  // Without a flag or a race there is nothing to wait for, so the sequence runs on.
  return waitFlag != SEQUENCE_WAIT_FLAG::NONE && race && !race->CheckSequenceWaitFlag(waitFlag);
}

void ScriptedSequence::UpdateSequence() {
  // Unscaled time keeps the slow motion of TimeScaleCurrent() from stretching the sequence that
  // causes it.
  _currentTime += GameEngine::Instance()->UnscaledDeltaTime();
  // Once cleared, the wait stays cleared until Reset(), even if the condition stops holding later.
  if (!IsWaiting()) _waitFlagCleared = true;
  // The sequence plays normally up to the wait time and is held there. With a wait time of 2 s, a
  // step from 1.99 to 2.02 is cut back to 2. If the flag clears earlier, there is no stop at all.
  if (!_waitFlagCleared) _currentTime = std::min(_currentTime, WaitTime());
  if (EndsEarly()) Expire();  // not used by any sequence yet
}

void ScriptedSequence::Deactivate() {
  if (disableSceneObjectAfterPlaying) object->SetActive(false);  // not used by any sequence yet
  SequenceDeactivated();
}

// ---- progress

// A sequence without a duration runs for one frame.
bool ScriptedSequence::IsPlaying() const {
  // With a duration of 0, the sequence counts as playing while the time is still 0, and the first
  // update that adds time ends it.
  const bool isOver = sequenceDuration > 0 ? _currentTime >= sequenceDuration : _currentTime > 0;
  return _didRun && !isOver && !_didManualExpire;
}

// The last frame can overshoot, such as 3.02 s of 3 s, hence the clamp. Without a duration,
// progress stays 0, which also avoids dividing by zero.
float ScriptedSequence::SequenceP() const { return sequenceDuration > 0 ? engine::Clamp01(_currentTime / sequenceDuration) : 0; }

// Curves are read by progress from 0 to 1, not by seconds, so a longer duration stretches them.
float ScriptedSequence::EvaluateCurve(const OptionalCurve& curve, float defaultValue) const {
  return curve ? curve->Evaluate(SequenceP()) : defaultValue;
}

// ---- time scale

// No sequence uses timeTransform, HoldingFactor and MaxTimeScaleInDanger yet.
float ScriptedSequence::TimeScaleCurrent() const {
  if (timeTransform) return timeTransform->LocalPosition().y;
  const float fullTimeScale = EvaluateCurve(timeCurve, 1) * HoldingFactor();
  // Magnitude scales the distance from normal speed, not the time scale itself. A full scale of
  // 0.2 at magnitude 0.5 gives (0.2 - 1) * 0.5 + 1 = 0.6, and magnitude 0 gives 1.
  const float scale = (fullTimeScale - 1) * Magnitude() + 1;
  // The multiplier is applied after the limit, so a multiplier above 1 can lift the result over
  // that limit.
  return std::min(scale, MaxTimeScaleInDanger()) * timeScaleMultiplierProgrammatic;
}

// ---- camera

float ScriptedSequence::FieldOfViewWeight() const {
  if (FOVTransform) return FOVTransform->LocalPosition().y;  // not used by any sequence yet
  // Unlike the offset percentages below, this weight isn't scaled by Magnitude().
  return EvaluateCurve(cameraFOVHijackCurve, 0);
}

float ScriptedSequence::PositionOffsetPercentage() const {
  // A curve value of 0.8 at magnitude 1.5 would be 1.2 and is cut to 1. The rotation percentage
  // has no such clamp and can leave the range from 0 to 1.
  return engine::Clamp01(EvaluateCurve(cameraPositionOffsetCurve, 0) * Magnitude());
}

float ScriptedSequence::RotationOffsetPercentage() const { return EvaluateCurve(cameraRotationOffsetCurve, 0) * Magnitude(); }

// The two settings are independent: one adds the car's position, the other turns the offset with
// the car. For an unturned car at (10, 0, 5), the offset (0, 2, -6) gives (10, 2, -1), or stays
// (0, 2, -6) if usePositionRelativeToCar is off.
Vector3 ScriptedSequence::WorldPosition(Vector3 offset, const DeviationSettings& settings) const {
  Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) return offset;
  const engine::Transform& car = *player->object->Transform();
  const Vector3 origin = usePositionRelativeToCar ? car.Position() : engine::Vector3Zero;
  return origin + (settings.RelativeToPlayerForward ? car.Rotation() * offset : offset);
}

ScriptedSequence::Pose ScriptedSequence::PoseA() const {
  if (const auto& transform = cameraDeviationTransformA) return {transform->Position(), transform->Rotation()};
  // RelativeToPlayerForward affects only the position; the angles are used as they are, whichever
  // way the car faces.
  return {WorldPosition(cameraDeviationPositionA, cameraDeviationSettingsA), engine::Euler(cameraDeviationRotationA)};
}

// If pose A is a transform, pose B is a transform, too. No sequence sets cameraDeviationTransformB yet.
bool ScriptedSequence::MovesToPoseB() const { return transitionAToB && (!cameraDeviationTransformA || cameraDeviationTransformB); }

ScriptedSequence::Pose ScriptedSequence::PoseB() const {
  // Callers must check MovesToPoseB() first, which ensures that transform B exists whenever
  // transform A does.
  if (cameraDeviationTransformA) return {cameraDeviationTransformB->Position(), cameraDeviationTransformB->Rotation()};
  return {WorldPosition(cameraDeviationPositionB, cameraDeviationSettingsB), engine::Euler(cameraDeviationRotationB)};
}

Vector3 ScriptedSequence::PositionCurrent() const {
  const Vector3 from = PoseA().position;
  if (!MovesToPoseB()) return from;
  // Both poses are worked out anew on each call, so the path moves along with the car. Without an
  // ease curve, the blend is linear in progress. A curve value of 1.1 carries the camera a tenth
  // of the way beyond B.
  return engine::LerpUnclamped(from, PoseB().position, EvaluateCurve(ABEaseCurve, SequenceP()));
}

Quaternion ScriptedSequence::RotationCurrent() const {
  const Quaternion from = PoseA().rotation;
  if (!MovesToPoseB()) return from;
  return engine::Lerp(from, PoseB().rotation, EvaluateCurve(ABEaseCurve, SequenceP()));
}

}  // namespace KovraEngine
