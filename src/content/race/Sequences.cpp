/*
 * Builds scripted camera sequences as child objects of a given parent. AddSequence makes the bare
 * component; the two shot functions start from it and fill in curves, camera positions and flags
 * from their settings. They return the sequence, so that a caller can still adjust it, as the boss
 * truck does with the camera placement.
 */
#include "content/race/Sequences.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/cinematics/SequenceEnterHandlers.h"

using engine::Curve, engine::Ref, engine::SceneObject, KovraEngine::ScriptedSequence;

namespace content {

Ref<ScriptedSequence> AddSequence(SceneObject& parent, const char* name, SequenceSettings settings) {
  const Ref<ScriptedSequence> sequence = SceneObject::Create(name, &parent)->Add<ScriptedSequence>();
  sequence->sequenceDuration = settings.duration;
  sequence->runOnce = false;
  return sequence;
}

void SetCameraWeight(ScriptedSequence& sequence, const Curve& weight) {
  sequence.cameraPositionOffsetCurve = weight;
  sequence.cameraRotationOffsetCurve = weight;
  sequence.cameraFOVHijackCurve = weight;
}

// Rises to full weight in the first 17% of the sequence, holds until 75%, then falls to 0. In a
// shot of 3.6 s, the camera has left the chase view after about 0.6 s and starts back at 2.7 s.
Curve AwayAndBack() { return Curve({{0, 0}, {.17f, 1}, {.75f, 1}, {1, 0}}); }

void SetFieldsOfView(ScriptedSequence& shot, const FieldsOfView& fields) {
  using KovraEngine::SequenceFieldOfViewOnEnter;
  // Reuses a component that is already there, so that a second call replaces the angles instead of
  // adding a rival component.
  Ref<SequenceFieldOfViewOnEnter> lens = shot.object->Get<SequenceFieldOfViewOnEnter>();
  if (!lens) lens = shot.object->Add<SequenceFieldOfViewOnEnter>();
  lens->m_Landscape = fields.landscape;
  lens->m_Upright = fields.upright;
}

// ---- kinds of shots

Ref<ScriptedSequence> AddWreckShot(SceneObject& parent, const char* name, const WreckShot& settings) {
  const Ref<ScriptedSequence> shot = AddSequence(parent, name, {.duration = settings.duration});
  const Curve fullWeight = Curve::Constant(1);  // from the first to the last picture, since the shot begins and ends with a cut
  SetCameraWeight(*shot, fullWeight);
  shot->customLookAtCurve = fullWeight;
  shot->timeCurve = Curve::Constant(.3f);
  shot->playerInvincibleInSequence = true;
  shot->playSlowMotionAudio = true;
  shot->disableCameraAntiClipping = false;
  // The camera moves from A to B; both are m to the right of the wreck, up, and ahead.
  shot->cameraPlacement = ScriptedSequence::CameraPlacement::BesideTarget;
  // With side = -1, x runs from -3.6 to -2.4: the same move, mirrored to the left.
  shot->cameraDeviationPositionA = {3.6f * settings.side, .6f, 8};
  shot->cameraDeviationPositionB = {2.4f * settings.side, .8f, 7.4f};
  SetFieldsOfView(*shot, {.landscape = 46, .upright = 70});
  return shot;
}

Ref<ScriptedSequence> AddBossEndShot(SceneObject& parent, const BossEndShot& settings) {
  const Ref<ScriptedSequence> shot = AddSequence(parent, "BossEnd", {.duration = settings.duration});
  shot->isHollywoodSequence = true;
  shot->playerInvincibleInSequence = true;
  shot->playSlowMotionAudio = true;
  shot->disableCameraAntiClipping = false;
  shot->timeCurve = settings.timeScale;
  // SetCameraWeight isn't used here, since it would also set the curve for the field of view.
  shot->cameraPositionOffsetCurve = AwayAndBack();
  shot->cameraRotationOffsetCurve = AwayAndBack();
  shot->customLookAtCurve = AwayAndBack();
  shot->usePositionRelativeToCar = true;
  shot->cameraDeviationSettingsA.RelativeToPlayerForward = true;
  shot->cameraDeviationPositionA = settings.from;
  shot->LookOffset = settings.lookOffset;
  shot->LookOffsetCurve = Curve::Constant(1);
  return shot;
}

}  // namespace content
