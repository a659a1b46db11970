// The shot of a car that has left the track.
#include "content/race/RaceCameras.h"
#include "content/race/RaceShots.h"
#include "core/Layers.h"
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Curve.h"
#include "game/race/cinematics/GameTimeline.h"
#include "game/race/cinematics/OutOfBoundsCinematic.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/cinematics/SequenceEnterHandlers.h"

using namespace KovraEngine;
using engine::Curve, engine::Ref, engine::SceneObject;

namespace content {

// The camera stands beside the road and watches the car fly past.
Ref<OutOfBoundsCinematic> AddOutOfBoundsShot(SceneObject& parent) {
  constexpr float length = 1.8f;  // s
  Ref<ScriptedSequence> sequence = AddSequence(parent, "OutOfBounds", {.duration = length + 1});
  sequence->object->SetActive(false);
  sequence->playerInvincibleInSequence = true;
  Ref<OutOfBoundsCinematic> shot = sequence->object->Add<OutOfBoundsCinematic>();
  shot->killCamera = SceneObject::Create("KillCamera", sequence->object)->Add<engine::VirtualCamera>();
  shot->killCamera->lens = {.fieldOfView = 26, .nearPlane = .2f, .farPlane = 1500};
  shot->killCamera->priority = -1;
  // Walls and hills mustn't hide the car from the camera.
  shot->cameraBlockingMask = LayerMasks::EngineWall | LayerMasks::EngineGround | LayerMasks::IgnoreRaycasts;
  shot->vantagePointAngles = {0, 60, -60, 120, -120};  // degrees around the line of sight at which places for the camera are tried

  const auto gauges = std::make_shared<KovraEngine::Timeline::GameUITrack>("Gauges");  // hides the HUD's gauges during the shot
  gauges->Add(0, length);
  const auto pause = std::make_shared<KovraEngine::Timeline::PauseTrack>("Pause");  // stops the film while the race is paused
  pause->Add(0, length);
  const Ref<engine::TimelineDirector> film = AddCameraTimeline(*sequence->object, {{shot->killCamera}}, length);
  film->GetTimeline()->tracks.insert(film->GetTimeline()->tracks.end(), {gauges, pause});
  film->SetUpdateMode(engine::TimelineDirector::UpdateMode::UnscaledTime);  // the slow flight costs the player no time

  sequence->timeCurve = Curve::Lines({{0, .35f}, {.4f, .35f}, {.6f, 1}, {1, 1}});
  const Ref<SequenceExposureOnEnter> flash = sequence->object->Add<SequenceExposureOnEnter>();
  flash->m_DurationIn = 0;  // the flash appears at once, together with the cut
  flash->m_Strength = .6f;
  return shot;
}

}  // namespace content
