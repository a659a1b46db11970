// The shots after a race: of the winner at the finish or on the road, and of those who lost.
#include "content/race/RaceShots.h"
#include "engine/core/Curve.h"
#include "game/race/cinematics/PlayerCarUprightCondition.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/cinematics/SequenceEnterHandlers.h"
#include "game/race/setpieces/AtFinishCondition.h"

using engine::Curve, engine::Ref, engine::SceneObject, KovraEngine::ScriptedSequence;

namespace content {

namespace {

struct CameraPath {
  engine::Vector3 from, to;  // positions relative to the car, in m: to its right, up, ahead
};

struct FinishShot {
  float duration;  // s
  CameraPath path;
  float pitch;  // degrees by which the camera looks up
};

}  // namespace

// Adds a shot in which the camera stands aside and watches the car drive on. duration: s. For the settings, see
// ScriptedSequenceSettings.h; A and B are the camera's positions at the beginning and the end.
static Ref<ScriptedSequence> AddOutro(SceneObject& parent, const char* name, float duration, const CameraPath& path) {
  Ref<ScriptedSequence> outro = AddSequence(parent, name, {.duration = duration});
  outro->cameraPositionOffsetCurve = Curve::Lines({{0, 0}, {.12f, 1}, {1, 1}});
  // The car stays in the picture while the camera moves to its path.
  outro->cameraRotationOffsetCurve = Curve::Lines({{0, 0}, {.02f, 1}, {1, 1}});
  outro->timeCurve = Curve::Lines({{0, .3f}, {.1f, .3f}, {.3f, .6f}, {1, .6f}});
  outro->disableCameraAntiClipping = false;  // walls push the camera away
  outro->usePositionRelativeToCar = true;
  outro->cameraPlacement = ScriptedSequence::CameraPlacement::AroundCar;
  outro->lookAtPlayer = true;
  outro->keepsCarInPicture = true;
  outro->transitionAToB = true;
  outro->playerInvincibleInSequence = true;
  outro->cameraDeviationSettingsA.RelativeToPlayerForward = true;
  outro->cameraDeviationSettingsB.RelativeToPlayerForward = true;
  outro->cameraDeviationPositionA = path.from;
  outro->cameraDeviationPositionB = path.to;
  outro->object->Add<KovraEngine::SequenceFieldOfViewOnEnter>();
  outro->object->Add<KovraEngine::SequenceRoadSideOnEnter>();
  outro->cameraFOVHijackCurve = Curve::Lines({{0, 0}, {.15f, 1}, {1, 1}});
  return outro;
}

// Adds the shot behind the results: as long as they are open, the camera moves to and fro in front of the car.
static Ref<ScriptedSequence> AddResultsShot(SceneObject& parent) {
  constexpr engine::Vector3 left{-4.2f, 1.5f, 6.2f}, right{4.2f, 1, 5.4f};
  constexpr float duration = 25;  // s
  const Ref<ScriptedSequence> there = AddOutro(parent, "Rest", duration, {.from = right, .to = left});
  const Ref<ScriptedSequence> back = AddOutro(parent, "RestBack", duration, {.from = left, .to = right});
  there->followOnSequence = back;
  back->followOnSequence = there;
  for (const auto& shot : {there, back}) {
    shot->timeCurve = Curve::Constant(1);
    SetCameraWeight(*shot, Curve::Constant(1));
  }
  return there;
}

// Adds a shot of the winner's car from the front, which looks back at the finish line. The camera's position doesn't turn with the
// car, so that the finish stays in the picture while the car slides.
static Ref<ScriptedSequence> AddFinishShot(SceneObject& parent, const char* name, const FinishShot& settings) {
  const Ref<ScriptedSequence> shot = AddOutro(parent, name, settings.duration, settings.path);
  SetCameraWeight(*shot, Curve::Constant(1));
  shot->cameraDeviationSettingsA.RelativeToPlayerForward = false;
  shot->cameraDeviationSettingsB.RelativeToPlayerForward = false;
  shot->applyRotationDeviationToLookAt = true;  // shows the arch and the sky above the car
  shot->cameraDeviationRotationA = {-settings.pitch, 0, 0};
  shot->cameraDeviationRotationB = shot->cameraDeviationRotationA;
  return shot;
}

// After a won race, the selector in `outros` draws one of the shots that are its children. The shots that follow a drawn one are in
// `parent` instead, where the selector doesn't find them.

// Adds the film for races that are won at the finish line: time nearly stops as the car leaves the arch; then the car brakes,
// sideways, in front of the fireworks.
static void AddFinishFilm(SceneObject& outros, SceneObject& parent, Ref<ScriptedSequence> resultsShot) {
  const Ref<ScriptedSequence> through = AddFinishShot(
      outros, "ThroughTheArch", {.duration = 1.5f, .path = {.from = {1.5f, .6f, 5.4f}, .to = {2.3f, .7f, 6.6f}}, .pitch = 11});
  const Ref<ScriptedSequence> halt =
      AddFinishShot(parent, "Halt", {.duration = 6, .path = {.from = {-4, .9f, 7.5f}, .to = {-1.6f, 1.1f, 5.8f}}, .pitch = 8});
  through->timeCurve = Curve::Lines({{0, .5f}, {.1f, .1f}, {1, .1f}});
  halt->timeCurve = Curve::Lines({{0, .5f}, {.06f, .8f}, {1, .8f}});
  halt->ABEaseCurve = Curve::Lines({{0, 0}, {.5f, 1}, {1, 1}});
  through->followOnSequence = halt;
  halt->followOnSequence = resultsShot;
  through->object->Add<KovraEngine::AtFinishCondition>();
}

// Adds the film for races that are won before the finish line: first the car against the sky, while time hardly moves; then the
// road ahead, and the pursuers.
static void AddEarlyFinishFilm(SceneObject& outros, SceneObject& parent, Ref<ScriptedSequence> resultsShot) {
  const Ref<ScriptedSequence> onward =
      AddOutro(parent, "Onward", /*duration=*/7, {.from = {4.2f, 1, -4.5f}, .to = {1.6f, 2.4f, -8}});
  onward->ABEaseCurve = Curve::Lines({{0, 0}, {.4f, 1}, {1, 1}});
  onward->timeCurve = Curve::Constant(.6f);
  onward->cameraPositionOffsetCurve = Curve::Constant(1);  // begins with a cut; only the field of view changes gradually
  onward->cameraRotationOffsetCurve = Curve::Constant(1);
  onward->followOnSequence = resultsShot;
  for (const float side : {-1.f, 1.f}) {  // one of them is selected at random
    const Ref<ScriptedSequence> won = AddFinishShot(outros, "OnTheWay",
        {.duration = 2.2f, .path = {.from = {2.4f * side, .4f, 5.2f}, .to = {1.2f * side, .6f, 6.4f}}, .pitch = 9});
    won->timeCurve = Curve::Lines({{0, .4f}, {.15f, .25f}, {.3f, .12f}, {1, .14f}});
    won->followOnSequence = onward;
    won->object->Add<KovraEngine::AtFinishCondition>()->m_Invert = true;
  }
}

static Ref<KovraEngine::ScriptedSequenceSelector> AddOutros(SceneObject& parent, Ref<ScriptedSequence> resultsShot) {
  SceneObject& group = *SceneObject::Create("Outros", &parent);
  AddEarlyFinishFilm(group, parent, resultsShot);
  AddFinishFilm(group, parent, resultsShot);
  return group.Add<KovraEngine::ScriptedSequenceSelector>();
}

// Adds a shot in which time nearly stops and the camera leaves the car behind.
static Ref<ScriptedSequence> AddDefeat(
    SceneObject& parent, const char* name, const CameraPath& path, Ref<ScriptedSequence> resultsShot) {
  const Ref<ScriptedSequence> shot = AddOutro(parent, name, /*duration=*/12, path);
  shot->timeCurve = Curve::Lines({{0, .6f}, {.1f, .4f}, {.35f, .1f}, {1, .1f}});
  shot->ABEaseCurve = Curve::Lines({{0, 0}, {.35f, 1}, {1, 1.3f}});
  shot->followOnSequence = resultsShot;
  return shot;
}

// Adds the shots after a defeat: an overturned car from above, any other car as it rolls out.
static Ref<KovraEngine::ScriptedSequenceSelector> AddFailures(SceneObject& parent, Ref<ScriptedSequence> resultsShot) {
  SceneObject& group = *SceneObject::Create("Failures", &parent);
  const auto add = [&](const char* name, bool isOverturned, const CameraPath& path) {
    const Ref<ScriptedSequence> shot = AddDefeat(group, name, path, resultsShot);
    const Ref<KovraEngine::PlayerCarUprightCondition> condition = shot->object->Add<KovraEngine::PlayerCarUprightCondition>();
    condition->m_UprightThreshold = .5f;
    condition->m_Invert = isOverturned;
  };
  add("Upright", /*isOverturned=*/false, {.from = {4.5f, .9f, 4.5f}, .to = {5.5f, 2.6f, 9}});
  add("Overturned", /*isOverturned=*/true, {.from = {3.5f, 2.2f, 4}, .to = {1, 9, -3}});
  return group.Add<KovraEngine::ScriptedSequenceSelector>();
}

// Adds two shots: first the rival who was faster, with the player's car behind, then the player's car.
static Ref<ScriptedSequence> AddCloseFailure(SceneObject& parent, Ref<ScriptedSequence> resultsShot) {
  const Curve fullWeight = Curve::Constant(1);  // from the first picture on, since both shots begin with a cut
  const Ref<ScriptedSequence> rival =
      AddOutro(parent, "FailClose", /*duration=*/1.9f, {.from = {1.6f, 1.2f, 6.5f}, .to = {2.2f, 1.5f, 8}});
  rival->timeCurve = Curve::Constant(.35f);
  rival->cameraPlacement = ScriptedSequence::CameraPlacement::BeforeBoth;  // in front of the rival and the player
  rival->lookAtPlayer = false;
  rival->LookOffset = {0, .6f, 0};
  rival->LookOffsetCurve = fullWeight;
  rival->customLookAtCurve = fullWeight;
  SetFieldsOfView(*rival, {.landscape = 44, .upright = 84});
  const Ref<ScriptedSequence> beaten =
      AddDefeat(parent, "Beaten", {.from = {-4.5f, .9f, 4.5f}, .to = {-5.5f, 2.6f, 9}}, resultsShot);
  rival->followOnSequence = beaten;
  for (const auto& shot : {rival, beaten}) SetCameraWeight(*shot, fullWeight);
  return rival;
}

KovraEngine::EndRaceSequences AddEndShots(SceneObject& parent) {
  // After takedown races: the last wreck, then the player's car, then the road ahead.
  const Ref<ScriptedSequence> wreck = AddWreckShot(parent, "LastWreck", {.duration = 1.9f, .side = 1});
  const Ref<ScriptedSequence> carShot =
      AddOutro(parent, "OutroTakedown", /*duration=*/2, {.from = {-3.4f, .8f, 5.6f}, .to = {2.4f, 1, 6.2f}});
  const Ref<ScriptedSequence> roadShot =
      AddOutro(parent, "OutroTakedownB", /*duration=*/9, {.from = {6.4f, .8f, 5}, .to = {5.4f, 2, -8}});
  carShot->timeCurve = Curve::Constant(.4f);
  SetCameraWeight(*carShot, Curve::Constant(1));
  roadShot->timeCurve = Curve::Constant(.6f);
  roadShot->cameraPositionOffsetCurve = Curve::Constant(1);  // begins with a cut; only the field of view changes gradually
  roadShot->cameraRotationOffsetCurve = Curve::Constant(1);
  // The race moves the camera of this shot by this many m in the direction in which the car drives.
  roadShot->gameplayCameraDistanceOverride = 3;
  // Narrow angles make the car large.
  for (const auto& shot : {carShot, roadShot}) SetFieldsOfView(*shot, {.landscape = 40, .upright = 70});

  const Ref<ScriptedSequence> resultsShot = AddResultsShot(parent);
  wreck->followOnSequence = carShot;
  carShot->followOnSequence = roadShot;
  roadShot->followOnSequence = resultsShot;
  return {.outroSequence = {.m_Selector = AddOutros(parent, resultsShot)},
      .outroSequenceTakedownA = {.m_Sequence = wreck},
      .outroSequenceTakedownB = {.m_Sequence = roadShot},
      .failSequenceGeneral = {.m_Selector = AddFailures(parent, resultsShot)},
      .failSequenceCloseRace = {.m_Sequence = AddCloseFailure(parent, resultsShot)}};
}

}  // namespace content
