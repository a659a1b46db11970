#include "game/race/track/TriggerTimeline.h"
#include "engine/animation/Timeline.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/cinematics/RaceCinematics.h"

using engine::Ref, KovraEngine::RaceCinematics;

REGISTER(TriggerTimeline);

void TriggerTimeline::CuePointTrigger::Declare(engine::Declaration& d) {
  FIELD(Time);
  FIELD(Triggerables);
}

void TriggerTimeline::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  FIELD(startDisabled);
  FIELD(disableOnStop);
  FIELD(disableOnRaceEnd);
  FIELD(triggerOnComplete);
  FIELD(cuePointTriggers);
}

void TriggerTimeline::AtCreation() {
  director = object->Get<engine::TimelineDirector>();
  if (director) {
    director->SetPlayOnEnable(false);
    director->stopped.Add<&TriggerTimeline::OnStopped>(this);
  }
  // The only such cinematic is the cutscene after the race.
  if (Ref<RaceCinematics> raceCinematics = RaceCinematics::InstanceOrDefault())
    raceCinematics->CinematicStarted.Add<&TriggerTimeline::OnRaceEnd>(this);
}

void TriggerTimeline::AtFirstFrame() {
  if (startDisabled && state == State::Waiting) object->SetActive(false);
}

void TriggerTimeline::Trigger() {
  state = State::Playing;
  object->SetActive(true);
  if (director) director->Play();
}

void TriggerTimeline::Reset() {
  state = State::Waiting;
  if (director) director->Stop();
  for (CuePointTrigger& cue : cuePointTriggers) cue.DidTrigger = false;
  ResetAll(triggerOnComplete);
}

void TriggerTimeline::EachFrame() {
  if (state != State::Waiting && director && director->IsPlaying()) OnTimeReached(director->Time());
}

// Triggers everything that is due at this time. The end of the timeline counts only once, even if the timeline is held at its last
// frame.
void TriggerTimeline::OnTimeReached(float time) {
  for (CuePointTrigger& cue : cuePointTriggers) {
    if (cue.DidTrigger || time < cue.Time) continue;
    cue.DidTrigger = true;
    TriggerAll(cue.Triggerables);
  }
  const bool isAtEnd = time >= std::nextafter(director->Duration(), 0.f);  // rounding may stop the timeline just before its end
  if (state == State::Complete || !isAtEnd) return;
  state = State::Complete;
  TriggerAll(triggerOnComplete);
}

void TriggerTimeline::OnStopped() {
  const bool wasStoppedByCode = state == State::Waiting || state == State::Interrupted;  // stopped by Reset or Interrupt
  if (!wasStoppedByCode) OnTimeReached(director->Duration());  // the last frame may have been slightly before the end
  if (disableOnStop) object->SetActive(false);
}

void TriggerTimeline::Interrupt() {
  if (state != State::Waiting) state = State::Interrupted;
  if (director) director->Stop();
}
