/*
 * Passes trigger and reset calls on to lists of other objects, which may hold further lists, so
 * that one call can run through a tree of them. A call comes from outside, from the level's
 * timeline, or from a condition checked in EachFrame, such as covered distance or a click. The
 * delay and the repeater hold a call back and count down in EachFrame until it is due. Resetting
 * passes down the same lists and also clears a component's own pending or completed state.
 */
#include "game/race/track/Triggers.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref;

REGISTER(TriggerRelay);
REGISTER(TriggerAheadOfPlayer);
REGISTER(NodeTriggerer);
REGISTER(DistanceTriggerer);
REGISTER(LevelTimeTriggerer);
REGISTER(TriggerOnClick);
REGISTER(TriggerDelay);
REGISTER(TriggerRepeater);

// Iterates by index, since triggering may add further entries.
void TriggerAll(const std::vector<Ref<Triggerable>>& list) {
  // The size is read anew on each pass, so added entries are triggered too. Each entry is copied,
  // since a growing list may move its storage.
  for (size_t i = 0; i < list.size(); ++i)
    if (const Ref<Triggerable> triggerable = list[i]) triggerable->Trigger();
}

void ResetAll(const std::vector<Ref<Triggerable>>& list) {
  for (size_t i = 0; i < list.size(); ++i)
    if (const Ref<Triggerable> triggerable = list[i]) triggerable->Reset();
}

// Timers that wait for the same number of seconds drift apart if one uses real time and the other
// game time.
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

// With the player at z = 1200 and a lead of 300, the object moves to z = 1500 and takes over the
// player's x and y. Without a player car it stays in place, but the list is still triggered.
void TriggerAheadOfPlayer::Trigger() {
  // The road ahead lies in the direction of z, since all tracks are built along this axis.
  if (const Ref<KovraEngine::DriftCar> player = GameEngine::PlayerCar())
    object->Transform()->SetPosition(engine::PositionOf(*player) + engine::Vector3Forward * m_LeadDistance);
  TriggerTriggerables();
}

// ---- triggered by events, distances and times

void NodeTriggerer::Declare(engine::Declaration& d) {
  Triggerer::Declare(d);
  FIELD(m_NodeId);
}

void DistanceTriggerer::Declare(engine::Declaration& d) {
  Triggerer::Declare(d);
  FIELD(m_Distance);
}

// If the player is still beyond the distance, the next frame of a running race triggers the list
// again.
void DistanceTriggerer::Reset() {
  mTriggered = false;
  ResetTriggerables();
}

void DistanceTriggerer::EachFrame() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (mTriggered || !race || race->EngineState() != ENGINESTATE::running || !GameEngine::PlayerCar()) return;
  const bool isFromFinish = m_Distance < 0;
  // With the finish at 2000 m, -150 means 1850 m.
  const float distance = isFromFinish ? race->Level()->EndNodeDistanceValue() + m_Distance : m_Distance;
  if (GameEngine::PlayerCar()->TrackProgress() < distance) return;
  // Set before the list runs, so that a Reset coming from the list isn't overwritten.
  mTriggered = true;
  TriggerTriggerables();
}

void LevelTimeTriggerer::Declare(engine::Declaration& d) {
  Triggerer::Declare(d);
  FIELD(signal);
  FIELD(disableEventNodes);
}

void LevelTimeTriggerer::AtEnable() {
  // If the signal isn't in use, the event nodes stay enabled.
  if (signal.Enabled()) {
    for (const Ref<GenericEventNode>& node : disableEventNodes)
      if (node) node->Disable();
    signal.AddListener(engine::To<&LevelTimeTriggerer::OnTimeEvent>(this));
  }
  Triggerer::AtEnable();  // comes last, since it may trigger the list immediately
}

// Also runs on destruction and when AtEnable added no listener.
void LevelTimeTriggerer::AtDisable() { signal.RemoveListener(engine::To<&LevelTimeTriggerer::OnTimeEvent>(this)); }

// ---- delay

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

// Cancels a running delay, so the list isn't triggered afterwards.
void TriggerDelay::Reset() {
  mTriggered = false;
  ResetTriggerables();
}

void TriggerDelay::EachFrame() {
  if (!mTriggered) return;
  mDelayTimer -= DeltaTime(m_UseUnscaledTime);
  // A delay of .05 s at .02 s per frame ends on the third frame, with the timer at -.01.
  if (mDelayTimer > 0) return;
  mTriggered = false;
  TriggerTriggerables();
}

// ---- not used by the game yet

void TriggerOnClick::Declare(engine::Declaration& d) {
  Triggerer::Declare(d);
  FIELD(m_ResetBeforeTrigger);
  FIELD(m_MouseButtonIndex);
  FIELD(m_TouchIndex);
}

void TriggerOnClick::Trigger() {
  // Cancels what an earlier click left running in the list, such as a TriggerDelay.
  if (m_ResetBeforeTrigger) Reset();
  TriggerTriggerables();
}

void TriggerOnClick::EachFrame() {
  if (IsClicked()) Trigger();
}

bool TriggerOnClick::IsClicked() const {
  const std::vector<engine::Touch>& touches = engine::Input::Touches();
  const auto hasBegun = [](const engine::Touch& touch) { return touch.phase == engine::TouchPhase::Began; };
  // While there are touches, mouse buttons are ignored. m_TouchIndex is a position in the current
  // list of touches.
  if (!touches.empty()) {
    if (m_TouchIndex < 0) return std::ranges::any_of(touches, hasBegun);
    return size_t(m_TouchIndex) < touches.size() && hasBegun(touches[size_t(m_TouchIndex)]);
  }
  if (m_MouseButtonIndex >= 0) return engine::Input::IsMousePressed(m_MouseButtonIndex);
  constexpr int lastMouseButton = 5;
  for (int button = 0; button <= lastMouseButton; ++button)
    if (engine::Input::IsMousePressed(button)) return true;
  return false;
}

void TriggerRepeater::Declare(engine::Declaration& d) {
  Triggerer::Declare(d);
  FIELD(m_UseUnscaledTime);
  FIELD(m_Count);
  FIELD(m_Interval);
}

void TriggerRepeater::Fire() {
  // Starts from the full interval, without the overshoot: .1 s at .03 s per frame gives shots .12
  // s apart.
  mIntervalTimer = m_Interval;
  --mRepeatsRemaining;
  TriggerTriggerables();
}

void TriggerRepeater::Trigger() {
  if (m_Count < 1) return;
  // Includes the immediate shot: a count of 3 leaves two for EachFrame. Another trigger starts the
  // series over.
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
