#pragma once
#include "engine/animation/Timeline.h"
#include "engine/core/Maths.h"

// Tracks that tie a timeline to the ways through a level. Clips name their path as the director knows it.
namespace KovraEngine::Timeline {

// Moves what it is bound to along paths. Where its clips don't weigh 1 together, the thing's own place has the rest.
class PathFollowTrack : public engine::TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  struct Ride {
    std::string path;
    bool rotate = false;        // looks along it
    float startTime = 0;        // 0: from its beginning; 1: from half-way
    engine::Vector3 offset{0};  // m, in the world
  };
  void Add(float start, float duration, Ride ride);
  void EachFrame(
      engine::TimelineDirector& director, engine::Ref<engine::Object> binding, const std::vector<Input>& inputs) override;
};

// The other way round: the timeline is as far in a clip as what it is bound to has come along the path, from where that was
// when the clip began. A car that stops holds the film.
class PathPlaybackTrack : public engine::TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  void Add(float start, float duration, std::string path);
};

}  // namespace KovraEngine::Timeline
