#include "engine/animation/TimelineTracks.h"
#include <optional>
#include "engine/animation/VirtualCamera.h"
#include "engine/particles/ParticleSystem.h"

namespace engine {

// ---- animations

namespace {
// Plays an animation clip in a timeline. Each event is called once, even if a frame is longer than the rest of the clip.
class AnimationBehaviour : public TimelineBehaviour {
 public:
  explicit AnimationBehaviour(const AnimationClip& clip) : clip(clip) {}

  // Called when a director starts or stops playing the timeline.
  void Begin(const TimelineDirector& director) { playbacks[&director] = {}; }
  void End(const TimelineDirector& director) { playbacks.erase(&director); }

  void AtClipStart(const TimelineMoment& moment) override {
    Playback& playback = playbacks[&moment.director];
    // Events count from the previous frame on, but not from before the clip.
    playback.eventsUntil = std::max(0.f, moment.time - moment.delta);
    playback.includesStart = moment.time <= moment.delta;
    // At the first start, the current pose becomes the rest pose, to which the clip's movements are added.
    if (SceneObject* object = BoundObject(moment.binding); object && !playback.pose) playback.pose.emplace(clip, *object);
  }

  void EachFrame(const TimelineMoment& moment) override {
    playbacks[&moment.director].weight = moment.weight;
    Show(moment);
  }

  void AtClipStop(const TimelineMoment& moment) override {
    const bool isAtEnd = moment.delta > 0;  // 0: the timeline was paused or stopped
    if (isAtEnd) Show(moment);
  }

 private:
  // State of one director, since copies of a director share its timeline.
  struct Playback {
    std::optional<ClipPose> pose;
    float weight = 1;       // of the last frame within the clip; kept for the final pose, since a clip has no weight at its end
    float eventsUntil = 0;  // events up to this time of the clip were called, in s
    bool includesStart = false;  // events exactly at that time are still to come, since the clip begins there
  };
  static constexpr float tolerance = 1e-3f;  // s; for rounding errors

  // Applies the pose and calls the events since the last frame.
  void Show(const TimelineMoment& moment) {
    Playback& playback = playbacks[&moment.director];
    SceneObject* object = BoundObject(moment.binding);
    if (!object || !playback.pose) return;
    const float time = moment.time > clip.length - tolerance ? clip.length : moment.time;
    playback.pose->Apply(time, playback.weight);

    SkipEventsBeforeJump(playback, moment);
    if (moment.delta <= 0) return;  // time stands still, so no events are due
    const ClipPart part{.from = playback.eventsUntil, .to = time, .includesStart = playback.includesStart};
    playback.eventsUntil = time;
    playback.includesStart = false;
    CallEvents(clip, *object, part);  // may end the playback
  }

  // If TimelineDirector::SetTime was called, the timeline has jumped, and the events in between are skipped. This is checked for
  // each clip, since another track may call SetTime in the middle of a frame.
  void SkipEventsBeforeJump(Playback& playback, const TimelineMoment& moment) const {
    const float previousTime = moment.time - moment.delta;
    const float time = std::min(moment.time, clip.length);
    const bool hasJumped = previousTime > playback.eventsUntil + tolerance || time < playback.eventsUntil - tolerance;
    if (hasJumped && !playback.includesStart) playback.eventsUntil = previousTime;
  }

  const AnimationClip& clip;
  std::map<const TimelineDirector*, Playback> playbacks;
};
}  // namespace

void AnimationTrack::Add(const AnimationClip& clip, float start) {
  clips.push_back(
      {.name = clip.name, .start = start, .duration = clip.length, .behaviour = std::make_shared<AnimationBehaviour>(clip)});
}

template <class F> static void ForEachAnimation(const std::vector<TimelineClip>& clips, F action) {
  for (const TimelineClip& clip : clips)
    if (auto* behaviour = dynamic_cast<AnimationBehaviour*>(clip.behaviour.get())) action(*behaviour);
}

void AnimationTrack::AtBegin(TimelineDirector& director, Ref<Object>) {
  ForEachAnimation(clips, [&](AnimationBehaviour& behaviour) { behaviour.Begin(director); });
}

void AnimationTrack::AtEnd(TimelineDirector& director, Ref<Object>) {
  ForEachAnimation(clips, [&](AnimationBehaviour& behaviour) { behaviour.End(director); });
}

// ---- control of objects

namespace {
// Switches an object on when the clip starts, and passes the clip's time on to its components and particles.
class ControlBehaviour : public TimelineBehaviour {
 public:
  explicit ControlBehaviour(bool playsParticles) : playsParticles(playsParticles) {}
  void AtClipStart(const TimelineMoment& moment) override {
    if (SceneObject* object = BoundObject(moment.binding)) object->SetActive(true);
    ForEach<TimeControlled>(moment, [](auto& component) { component.AtControlStart(); });
    if (!playsParticles) return;
    ForEach<ParticleSystem>(moment, [](auto& system) {
      system.Clear(Scope::Self);
      system.Play(Scope::Self);
    });
  }

  void EachFrame(const TimelineMoment& moment) override {
    ForEach<TimeControlled>(moment, [&](auto& component) { component.AtControlTime(moment.time); });
    if (!playsParticles) return;
    ForEach<ParticleSystem>(moment, [&](auto& system) {
      if (moment.delta <= 0) system.SimulateFromStart(moment.time);  // time stands still, so this also pauses the system
      else if (system.IsPaused()) system.Play(Scope::Self);
    });
  }

  void AtClipStop(const TimelineMoment& moment) override {
    ForEach<TimeControlled>(moment, [](auto& component) { component.AtControlStop(); });
    if (playsParticles) ForEach<ParticleSystem>(moment, [](auto& system) { system.Stop(Scope::Self); });
  }

 private:
  template <class T, class F> static void ForEach(const TimelineMoment& moment, F call) {
    SceneObject* object = BoundObject(moment.binding);
    if (!object) return;
    for (const Ref<T>& component : object->All<T>(Scope::Descendants))
      if (component) call(*component);
  }

  const bool playsParticles;
};
}  // namespace

void ControlTrack::Add(float start, float duration, bool playsParticles) {
  clips.push_back(
      {.name = name, .start = start, .duration = duration, .behaviour = std::make_shared<ControlBehaviour>(playsParticles)});
}

// ---- cameras

// Names the clip after the reference to its camera, by which EachFrame finds the camera.
void CameraTrack::Add(std::string cameraReference, float start, float duration) {
  clips.push_back({.name = std::move(cameraReference), .start = start, .duration = duration, .behaviour = nullptr});
}

void CameraTrack::EachFrame(TimelineDirector& director, Ref<Object> binding, const std::vector<RunningClip>& runningClips) {
  const Ref<CameraBrain> brain = binding.As<CameraBrain>();
  if (!brain) return;

  struct Shot {
    Ref<VirtualCamera> camera;
    RunningClip running;
  };
  std::vector<Shot> shots;
  for (const RunningClip& running : runningClips)
    if (const auto camera = director.Reference(running.clip->name).As<VirtualCamera>()) shots.push_back({camera, running});
  if (shots.empty()) return brain->SetOverride(nullptr, nullptr, 0);
  if (shots.size() == 1) return brain->SetOverride(shots[0].camera, nullptr, 0);

  // The later clip takes over while both run. If more than two clips overlap, only the first and the last count.
  const Shot& first = shots.front();
  const Shot& last = shots.back();
  const float overlap = first.running.clip->End() - last.running.clip->start;
  brain->SetOverride(first.camera, last.camera, overlap > 0 ? Clamp01(last.running.time / overlap) : 1);
}

void CameraTrack::AtEnd(TimelineDirector&, Ref<Object> binding) {
  if (const Ref<CameraBrain> brain = binding.As<CameraBrain>()) brain->SetOverride(nullptr, nullptr, 0);
}

}  // namespace engine
