#pragma once
#include <string>
#include <vector>
#include "engine/animation/Timeline.h"

// The tracks that are built into the engine: animations, control of objects, cameras.
namespace engine {

// Animation clips of the bound object, blended with its rest pose.
class AnimationTrack : public TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  void Add(const AnimationClip& clip, float start);  // `clip` must outlive the track
  void AtBegin(TimelineDirector& director, Ref<Object> binding) override;
  void AtEnd(TimelineDirector& director, Ref<Object> binding) override;
};

// Interface for components that a ControlTrack drives. They show their state at a given time of the clip.
class TimeControlled {
 public:
  virtual void AtControlStart() {}
  virtual void AtControlTime(float /*seconds*/) {}  // seconds since the start of the clip; called in each frame, and by Evaluate
  virtual void AtControlStop() {}

 protected:
  ~TimeControlled() = default;
};

// Activates the bound object, and drives the TimeControlled components on it and its descendants.
class ControlTrack : public TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  void Add(float start, float duration, bool playsParticles = false);  // playsParticles: also plays the particle systems there
};

// The virtual camera of the current clip overrides all others. If two clips overlap, their cameras are blended.
class CameraTrack : public TimelineTrack {
 public:
  using TimelineTrack::TimelineTrack;
  void Add(std::string cameraReference, float start, float duration);  // cameraReference: a name given to SetReference
  void EachFrame(TimelineDirector& director, Ref<Object> binding, const std::vector<RunningClip>& runningClips) override;
  void AtEnd(TimelineDirector& director, Ref<Object> binding) override;
};

}  // namespace engine
