/*
 * Plays a controller's states on an object: an update follows transitions, advances the time,
 * applies the pose and then calls the events that were passed. States are entered only through
 * Enter, which restores the rest pose, binds the new clip and counts the entry. From that count,
 * CallEventsBetween notices that an event has switched the state, and Update then stops working
 * with the old clip.
 */
#include "engine/animation/Animator.h"
#include "engine/core/Declaration.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"

namespace engine {

REGISTER(Animator);

void Animator::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(controller);
  FIELD(speed);
  FIELD(unscaled);
  FIELD(keepState);
}

void Animator::SetController(const std::string& name) {
  controller = name;
  // An empty name leaves no definition, and Rebind then only clears the old state and pose.
  definition = name.empty() ? nullptr : AnimatorController::Find(name);
  Rebind();
}

void Animator::AtCreation() {
  // If a definition was already found, a state may be playing, which SetController would reset.
  if (!definition) SetController(controller);
}

void Animator::AtEnable() {
  LiveInstances<Animator>().push_back(this);
  const bool wasInactive = stateName.empty();  // AtDisable clears the state of inactive objects
  if (wasInactive && definition && !keepState) Rebind();
}

void Animator::AtDisable() {
  std::erase(LiveInstances<Animator>(), this);
  // Disabling just the component keeps the state; it is dropped only if the object is inactive
  // too.
  if (!keepState && !object->IsActive()) stateName.clear();
}

void Animator::Rebind() {
  parameters.clear();
  // Has to come before the pose is replaced, since the old pose is what can undo the old clip's
  // movement.
  pose.ApplyRestPose();
  pose = ClipPose();
  // With an empty name, Enter reports no state as left.
  stateName.clear();
  if (definition && !definition->states.empty()) Enter(definition->states.begin()->first);
}

// ---- states

const AnimatorController::State* Animator::FindState() const {
  if (!definition) return nullptr;
  const auto state = definition->states.find(stateName);
  return state == definition->states.end() ? nullptr : &state->second;
}

bool Animator::HasState(const std::string& state) const {
  const AnimatorController* known = definition;
  if (!known && !controller.empty()) known = AnimatorController::Find(controller);
  return known && known->states.contains(state);
}

bool Animator::HasTag(const std::string& tag) const { return FindState() && FindState()->tag == tag; }

float Animator::Length() const { return FindState() ? FindState()->clip.length : 0; }

float Animator::NormalizedTime() const {
  // After 3 s in a state of 2 s this gives 1.5. A state without a length counts as finished at
  // once.
  if (Length() > 0) return time / Length();
  return FindState() ? 1 : 0;
}

void Animator::Play(const std::string& state, float normalizedTime) {
  if (!HasState(state)) return LogWarning("the animator has no state \"" + state + "\"", this);
  Enter(state, /*fade=*/0, normalizedTime);
}

void Animator::BlendInto(const std::string& state, float duration, float normalizedTime) {
  if (HasState(state)) Enter(state, duration, normalizedTime);
}

void Animator::Enter(std::string state, float fade, float normalizedTime) {
  if (!definition) definition = AnimatorController::Find(controller);  // Enter was called before AtCreation
  // The new clip takes the current pose as its rest pose, which must not include the movement of the previous clip.
  pose.ApplyRestPose();
  // FindState and Length read stateName, so it must change before the pose and time are set.
  const std::string previousState = std::exchange(stateName, state);
  pose = ClipPose(FindState()->clip, *object);
  time = normalizedTime * Length();
  fadeDuration = fade;
  fadeElapsed = 0;
  isFirstUpdate = true;
  ++entryCount;
  // Listeners are told last, once the clip, time and fade of the new state are set.
  if (!previousState.empty()) StateChanged(previousState, StateChange::Left);
  StateChanged(state, StateChange::Entered);
}

// ---- transitions

int Animator::GetInteger(const std::string& name) const {
  const auto parameter = parameters.find(name);
  // A parameter that was never set counts as 0, so the condition "!open" holds until open is set.
  return parameter == parameters.end() ? 0 : parameter->second.value;
}

const AnimatorController::Transition* Animator::FindTransition() const {
  for (const AnimatorController::Transition& transition : definition->transitions) {
    // Without a from, the target itself is excluded; otherwise a bool that stays true would enter
    // it again and again.
    const bool startsHere = transition.from.empty() ? transition.to != stateName : transition.from == stateName;
    if (startsHere && GetInteger(transition.parameter) == transition.value) return &transition;
  }
  return nullptr;
}

void Animator::FollowTransitions() {
  constexpr int maxTransitions = 8;  // limit, in case transitions lead in a circle
  for (int i = 0; i < maxTransitions; ++i) {
    const AnimatorController::Transition* transition = FindTransition();
    if (!transition) return;
    const auto parameter = parameters.find(transition->parameter);
    // The trigger must be gone before the next pass of the loop, which could otherwise follow it a
    // second time.
    if (parameter != parameters.end() && parameter->second.isTrigger) parameters.erase(parameter);
    Enter(transition->to, transition->fade);
  }
}

// ---- time

// A clip without a length can't be repeated.
static bool IsRepeated(const AnimationClip& clip) { return clip.loops && clip.length > 0; }

void Animator::Update(float delta) {
  if (!FindState()) return;
  FollowTransitions();

  const AnimatorController::State* state = FindState();
  const AnimationClip& clip = state->clip;
  const bool isRepeated = IsRepeated(clip);
  // Wraps into the current loop, while time itself goes on counting loops for NormalizedTime. In a
  // clip of 2 s, a time of 5 s gives 1 s.
  const float from = isRepeated ? std::fmod(time, clip.length) : time;
  const float to = from + delta * speed * state->speed;
  time += to - from;
  // After many loops, reduces the time by a whole number of loops, since a large float would lose precision.
  constexpr float maxLoops = 2000;
  if (isRepeated && time >= maxLoops * clip.length) time -= maxLoops / 2 * clip.length;

  ApplyPose(isRepeated ? std::fmod(to, clip.length) : std::min(to, clip.length));
  // Grows only after the pose is applied, so the first update of a blend still shows the rest
  // pose.
  fadeElapsed += delta;
  if (delta <= 0) return;  // Update(0) only applies the pose, without events

  // After false, the animator may be destroyed or in another state, so nothing more is done with
  // it here.
  if (!CallEventsBetween(clip, from, to)) return;
  const bool isOver = !clip.loops && to >= clip.length;
  if (!isOver || state->next.empty()) return;
  Enter(state->next);
  pose.Apply(0, weight);  // otherwise this frame would show the rest pose
}

void Animator::ApplyPose(float clipTime) {
  // With a fade of 0.1 s, the clip has half its weight after 0.05 s.
  const float fadeWeight = fadeDuration > 0 ? Clamp01(fadeElapsed / fadeDuration) : 1;
  pose.Apply(clipTime, weight * fadeWeight);
}

bool Animator::CallEventsBetween(const AnimationClip& clip, float from, float to) {
  // An event may enter the same state again, which the count shows but the state's name wouldn't.
  const int enteredBefore = entryCount;
  const auto isInterrupted = [&] { return IsDestroyed() || entryCount != enteredBefore; };
  // Update(0) returns before this call, so the flag survives it and events at the start are still
  // called later.
  bool includesStart = std::exchange(isFirstUpdate, false);
  if (!IsRepeated(clip)) {
    CallEvents(clip, *object, {.from = from, .to = to, .includesStart = includesStart});
    return !isInterrupted();
  }

  // Beyond the clip's end, the frame also covers the beginning of the next loop.
  for (float loopStart = 0; loopStart <= to; loopStart += clip.length) {
    // For a clip of 1 s and a frame from 0.8 to 2.3, the passes cover 0.8 to 1, 0 to 1 and 0 to
    // 0.3.
    const float loopTo = std::min(to - loopStart, clip.length);
    CallEvents(clip, *object, {.from = std::max(from - loopStart, 0.f), .to = loopTo, .includesStart = includesStart});
    if (isInterrupted()) return false;
    includesStart = true;
  }
  return true;
}

}  // namespace engine
