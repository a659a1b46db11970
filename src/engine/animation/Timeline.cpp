#include "engine/animation/Timeline.h"
#include <optional>
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Living.h"
#include "engine/core/Register.h"
#include "engine/particles/ParticleSystem.h"

namespace engine {

REGISTER(TimelineDirector);

float TimelineClip::WeightAt(float time) const {
  if (time < start || time >= End()) return 0;
  const float in = easeIn > 0 ? (time - start) / easeIn : 1, out = easeOut > 0 ? (End() - time) / easeOut : 1;
  return Clamp01(std::min(in, out));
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
  for (TimelineDirector* d : std::vector(Living<TimelineDirector>()))
    if (!d->IsGone()) d->Advance(Clock::delta);
}

// Objects that were copied together with the director are replaced by their copies.
static void CopyField(std::map<std::string, Ref<Object>>& to, std::map<std::string, Ref<Object>>& from, const Copying& copying) {
  to.clear();
  for (auto& [name, thing] : from) CopyField(to[name], thing, copying);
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
  Living<TimelineDirector>().push_back(this);
  if (playOnAwake) Play();
}
void TimelineDirector::AtDisable() {
  std::erase(Living<TimelineDirector>(), this);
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
  if (!std::exchange(running, true) && timeline)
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
  if (!std::exchange(playing, false)) return;
  LeaveClips(0);
  paused();
}
void TimelineDirector::Stop() {
  if (!std::exchange(running, false)) return;
  playing = false;
  LeaveClips(0);
  const auto kept = timeline;  // a listener may set another timeline
  if (kept)
    for (auto& track : kept->tracks) track->AtEnd(*this, Binding(*track));
  time = initialTime;
  stopped();
}

void TimelineDirector::LeaveClips(float delta) {
  for (auto& [track, clip] : std::exchange(startedClips, {}))
    if (clip->behaviour) clip->behaviour->AtClipStop({*this, Binding(*track), time - clip->start, clip->duration, 0, delta});
}

void TimelineDirector::Advance(float delta) {
  if (playing && mode != UpdateMode::Manual) Step((mode == UpdateMode::UnscaledTime ? Clock::realDelta : delta) * speed);
}

void TimelineDirector::Step(float delta) {
  Begin();
  time += delta;
  const float duration = Duration();
  if (time < duration) return Show(delta);
  if (wrap == Wrap::Loop && duration > 0) {
    LeaveClips(delta);
    time = std::fmod(time, duration);
    return Show(delta);
  }
  time = duration;
  if (wrap == Wrap::Hold) {
    time = std::nextafter(duration, 0.f);  // still within the last clips
    return Show(delta);
  }
  Show(delta);
  Stop();
}

void TimelineDirector::Evaluate() {
  Begin();
  Show(0);
}

void TimelineDirector::Show(float delta) {
  const auto kept = timeline;
  if (!kept) return;
  for (auto& track : kept->tracks) {
    if (track->muted) continue;
    const Ref<Object> binding = Binding(*track);
    std::vector<TimelineTrack::Input> inputs;
    for (auto& clip : track->clips) {
      const TimelineMoment moment{*this, binding, time - clip.start, clip.duration, clip.WeightAt(time), delta};
      const std::pair<TimelineTrack*, const TimelineClip*> entry(track.get(), &clip);
      const bool within = time >= clip.start && time < clip.End(),
                 was = std::ranges::find(startedClips, entry) != startedClips.end();
      // The whole clip may lie within this frame.
      const bool passed = !within && !was && clip.start > time - delta && clip.End() <= time && delta > 0;
      try {
        if ((within && !was) || passed) {
          if (!passed) startedClips.push_back(entry);
          if (clip.behaviour) clip.behaviour->AtClipStart(moment);
        }
        if (!running) return;  // a clip has stopped the timeline
        if (within && clip.behaviour) clip.behaviour->EachFrame(moment);
        if ((!within && was) || passed) {
          std::erase(startedClips, entry);
          if (clip.behaviour) clip.behaviour->AtClipStop(moment);
        }
      } catch (...) {
        ReportException(this);
      }
      if (!running) return;
      if (within) inputs.push_back({&clip, moment.time, moment.weight});
    }
    try {
      track->EachFrame(*this, binding, inputs);
    } catch (...) {
      ReportException(this);
    }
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
class AnimationPlay : public TimelineBehaviour {
 public:
  explicit AnimationPlay(const AnimationClip& clip) : clip(clip) {}
  void Begin() {
    pose.reset();
    weight = 1;
  }
  void AtClipStart(const TimelineMoment& now) override {
    eventsUntil = std::max(0.f, now.time - now.delta);
    begins = now.time <= now.delta;
    // The current pose becomes the rest pose.
    if (SceneObject* object = BoundObject(now.binding); object && !pose) pose.emplace(clip, *object);
  }
  void EachFrame(const TimelineMoment& now) override {
    weight = now.weight;
    Go(now);
  }
  void AtClipStop(const TimelineMoment& now) override {  // delta 0: the clip was interrupted
    if (now.delta > 0) Go(now);
  }

 private:
  void Go(const TimelineMoment& now) {
    SceneObject* object = BoundObject(now.binding);
    if (!object || !pose) return;
    constexpr float tolerance = 1e-3f;
    const float to = now.time > clip.length - tolerance ? clip.length : now.time;
    pose->Show(to, weight);
    const float before = now.time - now.delta;
    if (!begins && (before > eventsUntil + tolerance || to < eventsUntil - tolerance))
      eventsUntil = before;      // the time was set from outside
    if (now.delta <= 0) return;  // only the pose is wanted
    CallEvents(clip, *object, std::exchange(eventsUntil, to), to, std::exchange(begins, false));
  }
  const AnimationClip& clip;
  std::optional<ClipPose> pose;
  float weight = 1, eventsUntil = 0;  // eventsUntil: s of the clip up to which events were called
  bool begins = true;
};
}  // namespace

void AnimationTrack::Add(const AnimationClip& clip, float start) {
  clips.push_back({clip.name, start, clip.length, 0, 0, std::make_shared<AnimationPlay>(clip)});
}
void AnimationTrack::AtBegin(TimelineDirector&, Ref<Object>) {
  for (auto& clip : clips)
    if (auto* play = dynamic_cast<AnimationPlay*>(clip.behaviour.get())) play->Begin();
}

void ActivationTrack::EachFrame(TimelineDirector&, Ref<Object> binding, const std::vector<Input>& inputs) {
  if (SceneObject* object = BoundObject(binding)) object->SetActive(!inputs.empty());
}

namespace {
class ControlPlay : public TimelineBehaviour {
 public:
  explicit ControlPlay(bool playsParticles) : playsParticles(playsParticles) {}
  void AtClipStart(const TimelineMoment& now) override {
    if (SceneObject* object = BoundObject(now.binding)) object->SetActive(true);
    Each<TimeControlled>(now, [](auto& one) { one.AtControlStart(); });
    if (playsParticles)
      Each<ParticleSystem>(now, [](auto& system) {
        system.Clear(false);
        system.Play(false);
      });
  }
  void EachFrame(const TimelineMoment& now) override {
    Each<TimeControlled>(now, [&](auto& one) { one.AtControlTime(now.time); });
    if (!playsParticles) return;
    Each<ParticleSystem>(now, [&](auto& system) {
      if (now.delta <= 0) system.Simulate(now.time, false);  // time stands still
      else if (system.IsPaused()) system.Play(false);
    });
  }
  void AtClipStop(const TimelineMoment& now) override {
    Each<TimeControlled>(now, [](auto& one) { one.AtControlStop(); });
    if (playsParticles) Each<ParticleSystem>(now, [](auto& system) { system.Stop(false); });
  }

 private:
  template <class T, class F> static void Each(const TimelineMoment& now, F call) {
    SceneObject* object = BoundObject(now.binding);
    if (!object) return;
    for (const Ref<T>& one : object->All<T>(Reach::Below))
      if (one) call(*one);
  }
  const bool playsParticles;
};
}  // namespace
void ControlTrack::Add(float start, float duration, bool playsParticles) {
  clips.push_back({name, start, duration, 0, 0, std::make_shared<ControlPlay>(playsParticles)});
}

void CameraTrack::Add(std::string reference, float start, float duration) {
  clips.push_back({std::move(reference), start, duration, 0, 0, nullptr});
}
void CameraTrack::EachFrame(TimelineDirector& director, Ref<Object> binding, const std::vector<Input>& inputs) {
  Ref<CameraBrain> brain = binding.As<CameraBrain>();
  if (!brain) return;
  Ref<VirtualCamera> first, second;
  float share = 0;
  for (auto& input : inputs) {
    Ref<VirtualCamera> camera = director.Reference(input.clip->name).As<VirtualCamera>();
    if (!camera) continue;
    if (!first) {
      first = camera;
      continue;
    }
    second = camera;  // the later clip takes over while both run
    const float common = inputs.front().clip->End() - input.clip->start;
    share = common > 0 ? Clamp01(input.time / common) : 1;
  }
  brain->SetOverride(first, second, share);
}
void CameraTrack::AtEnd(TimelineDirector&, Ref<Object> binding) {
  if (Ref<CameraBrain> brain = binding.As<CameraBrain>()) brain->SetOverride(nullptr, nullptr, 0);
}

}  // namespace engine
