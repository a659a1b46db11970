#pragma once
#include <vector>
#include "engine/core/Scene.h"

namespace engine {
class TimelineDirector;
class VirtualCamera;
}  // namespace engine

// Virtual cameras for films within a race.
namespace content {

struct VirtualCameraSettings {
  float fieldOfView;                                // degrees
  engine::Ref<engine::Transform> lookAt = nullptr;  // target; null: the camera keeps its own direction
};
engine::Ref<engine::VirtualCamera> AddVirtualCamera(
    engine::SceneObject& parent, const char* name, const VirtualCameraSettings& settings);

// Adds a camera whose target is an object beside it, so that an animation can move both. For the camera "Eye", the target is called
// "EyeLook". fieldOfView: degrees
engine::Ref<engine::VirtualCamera> AddAnimatedCamera(engine::SceneObject& parent, const std::string& name, float fieldOfView);

struct CameraTake {  // a part of a film that one camera shows
  engine::Ref<engine::VirtualCamera> camera;
  float from = 0;   // s
  float glide = 0;  // duration of the transition from the previous take, in s; 0: a cut
};
// Adds a film that shows the views of virtual cameras, one after the other, in the race's picture. length: s
engine::Ref<engine::TimelineDirector> AddCameraTimeline(
    engine::SceneObject& object, const std::vector<CameraTake>& takes, float length);

}  // namespace content
