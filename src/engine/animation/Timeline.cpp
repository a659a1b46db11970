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
  const float easeInWeight = easeIn > 0 ? (time - start) / easeIn : 1;
  const float easeOutWeight = easeOut > 0 ? (End() - time) / easeOut : 1;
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
    if (!d->IsDestroyed()) d->Advance();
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

void TimelineDirector::Begin() {
  if (isRunning) return;
  isRunning = true;
  hasJustBegun = true;
  if (!timeline) return;
  for (auto& track : timeline->tracks) track->AtBegin(*this, Binding(*track));
}
void TimelineDirector::Play() {
  if (playing) return;
  if (!isRunning) time = initialTime;
  Begin();
  playing = true;
  played();
}
void TimelineDirector::Pause() {
  if (!playing) return;
  playing = false;
  StopClips(/*delta=*/0);
  paused();
}
void TimelineDirector::Stop() {
  if (!isRunning) return;
  isRunning = false;
  playing = false;
  StopClips(/*delta=*/0);
  const auto current = timeline;  // a listener may set another timeline
  if (current)
    for (auto& track : current->tracks) track->AtEnd(*this, Binding(*track));
  time = initialTime;
  stopped();
}

void TimelineDirector::StopClips(float delta) {
  for (auto& [track, clip] : std::exchange(startedClips, {}))
    if (clip->behaviour)
      clip->behaviour->AtClipStop({
          .director = *this,
          .binding = Binding(*track),
          .time = time - clip->start,
          .duration = clip->duration,
          .weight = 0,
          .delta = delta,
      });
}

void TimelineDirector::Advance() {
  if (!playing || mode == UpdateMode::Manual) return;
  Step((mode == UpdateMode::UnscaledTime ? Clock::realDelta : Clock::delta) * speed);
}

void TimelineDirector::Step(float delta) {
  Begin();
  stepStart = time;
  includesStepStart = std::exchange(hasJustBegun, false);
  time += delta;
  const float duration = Duration();
  // A step across the end of a loop is taken in two parts: the rest of this loop here, the beginning of the next one below.
  if (time >= duration && wrap == Wrap::Loop && duration > 0) {
    const float timeInLoop = std::fmod(time, duration);
    time = duration;
    if (stepStart < duration) ApplyTracks(duration - stepStart);  // clips at the end may be shorter than a frame
    StopClips(delta);
    if (!isRunning) return;  // a clip has stopped the timeline
    stepStart = 0;
    includesStepStart = true;
    time = timeInLoop;
  }
  const bool isAtEnd = time >= duration;
  // With Wrap::Hold, the timeline stays just before its end, so that its last clips remain active until Stop is called.
  if (isAtEnd) time = wrap == Wrap::Hold ? std::nextafter(duration, 0.f) : duration;
  ApplyTracks(delta);
  if (isAtEnd && wrap != Wrap::Hold) Stop();
}

void TimelineDirector::Evaluate() {
  Begin();
  ApplyTracks(/*delta=*/0);
}

void TimelineDirector::ApplyTracks(float delta) {
  const auto current = timeline;
  if (!current) return;
  for (auto& track : current->tracks) {
    const Ref<Object> binding = Binding(*track);
    std::vector<TimelineTrack::Input> inputs;
    for (auto& clip : track->clips) {
      const TimelineMoment moment{
          .director = *this,
          .binding = binding,
          .time = time - clip.start,
          .duration = clip.duration,
          .weight = clip.WeightAt(time),
          .delta = delta,
      };
      const bool isInside = clip.Contains(time);
      try {
        ApplyClip(*track, clip, moment);
      } catch (...) {
        ReportException(this);
      }
      if (!isRunning) return;  // the clip has stopped the timeline
      if (isInside) inputs.push_back({.clip = &clip, .time = moment.time, .weight = moment.weight});
    }
    try {
      track->EachFrame(*this, binding, inputs);
    } catch (...) {
      ReportException(this);
    }
  }
}

// True if the whole clip lies within the current step.
bool TimelineDirector::IsWithinStep(const TimelineClip& clip, float delta) const {
  if (delta <= 0 || clip.End() > time) return false;
  return clip.start > stepStart || (includesStepStart && clip.start == stepStart);
}

// Tells a clip's behaviour that it begins, plays or ends. A clip that is shorter than a frame begins and ends in one call.
void TimelineDirector::ApplyClip(TimelineTrack& track, const TimelineClip& clip, const TimelineMoment& moment) {
  const std::pair<TimelineTrack*, const TimelineClip*> entry(&track, &clip);
  const bool isInside = clip.Contains(time);
  const bool wasInside = std::ranges::find(startedClips, entry) != startedClips.end();
  const bool isSkipped = !isInside && !wasInside && IsWithinStep(clip, moment.delta);
  const bool starts = isSkipped || (isInside && !wasInside);
  const bool ends = isSkipped || (!isInside && wasInside);
  if (starts && isInside) startedClips.push_back(entry);
  if (ends) std::erase(startedClips, entry);
  if (!clip.behaviour) return;
  if (starts) clip.behaviour->AtClipStart(moment);
  if (!isRunning) return;
  if (isInside) clip.behaviour->EachFrame(moment);
  if (ends) clip.behaviour->AtClipStop(moment);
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
  void Begin(const TimelineDirector& director) { playbacks[&director] = {}; }
  void End(const TimelineDirector& director) { playbacks.erase(&director); }

  void AtClipStart(const TimelineMoment& moment) override {
    Playback& playback = playbacks[&moment.director];
    playback.eventsUntil = std::max(0.f, moment.time - moment.delta);
    const bool enteredAtStart = moment.time <= moment.delta;
    playback.includesStart = enteredAtStart;
    // The current pose becomes the rest pose.
    if (SceneObject* object = BoundObject(moment.binding); object && !playback.pose) playback.pose.emplace(clip, *object);
  }
  void EachFrame(const TimelineMoment& moment) override {
    playbacks[&moment.director].weight = moment.weight;
    ApplyPose(moment);
  }
  void AtClipStop(const TimelineMoment& moment) override {
    const bool isAtEnd = moment.delta > 0;
    if (isAtEnd) ApplyPose(moment);
  }

 private:
  // State of one director, since copies of a director share its timeline.
  struct Playback {
    std::optional<ClipPose> pose;
    float weight = 1;
    // Events up to this time of the clip were called. Those exactly at this time are still to come if includesStart is set.
    float eventsUntil = 0;
    bool includesStart = false;
  };

  void ApplyPose(const TimelineMoment& moment) {
    Playback& playback = playbacks[&moment.director];
    SceneObject* object = BoundObject(moment.binding);
    if (!object || !playback.pose) return;
    constexpr float tolerance = 1e-3f;
    const float to = moment.time > clip.length - tolerance ? clip.length : moment.time;
    playback.pose->Apply(to, playback.weight);

    // If the director's time was set, the events in between are skipped.
    const float previousTime = moment.time - moment.delta;
    const bool wasTimeSet = previousTime > playback.eventsUntil + tolerance || to < playback.eventsUntil - tolerance;
    if (wasTimeSet && !playback.includesStart) playback.eventsUntil = previousTime;
    if (moment.delta <= 0) return;
    const ClipPart part{.from = playback.eventsUntil, .to = to, .includesStart = playback.includesStart};
    playback.eventsUntil = to;
    playback.includesStart = false;
    CallEvents(clip, *object, part);  // may end the playback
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

namespace {
// Switches an object on for the length of a clip, and passes the clip's time on to its components and particles.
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

void CameraTrack::Add(std::string reference, float start, float duration) {
  clips.push_back({.name = std::move(reference), .start = start, .duration = duration, .behaviour = nullptr});
}
void CameraTrack::EachFrame(TimelineDirector& director, Ref<Object> binding, const std::vector<Input>& inputs) {
  Ref<CameraBrain> brain = binding.As<CameraBrain>();
  if (!brain) return;
  Ref<VirtualCamera> first, second;  // cameras of the current clips, of which at most two overlap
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
