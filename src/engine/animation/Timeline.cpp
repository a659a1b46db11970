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
  for (TimelineDirector* d : std::vector(LiveInstances<TimelineDirector>()))  // a copy, since clips may create or destroy directors
    if (!d->IsDestroyed()) d->Advance();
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

void TimelineDirector::StopClips(float delta) {
  for (auto& [track, clip] : std::exchange(startedClips, {})) {
    if (!clip->behaviour) continue;
    try {
      clip->behaviour->AtClipStop({
          .director = *this,
          .binding = Binding(*track),
          .time = time - clip->start,
          .duration = clip->duration,
          .weight = 0,
          .delta = delta,
      });
    } catch (...) {
      ReportException(this);
    }
  }
}

void TimelineDirector::Advance() {
  if (!IsPlaying() || mode == UpdateMode::Manual) return;
  Step((mode == UpdateMode::UnscaledTime ? Clock::realDelta : Clock::delta) * speed);
}

void TimelineDirector::Step(float delta) {
  Begin();
  isInterrupted = false;
  stepStart = time;
  includesStart = std::exchange(hasJustBegun, false);
  time += delta;
  const float duration = Duration();
  if (time >= duration && wrap == Wrap::Loop && duration > 0) {
    FinishLoop(duration, delta);
    if (isInterrupted) return;
  }
  const bool isAtEnd = time >= duration;
  // With Wrap::Hold, the timeline stays just before its end, so that its last clips remain active until Stop is called.
  if (isAtEnd) time = wrap == Wrap::Hold ? std::nextafter(duration, 0.f) : duration;
  ApplyTracks(delta);
  if (isAtEnd && wrap != Wrap::Hold && !isInterrupted) Stop();
}

// If a step crosses the end of a loop, plays the rest of that loop. Step then plays the beginning of the next loop.
void TimelineDirector::FinishLoop(float duration, float delta) {
  const float timeInNextLoop = std::fmod(time, duration);
  time = duration;
  if (stepStart < duration) ApplyTracks(duration - stepStart);  // also runs clips that are so short that they would be skipped
  if (isInterrupted) return;
  StopClips(delta);
  if (isInterrupted) return;
  stepStart = 0;
  includesStart = true;
  time = timeInNextLoop;
}

void TimelineDirector::Evaluate() {
  Begin();
  isInterrupted = false;
  ApplyTracks(/*delta=*/0);
}

void TimelineDirector::ApplyTracks(float delta) {
  const auto current = timeline;  // a copy, since a clip may set another timeline
  if (!current) return;
  for (auto& track : current->tracks) {
    const Ref<Object> binding = Binding(*track);
    std::vector<TimelineTrack::RunningClip> inputs;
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
      if (isInterrupted) return;
      if (isInside) inputs.push_back({.clip = &clip, .time = moment.time, .weight = moment.weight});
    }
    try {
      track->EachFrame(*this, binding, inputs);
    } catch (...) {
      ReportException(this);
    }
    if (isInterrupted) return;
  }
}

// True if the whole clip lies within the current step.
bool TimelineDirector::IsWithinStep(const TimelineClip& clip, float delta) const {
  if (delta <= 0) return false;  // the timeline only shows its picture at this time
  if (clip.End() > time) return false;
  return clip.start > stepStart || (includesStart && clip.start == stepStart);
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
  if (isInterrupted) return;
  if (isInside) clip.behaviour->EachFrame(moment);
  if (ends) clip.behaviour->AtClipStop(moment);
}

SceneObject* BoundObject(Ref<Object> binding) {
  if (auto* object = dynamic_cast<SceneObject*>(binding.Get())) return object;
  auto* component = dynamic_cast<Component*>(binding.Get());
  return component ? component->object : nullptr;
}

}  // namespace engine
