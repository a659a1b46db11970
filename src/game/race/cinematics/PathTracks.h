#pragma once
#include <string>
#include <vector>
#include "engine/animation/Timeline.h"
#include "engine/core/Maths.h"

// Timeline tracks for the paths of a level. Clips refer to a path by its name in the director (see TimelineDirector::Reference).
namespace KovraEngine::Timeline {

// Moves the bound object along paths. If the weights of the clips add up to less than 1, the object's own position makes up the
// rest.
class PathFollowTrack : public engine::TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  struct Settings {
    std::string path;
    bool rotate = false;        // turns the object in the direction of the path
    float startTime = 0;        // ratio of the skipped part of the path to the rest: 1 skips half of the path, 2 two thirds
    engine::Vector3 offset{0};  // m, in world space
  };
  void Add(float start, float duration, Settings settings);
  void EachFrame(
      engine::TimelineDirector& director, engine::Ref<engine::Object> binding, const std::vector<RunningClip>& inputs) override;
};

// Lets the timeline follow the bound object, the reverse of PathFollowTrack. The object's progress on the path since the beginning
// of the clip sets the time within the clip. If the object stops, so does the timeline.
class PathPlaybackTrack : public engine::TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  void Add(float start, float duration, std::string path);
};

}  // namespace KovraEngine::Timeline
