#pragma once
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>
#include "engine/animation/Clip.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Event.h"

namespace engine {

class TimelineDirector;

// State of a clip in the current frame.
struct TimelineMoment {
  TimelineDirector& director;
  Ref<Object> binding;  // scene object or component that the track is bound to
  float time = 0;       // s since the start of the clip
  float duration = 0;   // s
  float weight = 1;     // 0 to 1, while the clip eases in or out
  float delta = 0;      // time since the last frame, in s; 0 while the time stands still: then only the pose has to be shown
};

// Behaviour of a clip while the timeline's time is within it. If clips of a track overlap, both run, with their weights.
class TimelineBehaviour {
 public:
  virtual ~TimelineBehaviour() = default;
  virtual void AtClipStart(const TimelineMoment&) {}
  virtual void EachFrame(const TimelineMoment&) {}
  // Called at the clip's end; or earlier, with a delta of 0, if the timeline pauses or stops.
  virtual void AtClipStop(const TimelineMoment&) {}
};

struct TimelineClip {
  std::string name;
  float start = 0;     // s
  float duration = 1;  // s
  float easeIn = 0;    // how long the clip's weight rises from 0 to 1 at its start, in s
  float easeOut = 0;   // how long the clip's weight falls to 0 at its end, in s
  std::shared_ptr<TimelineBehaviour> behaviour;
  float End() const { return start + duration; }
  bool Contains(float time) const { return time >= start && time < End(); }
  float WeightAt(float time) const;  // 0 outside the clip
};

SceneObject* BoundObject(Ref<Object> binding);  // the bound object, or the object of the bound component

// A row of clips for one scene object. Subclasses can mix the clips: EachFrame runs after that of the clips.
class TimelineTrack {
 public:
  struct RunningClip {
    const TimelineClip* clip;
    float time;    // s since the start of the clip
    float weight;  // 0 to 1
  };
  explicit TimelineTrack(std::string name = "") : name(std::move(name)) {}
  virtual ~TimelineTrack() = default;
  // binding: the scene object or component that the director has bound to the track
  virtual void AtBegin(TimelineDirector& /*director*/, Ref<Object> /*binding*/) {}
  virtual void EachFrame(
      TimelineDirector& /*director*/, Ref<Object> /*binding*/, const std::vector<RunningClip>& /*runningClips*/) {}
  virtual void AtEnd(TimelineDirector& /*director*/, Ref<Object> /*binding*/) {}

  std::string name;
  std::vector<TimelineClip> clips;
};

struct Timeline {
  std::string name;
  std::vector<std::shared_ptr<TimelineTrack>> tracks;
  float fixedDuration = 0;  // s; 0: to the end of the last clip
  float Duration() const;
};

// Plays a timeline: each track acts on the object that it is bound to.
class TimelineDirector : public Component {
 public:
  ENUM_IN_CLASS(Wrap, Hold, Loop, None)  // what happens at the end: stays on the last frame, restarts, stops
  ENUM_IN_CLASS(UpdateMode, GameTime, UnscaledTime, Manual)

  Event<> played, paused, stopped;  // `stopped` is also raised at the end, even of an empty timeline
  void SetTimeline(std::shared_ptr<Timeline> to) {
    Stop();
    timeline = std::move(to);
  }
  const std::shared_ptr<Timeline>& GetTimeline() const { return timeline; }
  void Play();
  void Pause();
  void Stop();
  void Evaluate();         // applies the current time at once, in every mode
  void Step(float delta);  // advances by `delta` seconds; for UpdateMode::Manual
  bool IsPlaying() const { return state == State::Playing; }
  bool IsRunning() const { return state != State::Stopped; }  // true between Play and Stop, also while paused

  float Time() const { return time; }
  void SetTime(float to) { time = to; }  // s
  float Duration() const { return timeline ? timeline->Duration() : 0; }
  float Speed() const { return speed; }
  void SetSpeed(float to) { speed = to; }
  void SetWrap(Wrap to) { wrap = to; }
  void SetUpdateMode(UpdateMode to) { mode = to; }
  void SetPlayOnEnable(bool to) { playOnEnable = to; }

  Ref<Object> Binding(const TimelineTrack& track) const;
  void SetBinding(const TimelineTrack& track, Ref<Object> to) { SetBinding(track.name, to); }
  void SetBinding(const std::string& track, Ref<Object> to) { bindings[track] = to; }
  Ref<Object> Reference(const std::string& name) const;  // scene objects that clips look up by name
  void SetReference(const std::string& name, Ref<Object> to) { references[name] = to; }

  void AtEnable() override;
  void AtDisable() override;
  void Declare(Declaration& d) override;

  // ---- not called by the game yet
  // Returns the first track of type T that is bound to the object.
  template <class T = TimelineTrack> T* GetTrackBinding(const Ref<Object>& to) const {
    for (size_t i = 0; timeline && to && i < timeline->tracks.size(); ++i)
      if (auto* track = dynamic_cast<T*>(timeline->tracks[i].get()); track && Binding(*track) == to) return track;
    return nullptr;
  }

 private:
  friend void AdvanceTimelines();
  enum class State { Stopped, Paused, Playing };  // Paused: also while Step or Evaluate are called without Play
  void Advance();                                 // called once per frame; does nothing in UpdateMode::Manual
  void Begin();
  void FinishLoop(float duration, float delta);  // takes the part of a step that belongs to the old loop
  void ApplyTracks(float delta);
  void ApplyClip(TimelineTrack& track, const TimelineClip& clip, const TimelineMoment& moment);
  bool IsWithinStep(const TimelineClip& clip, float delta) const;  // the whole clip lies within the current step
  void StopClips(float delta);                                     // see TimelineBehaviour::AtClipStop

  std::shared_ptr<Timeline> timeline;
  std::map<std::string, Ref<Object>> bindings;
  std::map<std::string, Ref<Object>> references;
  std::vector<std::pair<TimelineTrack*, const TimelineClip*>> startedClips;
  float time = 0;         // s
  float initialTime = 0;  // s; where Play begins
  float speed = 1;
  Wrap wrap = Wrap::None;
  UpdateMode mode = UpdateMode::GameTime;
  State state = State::Stopped;
  bool hasJustBegun = false;   // no step was taken since Begin
  bool isInterrupted = false;  // a clip or track has paused or stopped the timeline in the current step
  float stepStart = 0;         // s; the timeline's time before the current step
  // True in the first step, and in the first step of each loop. Only then do clips that start exactly at stepStart belong to the
  // step.
  bool includesStart = false;
  bool playOnEnable = false;
};

// ---- built-in tracks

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
  void EachFrame(TimelineDirector& director, Ref<Object> binding, const std::vector<RunningClip>& inputs) override;
  void AtEnd(TimelineDirector& director, Ref<Object> binding) override;
};

void AdvanceTimelines();  // advances all that are playing; called once per frame

}  // namespace engine
