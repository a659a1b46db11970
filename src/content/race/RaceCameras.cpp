#include "content/race/RaceCameras.h"
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Transform.h"
#include "game/race/cameras/VirtualCameraExtensions.h"
#include "game/race/cinematics/GameTimeline.h"

using engine::Ref, engine::SceneObject;

namespace content {

Ref<engine::VirtualCamera> AddVirtualCamera(SceneObject& parent, const char* name, const VirtualCameraSettings& settings) {
  const Ref<engine::VirtualCamera> camera = SceneObject::Create(name, &parent)->Add<engine::VirtualCamera>();
  camera->lookAt = settings.lookAt;
  // Without DeviceConfigurator, as in the race tester, VirtualCameraLens keeps these distances.
  camera->lens = {.fieldOfView = settings.fieldOfView, .nearPlane = .2f, .farPlane = 1500};
  camera->priority = -1;  // lower than that of the race's own camera, so that this camera is only shown on request
  camera->object->Add<KovraEngine::VirtualCameraLens>();  // sees as far as the race's own camera, and more on upright screens
  return camera;
}

Ref<engine::VirtualCamera> AddAnimatedCamera(SceneObject& parent, const std::string& name, float fieldOfView) {
  const Ref<engine::Transform> target = SceneObject::Create(name + "Look", &parent)->Transform();
  return AddVirtualCamera(parent, name.c_str(), {.fieldOfView = fieldOfView, .lookAt = target});
}

Ref<engine::TimelineDirector> AddCameraTimeline(SceneObject& object, const std::vector<CameraTake>& takes, float length) {
  const auto film = std::make_shared<engine::Timeline>();
  const auto track = std::make_shared<KovraEngine::Timeline::GameCameraTrack>("Camera");
  film->tracks = {track};
  const Ref<engine::TimelineDirector> director = object.Add<engine::TimelineDirector>();
  director->SetTimeline(film);
  for (size_t i = 0; i < takes.size(); ++i) {
    const CameraTake& take = takes[i];
    const CameraTake* const next = i + 1 < takes.size() ? &takes[i + 1] : nullptr;
    const float end = next ? next->from + next->glide : length;  // a take lasts until the transition to the next one is over
    const std::string name = "take" + std::to_string(i);
    track->Add(name, take.from, end - take.from);
    director->SetReference(name, take.camera);
  }
  return director;
}

}  // namespace content
