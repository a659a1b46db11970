// The shots after a race: of the winner at the finish or on the road, and of those who lost. All of them lead to the results shot.
#include "content/race/RaceShots.h"
#include "content/race/Sequences.h"
#include "game/race/cinematics/PlayerCarUprightCondition.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/cinematics/SequenceEnterHandlers.h"
#include "game/race/setpieces/AtFinishCondition.h"

using engine::Curve, engine::Ref, engine::SceneObject, engine::Vector3, KovraEngine::ScriptedSequence;

namespace content {

namespace {
// The camera's movement beside a car. Positions are relative to the car, in m: to its right, up, ahead.
struct CameraPath {
  Vector3 from;
  Vector3 to;
};
struct Outro {
  float duration;   // s
  Curve timeScale;  // fraction of the game's speed, over the shot
  CameraPath path;
};
}  // namespace

// Adds a shot of the player's car that begins with a cut.
static Ref<ScriptedSequence> AddOutro(SceneObject& parent, const char* name, const Outro& settings) {
  const Ref<ScriptedSequence> outro = AddSequence(parent, name, {.duration = settings.duration});
  outro->timeCurve = settings.timeScale;
  outro->playerInvincibleInSequence = true;
  outro->disableCameraAntiClipping = false;  // walls push the camera away
  SetCameraWeight(*outro, Curve::Constant(1));

  outro->cameraPlacement = ScriptedSequence::CameraPlacement::AroundCar;
  outro->usePositionRelativeToCar = true;
  outro->cameraDeviationSettingsA.RelativeToPlayerForward = true;
  outro->cameraDeviationSettingsB.RelativeToPlayerForward = true;
  outro->transitionAToB = true;
  outro->cameraDeviationPositionA = settings.path.from;
  outro->cameraDeviationPositionB = settings.path.to;
  outro->lookAtPlayer = true;
  outro->keepsCarInPicture = true;
  outro->object->Add<KovraEngine::SequenceFieldOfViewOnEnter>();
  outro->object->Add<KovraEngine::SequenceRoadSideOnEnter>();
  return outro;
}

// Lets the field of view change gradually from that of the previous picture.
static void ZoomGradually(ScriptedSequence& outro) { outro.cameraFOVHijackCurve = Curve::Lines({{0, 0}, {.15f, 1}, {1, 1}}); }

// Adds the shot behind the results: as long as they are open, the camera moves to and fro in front of the car.
static Ref<ScriptedSequence> AddResultsShot(SceneObject& parent) {
  constexpr Vector3 left{-4.2f, 1.5f, 6.2f}, right{4.2f, 1, 5.4f};
  constexpr float duration = 25;  // s
  const Curve normalSpeed = Curve::Constant(1);
  const Ref<ScriptedSequence> there =
      AddOutro(parent, "Rest", {.duration = duration, .timeScale = normalSpeed, .path = {.from = right, .to = left}});
  const Ref<ScriptedSequence> back =
      AddOutro(parent, "RestBack", {.duration = duration, .timeScale = normalSpeed, .path = {.from = left, .to = right}});
  there->followOnSequence = back;
  back->followOnSequence = there;
  return there;
}

// ---- victory. The race selects one of the shots in the group `outros`. Shots that follow a selected one are in `parent` instead.

// Adds a shot of the winner's car from the front, which looks back at the finish line. The camera's position doesn't turn with the
// car, so that the finish stays in the picture while the car slides. pitch: degrees by which the camera looks up, to show the arch
// and the sky above the car
static Ref<ScriptedSequence> AddFinishShot(SceneObject& parent, const char* name, float pitch, const Outro& settings) {
  const Ref<ScriptedSequence> shot = AddOutro(parent, name, settings);
  shot->cameraDeviationSettingsA.RelativeToPlayerForward = false;
  shot->cameraDeviationSettingsB.RelativeToPlayerForward = false;
  shot->applyRotationDeviationToLookAt = true;
  shot->cameraDeviationRotationA = {-pitch, 0, 0};
  shot->cameraDeviationRotationB = shot->cameraDeviationRotationA;
  return shot;
}

// Adds the film for races that are won at the finish line: time nearly stops as the car leaves the arch; then the car brakes,
// sideways, in front of the fireworks.
static void AddFinishFilm(SceneObject& outros, SceneObject& parent, Ref<ScriptedSequence> resultsShot) {
  const Ref<ScriptedSequence> through = AddFinishShot(outros, "ThroughTheArch", /*pitch=*/11,
      {.duration = 1.5f,
          .timeScale = Curve::Lines({{0, .5f}, {.1f, .1f}, {1, .1f}}),
          .path = {.from = {1.5f, .6f, 5.4f}, .to = {2.3f, .7f, 6.6f}}});
  const Ref<ScriptedSequence> halt = AddFinishShot(parent, "Halt", /*pitch=*/8,
      {.duration = 6,
          .timeScale = Curve::Lines({{0, .5f}, {.06f, .8f}, {1, .8f}}),
          .path = {.from = {-4, .9f, 7.5f}, .to = {-1.6f, 1.1f, 5.8f}}});
  halt->ABEaseCurve = Curve::Lines({{0, 0}, {.5f, 1}, {1, 1}});
  through->followOnSequence = halt;
  halt->followOnSequence = resultsShot;
  through->object->Add<KovraEngine::AtFinishCondition>();
}

// Adds the film for races that are won before the finish line: first the car against the sky, while time hardly moves; then the
// road ahead, and the pursuers.
static void AddEarlyFinishFilm(SceneObject& outros, SceneObject& parent, Ref<ScriptedSequence> resultsShot) {
  const Ref<ScriptedSequence> onward = AddOutro(parent, "Onward",
      {.duration = 7, .timeScale = Curve::Constant(.6f), .path = {.from = {4.2f, 1, -4.5f}, .to = {1.6f, 2.4f, -8}}});
  onward->ABEaseCurve = Curve::Lines({{0, 0}, {.4f, 1}, {1, 1}});
  ZoomGradually(*onward);
  onward->followOnSequence = resultsShot;
  for (const float side : {-1.f, 1.f}) {  // one of them is selected at random
    const Ref<ScriptedSequence> won = AddFinishShot(outros, "OnTheWay", /*pitch=*/9,
        {.duration = 2.2f,
            .timeScale = Curve::Lines({{0, .4f}, {.15f, .25f}, {.3f, .12f}, {1, .14f}}),
            .path = {.from = {2.4f * side, .4f, 5.2f}, .to = {1.2f * side, .6f, 6.4f}}});
    won->followOnSequence = onward;
    won->object->Add<KovraEngine::AtFinishCondition>()->m_Invert = true;
  }
}

static Ref<KovraEngine::ScriptedSequenceSelector> AddOutros(SceneObject& parent, Ref<ScriptedSequence> resultsShot) {
  SceneObject& outros = *SceneObject::Create("Outros", &parent);
  AddEarlyFinishFilm(outros, parent, resultsShot);
  AddFinishFilm(outros, parent, resultsShot);
  return outros.Add<KovraEngine::ScriptedSequenceSelector>();
}

// ---- victory in a takedown race: the last wreck, then the player's car, then the road ahead

// Narrow angles make the car large.
static constexpr FieldsOfView takedownFields{.landscape = 40, .upright = 70};

static Ref<ScriptedSequence> AddRoadShot(SceneObject& parent, Ref<ScriptedSequence> resultsShot) {
  const Ref<ScriptedSequence> shot = AddOutro(parent, "OutroTakedownB",
      {.duration = 9, .timeScale = Curve::Constant(.6f), .path = {.from = {6.4f, .8f, 5}, .to = {5.4f, 2, -8}}});
  SetFieldsOfView(*shot, takedownFields);
  ZoomGradually(*shot);
  shot->gameplayCameraDistanceOverride = 3;  // m by which GameEngine moves this camera further ahead
  shot->followOnSequence = resultsShot;
  return shot;
}

static Ref<ScriptedSequence> AddTakedownFilm(SceneObject& parent, Ref<ScriptedSequence> roadShot) {
  const Ref<ScriptedSequence> wreck = AddWreckShot(parent, "LastWreck", {.duration = 1.9f, .side = 1});
  const Ref<ScriptedSequence> car = AddOutro(parent, "OutroTakedown",
      {.duration = 2, .timeScale = Curve::Constant(.4f), .path = {.from = {-3.4f, .8f, 5.6f}, .to = {2.4f, 1, 6.2f}}});
  SetFieldsOfView(*car, takedownFields);
  wreck->followOnSequence = car;
  car->followOnSequence = roadShot;
  return wreck;
}

// ---- defeat

// Adds a shot in which time nearly stops and the camera leaves the car behind.
static Ref<ScriptedSequence> AddDefeat(
    SceneObject& parent, const char* name, const CameraPath& path, Ref<ScriptedSequence> resultsShot) {
  const Ref<ScriptedSequence> shot = AddOutro(
      parent, name, {.duration = 12, .timeScale = Curve::Lines({{0, .6f}, {.1f, .4f}, {.35f, .1f}, {1, .1f}}), .path = path});
  shot->ABEaseCurve = Curve::Lines({{0, 0}, {.35f, 1}, {1, 1.3f}});
  shot->followOnSequence = resultsShot;
  return shot;
}

// Replaces the cut at the beginning by a movement. The car stays in the picture, since the camera turns to it at once.
static void TakeOverFromChaseCamera(ScriptedSequence& outro) {
  outro.cameraPositionOffsetCurve = Curve::Lines({{0, 0}, {.12f, 1}, {1, 1}});
  outro.cameraRotationOffsetCurve = Curve::Lines({{0, 0}, {.02f, 1}, {1, 1}});
  ZoomGradually(outro);
}

// Adds the shots after a clear defeat: an overturned car from above, any other car as it rolls out.
static Ref<KovraEngine::ScriptedSequenceSelector> AddFailures(SceneObject& parent, Ref<ScriptedSequence> resultsShot) {
  SceneObject& group = *SceneObject::Create("Failures", &parent);
  const Ref<ScriptedSequence> upright =
      AddDefeat(group, "Upright", {.from = {4.5f, .9f, 4.5f}, .to = {5.5f, 2.6f, 9}}, resultsShot);
  const Ref<ScriptedSequence> overturned = AddDefeat(group, "Overturned", {.from = {3.5f, 2.2f, 4}, .to = {1, 9, -3}}, resultsShot);
  for (const auto& shot : {upright, overturned}) {
    TakeOverFromChaseCamera(*shot);
    const auto condition = shot->object->Add<KovraEngine::PlayerCarUprightCondition>();
    condition->m_UprightThreshold = .5f;  // cosine of 60 degrees
    condition->m_Invert = shot == overturned;
  }
  return group.Add<KovraEngine::ScriptedSequenceSelector>();
}

// Adds two shots for a narrow defeat: first the rival who was faster, with the player's car behind, then the player's car.
static Ref<ScriptedSequence> AddCloseFailure(SceneObject& parent, Ref<ScriptedSequence> resultsShot) {
  const Ref<ScriptedSequence> rival = AddOutro(parent, "FailClose",
      {.duration = 1.9f, .timeScale = Curve::Constant(.35f), .path = {.from = {1.6f, 1.2f, 6.5f}, .to = {2.2f, 1.5f, 8}}});
  rival->cameraPlacement = ScriptedSequence::CameraPlacement::BeforeBoth;  // in front of the rival and the player
  rival->lookAtPlayer = false;
  rival->customLookAtCurve = Curve::Constant(1);
  rival->LookOffset = {0, .6f, 0};
  rival->LookOffsetCurve = Curve::Constant(1);
  SetFieldsOfView(*rival, {.landscape = 44, .upright = 84});
  rival->followOnSequence = AddDefeat(parent, "Beaten", {.from = {-4.5f, .9f, 4.5f}, .to = {-5.5f, 2.6f, 9}}, resultsShot);
  return rival;
}

KovraEngine::EndRaceSequences AddEndShots(SceneObject& parent) {
  const Ref<ScriptedSequence> resultsShot = AddResultsShot(parent);
  const Ref<ScriptedSequence> roadShot = AddRoadShot(parent, resultsShot);
  return {.outroSequence = {.m_Selector = AddOutros(parent, resultsShot)},
      .outroSequenceTakedownA = {.m_Sequence = AddTakedownFilm(parent, roadShot)},
      .outroSequenceTakedownB = {.m_Sequence = roadShot},
      .failSequenceGeneral = {.m_Selector = AddFailures(parent, resultsShot)},
      .failSequenceCloseRace = {.m_Sequence = AddCloseFailure(parent, resultsShot)}};
}

}  // namespace content
