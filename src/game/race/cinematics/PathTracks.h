#pragma once
#include <string>
#include <vector>
#include "engine/animation/Timeline.h"
#include "engine/core/Maths.h"

// Timeline tracks for the paths of a level. Clips refer to a path by its name in the director.
namespace KovraEngine::Timeline {

// Moves the bound object along paths. If the weights of the clips add up to less than 1, the object's own position makes up the
// rest.
class PathFollowTrack : public engine::TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  struct Settings {
    std::string path;
    bool rotate = false;        // turns the object in the direction of the path
    float startTime = 0;        // offset of the start: 0 begins at the start of the path, 1 half-way along it
    engine::Vector3 offset{0};  // m, in world space
  };
  void Add(float start, float duration, Settings settings);
  void EachFrame(
      engine::TimelineDirector& director, engine::Ref<engine::Object> binding, const std::vector<Input>& inputs) override;
};

// The reverse of PathFollowTrack: the progress of the bound object along the path sets the time within a clip, starting from the
// object's place when the clip begins. If the car stops, so does the timeline.
class PathPlaybackTrack : public engine::TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  void Add(float start, float duration, std::string path);
};

}  // namespace KovraEngine::Timeline
