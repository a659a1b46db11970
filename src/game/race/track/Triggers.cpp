#include "game/race/track/Triggers.h"
#include "core/Timers.h"
#include "engine/animation/Timeline.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "game/race/cinematics/RaceCinematics.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, KovraEngine::RaceCinematics;

REGISTER(TriggerRelay);
REGISTER(TriggerAheadOfPlayer);
REGISTER(NodeTriggerer);
REGISTER(DistanceTriggerer);
REGISTER(LevelTimeTriggerer);
REGISTER(TriggerOnClick);
REGISTER(TriggerDelay);
REGISTER(TriggerRepeater);
REGISTER(TriggerTimeline);

// Iterates by index, since triggering may add further entries.
static void TriggerAll(const std::vector<Ref<Triggerable>>& list) {
  for (size_t i = 0; i < list.size(); ++i)
    if (const Ref<Triggerable> triggerable = list[i]) triggerable->Trigger();
}
static void ResetAll(const std::vector<Ref<Triggerable>>& list) {
  for (size_t i = 0; i < list.size(); ++i)
    if (const Ref<Triggerable> triggerable = list[i]) triggerable->Reset();
}
static float DeltaTime(bool unscaled) { return unscaled ? engine::Clock::realDelta : Timers::GameDT(); }

void Triggerable::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_TriggerOnEnable);
  CALL(Trigger);
  CALL(Reset);
}
void Triggerer::Declare(engine::Declaration& d) {
  Triggerable::Declare(d);
  FIELD(m_Triggerables);
}
void Triggerer::TriggerTriggerables() { TriggerAll(m_Triggerables); }
void Triggerer::ResetTriggerables() { ResetAll(m_Triggerables); }

void TriggerAheadOfPlayer::Declare(engine::Declaration& d) {
  Triggerer::Declare(d);
  FIELD(m_LeadDistance);
}
void TriggerAheadOfPlayer::Trigger() {
  // The road ahead lies in the direction of z, since all tracks are built along this axis.
  if (const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar())
    object->Transform()->SetPosition(engine::PositionOf(*player) + engine::Vector3Forward * m_LeadDistance);
  TriggerTriggerables();
}

// ---- triggered by events, times and clicks

void NodeTriggerer::Declare(engine::Declaration& d) {
  Triggerer::Declare(d);
  FIELD(m_NodeId);
}

void DistanceTriggerer::Declare(engine::Declaration& d) {
  Triggerer::Declare(d);
  FIELD(m_Distance);
}
void DistanceTriggerer::Reset() {
  mTriggered = false;
  ResetTriggerables();
}
void DistanceTriggerer::EachFrame() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (mTriggered || !race || race->EngineState() != ENGINESTATE::running || !GameEngine::PlayerCar()) return;
  const float distance = m_Distance < 0 ? race->Level()->EndNodeDistanceValue() + m_Distance : m_Distance;
  if (GameEngine::PlayerCar()->TrackProgress() < distance) return;
  mTriggered = true;
  TriggerTriggerables();
}

void LevelTimeTriggerer::Declare(engine::Declaration& d) {
  Triggerer::Declare(d);
  FIELD(signal);
  FIELD(disableEventNodes);
}
void LevelTimeTriggerer::AtEnable() {
  if (signal.Enabled()) {
    for (const Ref<GenericEventNode>& node : disableEventNodes)
      if (node) node->Disable();
    signal.AddListener(engine::To<&LevelTimeTriggerer::OnTimeEvent>(this));
  }
  Triggerer::AtEnable();
}
void LevelTimeTriggerer::AtDisable() { signal.RemoveListener(engine::To<&LevelTimeTriggerer::OnTimeEvent>(this)); }

void TriggerOnClick::Declare(engine::Declaration& d) {
  Triggerer::Declare(d);
  FIELD(m_ResetBeforeTrigger);
  FIELD(m_MouseButtonIndex);
  FIELD(m_TouchIndex);
}
void TriggerOnClick::Trigger() {
  if (m_ResetBeforeTrigger) Reset();
  TriggerTriggerables();
}
void TriggerOnClick::EachFrame() {
  if (IsClicked()) Trigger();
}

bool TriggerOnClick::IsClicked() const {
  const std::vector<engine::Touch>& touches = engine::Input::Touches();
  const auto hasBegun = [](const engine::Touch& touch) { return touch.phase == engine::TouchPhase::Began; };
  if (!touches.empty())
    return m_TouchIndex < 0 ? std::ranges::any_of(touches, hasBegun)
                            : size_t(m_TouchIndex) < touches.size() && hasBegun(touches[size_t(m_TouchIndex)]);
  if (m_MouseButtonIndex >= 0) return engine::Input::IsMousePressed(m_MouseButtonIndex);
  for (int button = 0; button <= 5; ++button)
    if (engine::Input::IsMousePressed(button)) return true;
  return false;
}

// ---- delay and repetition

void TriggerDelay::Declare(engine::Declaration& d) {
  Triggerer::Declare(d);
  FIELD(m_UseUnscaledTime);
  FIELD(m_Delay);
}
void TriggerDelay::Trigger() {
  if (m_Delay <= 0) return TriggerTriggerables();
  mTriggered = true;
  mDelayTimer = m_Delay;
}
void TriggerDelay::Reset() {
  mTriggered = false;
  ResetTriggerables();
}
void TriggerDelay::EachFrame() {
  if (!mTriggered) return;
  mDelayTimer -= DeltaTime(m_UseUnscaledTime);
  if (mDelayTimer > 0) return;
  mTriggered = false;
  TriggerTriggerables();
}

void TriggerRepeater::Declare(engine::Declaration& d) {
  Triggerer::Declare(d);
  FIELD(m_UseUnscaledTime);
  FIELD(m_Count);
  FIELD(m_Interval);
}
void TriggerRepeater::Fire() {
  mIntervalTimer = m_Interval;
  --mRepeatsRemaining;
  TriggerTriggerables();
}
void TriggerRepeater::Trigger() {
  if (m_Count < 1) return;
  mRepeatsRemaining = m_Count;
  Fire();
}
void TriggerRepeater::Reset() {
  mRepeatsRemaining = 0;
  ResetTriggerables();
}
void TriggerRepeater::EachFrame() {
  if (mRepeatsRemaining <= 0) return;
  mIntervalTimer -= DeltaTime(m_UseUnscaledTime);
  if (mIntervalTimer <= 0) Fire();
}

// ---- timeline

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
  if (Ref<RaceCinematics> raceCinematics = RaceCinematics::InstanceOrDefault())
    raceCinematics->CinematicStarted.Add<&TriggerTimeline::OnRaceEnd>(this);
}
void TriggerTimeline::AtDestruction() {
  if (Ref<RaceCinematics> raceCinematics = RaceCinematics::InstanceOrDefault())
    raceCinematics->CinematicStarted.Remove<&TriggerTimeline::OnRaceEnd>(this);
}
void TriggerTimeline::AtFirstFrame() {
  if (startDisabled && !isTriggered) object->SetActive(false);
}

void TriggerTimeline::Trigger() {
  isTriggered = true;
  isInterrupted = isComplete = false;
  object->SetActive(true);
  if (director) director->Play();
}
void TriggerTimeline::Reset() {
  isTriggered = false;
  Interrupt();
  for (CuePointTrigger& cue : cuePointTriggers) cue.DidTrigger = false;
  ResetAll(triggerOnComplete);
}
void TriggerTimeline::EachFrame() {
  if (isTriggered && director && director->IsPlaying()) OnTimeReached(director->Time());
}

// The end counts only once, even if the timeline stays there.
void TriggerTimeline::OnTimeReached(float time) {
  for (CuePointTrigger& cue : cuePointTriggers) {
    if (cue.DidTrigger || time < cue.Time) continue;
    cue.DidTrigger = true;
    TriggerAll(cue.Triggerables);
  }
  if (isComplete || time < std::nextafter(director->Duration(), 0.f)) return;
  isComplete = true;
  TriggerAll(triggerOnComplete);
}
void TriggerTimeline::OnStopped() {
  if (isTriggered && !isInterrupted) OnTimeReached(director->Duration());  // it has reached the end since the last frame
  if (disableOnStop) object->SetActive(false);
}
void TriggerTimeline::Interrupt() {
  isInterrupted = true;
  if (director) director->Stop();
}
