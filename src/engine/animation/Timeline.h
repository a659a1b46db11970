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

  // ---- playback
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

  // ---- time
  float Time() const { return time; }
  void SetTime(float to) { time = to; }  // s
  float Duration() const { return timeline ? timeline->Duration() : 0; }
  float Speed() const { return speed; }
  void SetSpeed(float to) { speed = to; }
  void SetWrap(Wrap to) { wrap = to; }
  void SetUpdateMode(UpdateMode to) { mode = to; }
  void SetPlayOnEnable(bool to) { playOnEnable = to; }

  // ---- scene objects
  Ref<Object> Binding(const TimelineTrack& track) const;  // what the track acts on
  void SetBinding(const TimelineTrack& track, Ref<Object> to) { SetBinding(track.name, to); }
  void SetBinding(const std::string& track, Ref<Object> to) { bindings[track] = to; }
  Ref<Object> Reference(const std::string& name) const;  // other objects, which clips look up by name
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
  struct StartedClip {
    const TimelineTrack* track;
    const TimelineClip* clip;
    bool operator==(const StartedClip&) const = default;
  };
  struct TimeStep {
    float start;                 // s; the timeline's time before the step
    float delta;                 // s; 0: the time stands still
    bool includesStart = false;  // clips that start exactly at `start` belong to this step, not to the previous one
  };
  void Advance();  // called once per frame; does nothing in UpdateMode::Manual
  void Begin();    // starts the tracks, unless the director is running
  void FinishLoop(const TimeStep& step, float duration);
  void ApplyTracks(const TimeStep& step);
  void ApplyTrack(TimelineTrack& track, const TimeStep& step);
  void ApplyClip(const TimelineTrack& track, const TimelineClip& clip, const TimeStep& step);
  bool IsWithinStep(const TimelineClip& clip, const TimeStep& step) const;
  void StopClips(float delta);  // see TimelineBehaviour::AtClipStop
  TimelineMoment MomentOf(const TimelineTrack& track, const TimelineClip& clip, float delta);

  // ---- settings
  std::shared_ptr<Timeline> timeline;
  std::map<std::string, Ref<Object>> bindings;    // by the name of the track
  std::map<std::string, Ref<Object>> references;  // see Reference
  float initialTime = 0;                          // s; where Play begins
  float speed = 1;
  Wrap wrap = Wrap::None;
  UpdateMode mode = UpdateMode::GameTime;
  bool playOnEnable = false;

  // ---- state
  State state = State::Stopped;
  float time = 0;  // s
  std::vector<StartedClip> startedClips;
  bool hasJustBegun = false;   // no step was taken since Begin
  bool isInterrupted = false;  // a clip or track has paused or stopped the timeline in the current step
};

// Returns the scene object that a track is bound to; if it is bound to a component, that component's object.
SceneObject* BoundObject(Ref<Object> binding);

void AdvanceTimelines();  // advances all that are playing; called once per frame

}  // namespace engine
