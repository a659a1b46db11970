#include "engine/animation/Timeline.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Register.h"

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
  const std::vector directors = LiveInstances<TimelineDirector>();  // a copy, since clips may create or destroy directors
  for (TimelineDirector* director : directors)
    if (!director->IsDestroyed()) director->Advance();
}

// Copies `bindings` and `references`: FIELD finds this overload. Objects that were copied together with the director are replaced
// by their copies.
static void CopyField(
    std::map<std::string, Ref<Object>>& to, std::map<std::string, Ref<Object>>& from, const CopyContext& context) {
  to.clear();
  for (auto& [name, object] : from) CopyField(to[name], object, context);
}

void TimelineDirector::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(timeline);
  FIELD(bindings);
  FIELD(references);
  FIELD(initialTime);
  FIELD(speed);
  FIELD(wrap);
  FIELD(mode);
  FIELD(playOnEnable);
}

void TimelineDirector::AtEnable() {
  LiveInstances<TimelineDirector>().push_back(this);
  if (playOnEnable) Play();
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
  if (IsRunning()) return;
  state = State::Paused;
  hasJustBegun = true;
  if (!timeline) return;
  for (auto& track : timeline->tracks) track->AtBegin(*this, Binding(*track));
}

void TimelineDirector::Play() {
  if (IsPlaying()) return;
  if (!IsRunning()) time = initialTime;
  Begin();
  state = State::Playing;
  played();
}

void TimelineDirector::Pause() {
  if (!IsPlaying()) return;
  state = State::Paused;
  isInterrupted = true;
  StopClips(/*delta=*/0);
  paused();
}

void TimelineDirector::Stop() {
  if (!IsRunning()) return;
  state = State::Stopped;
  isInterrupted = true;
  StopClips(/*delta=*/0);
  const auto current = timeline;  // a copy, since a listener may set another timeline
  if (current)
    for (auto& track : current->tracks) track->AtEnd(*this, Binding(*track));
  time = initialTime;
  stopped();
}

// Calls a function of a clip or track. If it throws, logs the exception, and the timeline continues.
template <class F> static void CallSafely(TimelineDirector* director, F function) {
  try {
    function();
  } catch (...) {
    ReportException(director);
  }
}

TimelineMoment TimelineDirector::MomentOf(const TimelineTrack& track, const TimelineClip& clip, float delta) {
  return {
      .director = *this,
      .binding = Binding(track),
      .time = time - clip.start,
      .duration = clip.duration,
      .weight = clip.WeightAt(time),
      .delta = delta,
  };
}

void TimelineDirector::StopClips(float delta) {
  for (auto& [track, clip] : std::exchange(startedClips, {})) {
    const TimelineMoment moment = MomentOf(*track, *clip, delta);
    CallSafely(this, [&] { clip->behaviour->AtClipStop(moment); });
  }
}

void TimelineDirector::Advance() {
  if (!IsPlaying() || mode == UpdateMode::Manual) return;
  Step((mode == UpdateMode::UnscaledTime ? Clock::realDelta : Clock::delta) * speed);
}

void TimelineDirector::Step(float delta) {
  Begin();
  isInterrupted = false;
  TimeStep step{.start = time, .delta = delta, .includesStart = std::exchange(hasJustBegun, false)};
  time += delta;

  const float duration = Duration();
  if (time >= duration && wrap == Wrap::Loop && duration > 0) {
    FinishLoop(step, duration);
    if (isInterrupted) return;
    step.start = 0;
    step.includesStart = true;
  }

  const bool isAtEnd = time >= duration;
  // With Wrap::Hold, the timeline stays just before its end, so that its last clips remain active until Stop is called.
  if (isAtEnd) time = wrap == Wrap::Hold ? std::nextafter(duration, 0.f) : duration;
  ApplyTracks(step);
  if (isAtEnd && wrap != Wrap::Hold && !isInterrupted) Stop();
}

// Plays the rest of a loop whose end the step has crossed, then sets the time to that in the next loop.
void TimelineDirector::FinishLoop(const TimeStep& step, float duration) {
  const float timeInNextLoop = std::fmod(time, duration);
  time = duration;
  if (step.start < duration)
    ApplyTracks({.start = step.start, .delta = duration - step.start, .includesStart = step.includesStart});
  if (isInterrupted) return;
  StopClips(step.delta);
  if (isInterrupted) return;
  time = timeInNextLoop;
}

void TimelineDirector::Evaluate() {
  Begin();
  isInterrupted = false;
  ApplyTracks({.start = time, .delta = 0});
}

void TimelineDirector::ApplyTracks(const TimeStep& step) {
  const auto current = timeline;  // a copy, since a clip may set another timeline
  if (!current) return;
  for (auto& track : current->tracks) {
    ApplyTrack(*track, step);
    if (isInterrupted) return;
  }
}

void TimelineDirector::ApplyTrack(TimelineTrack& track, const TimeStep& step) {
  const Ref<Object> binding = Binding(track);
  std::vector<TimelineTrack::RunningClip> runningClips;
  for (const TimelineClip& clip : track.clips) {
    if (clip.Contains(time)) runningClips.push_back({.clip = &clip, .time = time - clip.start, .weight = clip.WeightAt(time)});
    CallSafely(this, [&] { ApplyClip(track, clip, step); });
    if (isInterrupted) return;
  }
  CallSafely(this, [&] { track.EachFrame(*this, binding, runningClips); });
}

// Starts, continues or stops a clip, depending on the current time.
void TimelineDirector::ApplyClip(const TimelineTrack& track, const TimelineClip& clip, const TimeStep& step) {
  if (!clip.behaviour) return;  // clips without a behaviour are evaluated by their track
  const TimelineMoment moment = MomentOf(track, clip, step.delta);
  const StartedClip entry{.track = &track, .clip = &clip};
  const bool wasStarted = std::ranges::find(startedClips, entry) != startedClips.end();

  if (clip.Contains(time)) {
    if (!wasStarted) {
      startedClips.push_back(entry);
      clip.behaviour->AtClipStart(moment);
      if (isInterrupted) return;
    }
    clip.behaviour->EachFrame(moment);
  } else if (wasStarted) {
    std::erase(startedClips, entry);
    clip.behaviour->AtClipStop(moment);
  } else if (IsWithinStep(clip, step)) {
    clip.behaviour->AtClipStart(moment);
    if (!isInterrupted) clip.behaviour->AtClipStop(moment);
  }
}

// Returns true if the step has passed the whole clip, which then starts and stops in the same frame.
bool TimelineDirector::IsWithinStep(const TimelineClip& clip, const TimeStep& step) const {
  if (step.delta <= 0 || clip.End() > time) return false;
  return clip.start > step.start || (step.includesStart && clip.start == step.start);
}

SceneObject* BoundObject(Ref<Object> binding) {
  if (auto* object = dynamic_cast<SceneObject*>(binding.Get())) return object;
  auto* component = dynamic_cast<Component*>(binding.Get());
  return component ? component->object : nullptr;
}

}  // namespace engine
