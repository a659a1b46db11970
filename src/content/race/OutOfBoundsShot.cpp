// The shot of a car that has left the track: the camera stands beside the road and watches the car fly past.
#include "content/race/RaceCameras.h"
#include "content/race/RaceShots.h"
#include "content/race/Sequences.h"
#include "core/Layers.h"
#include "engine/animation/VirtualCamera.h"
#include "game/race/cinematics/GameTimeline.h"
#include "game/race/cinematics/OutOfBoundsCinematic.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/cinematics/SequenceEnterHandlers.h"

using namespace KovraEngine;
using engine::Curve, engine::Ref, engine::SceneObject;

namespace content {

static constexpr float filmDuration = 1.8f;  // s of real time; when the film ends, the car respawns

static Ref<engine::VirtualCamera> AddKillCamera(SceneObject& shot) {
  const Ref<engine::VirtualCamera> camera = SceneObject::Create("KillCamera", &shot)->Add<engine::VirtualCamera>();
  camera->lens = {.fieldOfView = 26, .nearPlane = .2f, .farPlane = 1500};
  camera->priority = -1;  // so low that the camera is only shown by the film
  return camera;
}

// Adds the timeline that shows the camera's picture. The HUD's gauges are hidden meanwhile.
static void AddKillFilm(SceneObject& shot, Ref<engine::VirtualCamera> camera) {
  const auto hiddenGauges = std::make_shared<KovraEngine::Timeline::GameUITrack>("Gauges");
  hiddenGauges->Add(0, filmDuration);
  const auto pause = std::make_shared<KovraEngine::Timeline::PauseTrack>("Pause");  // stops the film while the race is paused
  pause->Add(0, filmDuration);
  const Ref<engine::TimelineDirector> film = AddCameraTimeline(shot, {{camera}}, filmDuration);
  film->GetTimeline()->tracks.insert(film->GetTimeline()->tracks.end(), {hiddenGauges, pause});
  film->SetUpdateMode(engine::TimelineDirector::UpdateMode::UnscaledTime);  // the slow motion doesn't prolong the film
}

Ref<OutOfBoundsCinematic> AddOutOfBoundsShot(SceneObject& parent) {
  constexpr float sequenceDuration = filmDuration + 1;  // s; longer than the film, after which the respawn ends the sequence
  const Ref<ScriptedSequence> sequence = AddSequence(parent, "OutOfBounds", {.duration = sequenceDuration});
  sequence->object->SetActive(false);
  sequence->playerInvincibleInSequence = true;
  sequence->timeCurve = Curve::Lines({{0, .35f}, {.4f, .35f}, {.6f, 1}, {1, 1}});

  const Ref<OutOfBoundsCinematic> shot = sequence->object->Add<OutOfBoundsCinematic>();
  shot->killCamera = AddKillCamera(*sequence->object);
  // Walls and hills mustn't hide the car from the camera.
  shot->cameraBlockingMask = LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::IgnoreRaycasts;
  shot->vantagePointAngles = {0, 60, -60, 120, -120};
  AddKillFilm(*sequence->object, shot->killCamera);

  const Ref<SequenceExposureOnEnter> flash = sequence->object->Add<SequenceExposureOnEnter>();
  flash->m_DurationIn = 0;  // the flash appears at once, together with the cut
  flash->m_Strength = .6f;
  return shot;
}

}  // namespace content
