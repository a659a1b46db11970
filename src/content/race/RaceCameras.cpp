#include "content/race/RaceCameras.h"
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Transform.h"
#include "game/race/cameras/VirtualCameraExtensions.h"
#include "game/race/cinematics/GameTimeline.h"

using engine::Ref, engine::SceneObject;

namespace content {

Ref<engine::VirtualCamera> AddVirtualCamera(SceneObject& parent, const char* name, VirtualCameraSettings settings) {
  Ref<engine::VirtualCamera> camera = SceneObject::Create(name, &parent)->Add<engine::VirtualCamera>();
  camera->lookAt = SceneObject::Create(std::string(name) + "Look", &parent)->Transform();
  camera->lens = {.fieldOfView = settings.fieldOfView, .nearPlane = .2f};
  // The priority is lower than that of the race's own camera, so that this camera is only shown on request.
  camera->priority = -1;
  camera->object->Add<KovraEngine::VirtualCameraLens>();  // sees as far as the race's own camera, and more on upright screens
  return camera;
}

Ref<engine::TimelineDirector> AddCameraTimeline(SceneObject& object, const std::vector<CameraTake>& takes, float length) {
  auto film = std::make_shared<engine::Timeline>();
  auto shots = std::make_shared<KovraEngine::Timeline::GameCameraTrack>("Camera");
  film->tracks = {shots};
  Ref<engine::TimelineDirector> director = object.Add<engine::TimelineDirector>();
  director->SetTimeline(film);
  for (size_t i = 0; i < takes.size(); ++i) {
    const std::string name = "take" + std::to_string(i);
    // A take lasts until the transition to the next one is over.
    const float end = i + 1 < takes.size() ? takes[i + 1].from + takes[i + 1].glide : length;
    shots->Add(name, takes[i].from, end - takes[i].from);
    director->SetReference(name, takes[i].camera);
  }
  return director;
}

}  // namespace content
