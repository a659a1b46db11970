#include "engine/animation/Timeline.h"
#include <optional>
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"

namespace engine {

REGISTER(TimelineDirector);

float TimelineClip::WeightAt(float time) const {
  if (time < start || time >= End()) return 0;
  const float easeInWeight = easeIn > 0 ? (time - start) / easeIn : 1, easeOutWeight = easeOut > 0 ? (End() - time) / easeOut : 1;
  return Clamp01(std::min(easeInWeight, easeOutWeight));
}

float Timeline::Duration() const {
  float end = fixedDuration;
  if (end <= 0)
    for (auto& track : tracks)
      for (auto& clip : track->clips) end = std::max(end, clip.End());
  return end;
}

// ---- the director

void AdvanceTimelines() {
  for (TimelineDirector* d : std::vector(LiveInstances<TimelineDirector>()))
    if (!d->IsDestroyed()) d->Advance(Clock::delta);
}

// Objects that were copied together with the director are replaced by their copies.
static void CopyField(
    std::map<std::string, Ref<Object>>& to, std::map<std::string, Ref<Object>>& from, const CopyContext& context) {
  to.clear();
  for (auto& [name, object] : from) CopyField(to[name], object, context);
}
void TimelineDirector::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(timeline);
  FIELD(bindings);
  FIELD(references);  // declared for copying; copies share the timeline
  FIELD(initialTime);
  FIELD(speed);
  FIELD(wrap);
  FIELD(mode);
  FIELD(playOnAwake);
}
void TimelineDirector::AtEnable() {
  LiveInstances<TimelineDirector>().push_back(this);
  if (playOnAwake) Play();
}
void TimelineDirector::AtDisable() {
  std::erase(LiveInstances<TimelineDirector>(), this);
  Stop();
}

Ref<Object> TimelineDirector::Binding(const TimelineTrack& track) const {
  auto b = bindings.find(track.name);
  return b == bindings.end() ? nullptr : b->second;
}
Ref<Object> TimelineDirector::Reference(const std::string& name) const {
  auto r = references.find(name);
  return r == references.end() ? nullptr : r->second;
}

static constexpr float noTime = 0;  // as the time since the last frame: nothing moves on

void TimelineDirector::Begin() {
  if (running) return;
  running = true;
  if (!timeline) return;
  for (auto& track : timeline->tracks) track->AtBegin(*this, Binding(*track));
}
void TimelineDirector::Play() {
  if (playing) return;
  if (!running) time = initialTime;
  Begin();
  playing = true;
  played();
}
void TimelineDirector::Pause() {
  if (!playing) return;
  playing = false;
  StopClips(noTime);
  paused();
}
void TimelineDirector::Stop() {
  if (!running) return;
  running = false;
  playing = false;
  StopClips(noTime);
  const auto current = timeline;  // a listener may set another timeline
  if (current)
    for (auto& track : current->tracks) track->AtEnd(*this, Binding(*track));
  time = initialTime;
  stopped();
}

void TimelineDirector::StopClips(float delta) {
  for (auto& [track, clip] : std::exchange(startedClips, {}))
    if (clip->behaviour)
      clip->behaviour->AtClipStop({*this, Binding(*track), time - clip->start, clip->duration, /*weight=*/0, delta});
}

void TimelineDirector::Advance(float delta) {
  if (playing && mode != UpdateMode::Manual) Step((mode == UpdateMode::UnscaledTime ? Clock::realDelta : delta) * speed);
}

void TimelineDirector::Step(float delta) {
  Begin();
  time += delta;
  const float duration = Duration();
  if (time < duration) return ApplyTracks(delta);
  if (wrap == Wrap::Loop && duration > 0) {
    StopClips(delta);
    time = std::fmod(time, duration);
    return ApplyTracks(delta);
  }
  time = duration;
  if (wrap == Wrap::Hold) {
    time = std::nextafter(duration, 0.f);  // still within the last clips
    return ApplyTracks(delta);
  }
  ApplyTracks(delta);
  Stop();
}

void TimelineDirector::Evaluate() {
  Begin();
  ApplyTracks(noTime);
}

void TimelineDirector::ApplyTracks(float delta) {
  const auto current = timeline;
  if (!current) return;
  for (auto& track : current->tracks) {
    if (track->muted) continue;
    const Ref<Object> binding = Binding(*track);
    std::vector<TimelineTrack::Input> inputs;
    for (auto& clip : track->clips) {
      const TimelineMoment moment{*this, binding, time - clip.start, clip.duration, clip.WeightAt(time), delta};
      const bool isInside = clip.Contains(time);
      try {
        ApplyClip(*track, clip, moment);
      } catch (...) {
        ReportException(this);
      }
      if (!running) return;  // the clip has stopped the timeline
      if (isInside) inputs.push_back({&clip, moment.time, moment.weight});
    }
    try {
      track->EachFrame(*this, binding, inputs);
    } catch (...) {
      ReportException(this);
    }
  }
}

// Tells a clip's behaviour that it begins, plays or ends.
void TimelineDirector::ApplyClip(TimelineTrack& track, const TimelineClip& clip, const TimelineMoment& moment) {
  const std::pair<TimelineTrack*, const TimelineClip*> entry(&track, &clip);
  const bool isInside = clip.Contains(time);
  const bool wasInside = std::ranges::find(startedClips, entry) != startedClips.end();
  // The whole clip may lie within this frame.
  const bool isSkipped = !isInside && !wasInside && clip.start > time - moment.delta && clip.End() <= time && moment.delta > 0;
  if ((isInside && !wasInside) || isSkipped) {
    if (!isSkipped) startedClips.push_back(entry);
    if (clip.behaviour) clip.behaviour->AtClipStart(moment);
  }
  if (!running) return;
  if (isInside && clip.behaviour) clip.behaviour->EachFrame(moment);
  if ((!isInside && wasInside) || isSkipped) {
    std::erase(startedClips, entry);
    if (clip.behaviour) clip.behaviour->AtClipStop(moment);
  }
}

// ---- tracks

SceneObject* BoundObject(Ref<Object> binding) {
  if (auto* object = dynamic_cast<SceneObject*>(binding.Get())) return object;
  auto* component = dynamic_cast<Component*>(binding.Get());
  return component ? component->object : nullptr;
}

namespace {
// Plays an animation clip in a timeline. Each event is called once, even if a frame is longer than the rest of the clip.
class AnimationBehaviour : public TimelineBehaviour {
 public:
  explicit AnimationBehaviour(const AnimationClip& clip) : clip(clip) {}
  void Begin() {
    pose.reset();
    weight = 1;
  }
  void AtClipStart(const TimelineMoment& moment) override {
    eventsUntil = std::max(0.f, moment.time - moment.delta);
    includeStart = moment.time <= moment.delta;
    // The current pose becomes the rest pose.
    if (SceneObject* object = BoundObject(moment.binding); object && !pose) pose.emplace(clip, *object);
  }
  void EachFrame(const TimelineMoment& moment) override {
    weight = moment.weight;
    ApplyPose(moment);
  }
  void AtClipStop(const TimelineMoment& moment) override {  // delta 0: the clip was interrupted
    if (moment.delta > 0) ApplyPose(moment);
  }

 private:
  void ApplyPose(const TimelineMoment& moment) {
    SceneObject* object = BoundObject(moment.binding);
    if (!object || !pose) return;
    constexpr float tolerance = 1e-3f;
    const float to = moment.time > clip.length - tolerance ? clip.length : moment.time;
    pose->Apply(to, weight);
    const float previousTime = moment.time - moment.delta;
    if (!includeStart && (previousTime > eventsUntil + tolerance || to < eventsUntil - tolerance))
      eventsUntil = previousTime;   // the time was set from outside
    if (moment.delta <= 0) return;  // only the pose is wanted
    const ClipPart part{eventsUntil, to, includeStart};
    eventsUntil = to;
    includeStart = false;
    CallEvents(clip, *object, part);
  }
  const AnimationClip& clip;
  std::optional<ClipPose> pose;
  float weight = 1;
  float eventsUntil = 0;  // s of the clip up to which events were called
  bool includeStart = true;
};
}  // namespace

void AnimationTrack::Add(const AnimationClip& clip, float start) {
  clips.push_back(
      {.name = clip.name, .start = start, .duration = clip.length, .behaviour = std::make_shared<AnimationBehaviour>(clip)});
}
void AnimationTrack::AtBegin(TimelineDirector&, Ref<Object>) {
  for (auto& clip : clips)
    if (auto* behaviour = dynamic_cast<AnimationBehaviour*>(clip.behaviour.get())) behaviour->Begin();
}

void ActivationTrack::EachFrame(TimelineDirector&, Ref<Object> binding, const std::vector<Input>& inputs) {
  if (SceneObject* object = BoundObject(binding)) object->SetActive(!inputs.empty());
}

namespace {
class ControlBehaviour : public TimelineBehaviour {
 public:
  explicit ControlBehaviour(bool playsParticles) : playsParticles(playsParticles) {}
  void AtClipStart(const TimelineMoment& moment) override {
    if (SceneObject* object = BoundObject(moment.binding)) object->SetActive(true);
    ForEach<TimeControlled>(moment, [](auto& component) { component.AtControlStart(); });
    if (playsParticles)
      ForEach<ParticleSystem>(moment, [](auto& system) {
        system.Clear(Scope::Self);
        system.Play(Scope::Self);
      });
  }
  void EachFrame(const TimelineMoment& moment) override {
    ForEach<TimeControlled>(moment, [&](auto& component) { component.AtControlTime(moment.time); });
    if (!playsParticles) return;
    ForEach<ParticleSystem>(moment, [&](auto& system) {
      if (moment.delta <= 0) system.SimulateFromStart(moment.time);  // time stands still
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

void CameraTrack::Add(std::string reference, float start, float duration) {
  clips.push_back({.name = std::move(reference), .start = start, .duration = duration, .behaviour = nullptr});
}
void CameraTrack::EachFrame(TimelineDirector& director, Ref<Object> binding, const std::vector<Input>& inputs) {
  Ref<CameraBrain> brain = binding.As<CameraBrain>();
  if (!brain) return;
  Ref<VirtualCamera> first, second;
  float weight = 0;
  for (auto& input : inputs) {
    Ref<VirtualCamera> camera = director.Reference(input.clip->name).As<VirtualCamera>();
    if (!camera) continue;
    if (!first) {
      first = camera;
      continue;
    }
    second = camera;  // the later clip takes over while both run
    const float overlap = inputs.front().clip->End() - input.clip->start;
    weight = overlap > 0 ? Clamp01(input.time / overlap) : 1;
  }
  brain->SetOverride(first, second, weight);
}
void CameraTrack::AtEnd(TimelineDirector&, Ref<Object> binding) {
  if (Ref<CameraBrain> brain = binding.As<CameraBrain>()) brain->SetOverride(nullptr, nullptr, 0);
}

}  // namespace engine
