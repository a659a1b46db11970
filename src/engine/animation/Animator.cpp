#include "engine/animation/Animator.h"
#include <stdexcept>
#include "engine/animation/Timeline.h"
#include "engine/animation/VirtualCamera.h"
#include "engine/core/Assets.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"
#include "engine/core/Text.h"
#include "engine/core/Value.h"

namespace engine {

REGISTER(Animator);

// Advances everything that is animated in each frame, in a fixed order.
static void AdvanceAnimations() {
  for (Animator* a : std::vector(LiveInstances<Animator>()))  // a copy, since events may create or destroy animators
    if (!a->IsDestroyed() && a->IsEnabled()) {
      try {
        a->Update(a->IsUnscaled() ? Clock::realDelta : Clock::delta);
      } catch (...) {
        ReportException(a);
      }
    }
  AdvanceTimelines();
  UpdateVirtualCameras();
}
static const AtStartup registerAnimation([] { stages[int(Stage::Animation)] = &AdvanceAnimations; });

// ---- controllers

static std::map<std::string, AnimatorController>& Controllers() {
  static auto& controllers = *new std::map<std::string, AnimatorController>;  // never destroyed: animators may outlive it at exit
  return controllers;
}

static void ReadTracks(AnimationClip& clip, const Value& tracks) {
  for (auto& [path, properties] : tracks.AsMap())
    for (auto& [property, curve] : properties.AsMap()) {
      clip.tracks.push_back({path == "." ? "" : path, property, ReadCurve(curve)});
      clip.length = std::max(clip.length, clip.tracks.back().curve.End());
    }
}

static void ReadEvents(AnimationClip& clip, const Value& events) {
  for (auto& [timeText, calls] : events.AsMap()) {
    float time = 0;
    if (!ReadNumber(timeText, time)) throw std::invalid_argument("the time of an event is no number: " + timeText);
    if (calls.IsText()) clip.events.push_back({time, calls.AsText()});
    else
      for (const Value& call : calls.AsList()) clip.events.push_back({time, call.AsText()});
    clip.length = std::max(clip.length, time);
  }
  std::ranges::stable_sort(clip.events, {}, &AnimationClip::Event::time);
}

static AnimatorController::Transition ReadTransition(const Value& description) {
  std::string parameter = description["when"].AsText();
  if (parameter.empty()) throw std::invalid_argument("a transition to " + description["to"].AsText() + " has no condition");

  // The condition "open" is met if the parameter is 1, "!open" if it is 0, and "step=2" if it is 2.
  int value = 1;
  if (parameter.starts_with('!')) {
    parameter.erase(0, 1);
    value = 0;
  } else if (const size_t equals = parameter.find('='); equals != parameter.npos) {
    if (!ReadNumber(std::string_view(parameter).substr(equals + 1), value))
      throw std::invalid_argument("the value of a condition is no number: " + parameter);
    parameter.erase(equals);
  }

  return {
      .from = description["from"].AsText(),
      .to = description["to"].AsText(),
      .parameter = parameter,
      .fade = description["fade"].AsFloat(),
      .value = value,
  };
}

// Throws if a transition or a state leads to a state that doesn't exist.
static void CheckStateNames(const AnimatorController& controller) {
  const auto check = [&](const std::string& state) {
    if (!state.empty() && !controller.states.contains(state))
      throw std::invalid_argument("the animator " + controller.name + " has no state \"" + state + "\"");
  };
  for (auto& [name, state] : controller.states) check(state.next);
  for (auto& transition : controller.transitions) {
    check(transition.from);
    check(transition.to);
  }
}

AnimatorController AnimatorController::Read(std::string name, const Value& description) {
  AnimatorController result;
  result.name = name;
  const Value& states = description["states"];
  if (!states.IsMap() || !states.Count()) throw std::invalid_argument("the animator " + name + " has no states");
  for (auto& [stateName, stateDescription] : states.AsMap()) {
    State& state = result.states[stateName];
    state.clip.name = name + "/" + stateName;
    state.clip.loops = stateDescription["loops"].AsBool();
    state.tag = stateDescription["tag"].AsText();
    state.next = stateDescription["next"].AsText();
    state.speed = stateDescription.Has("speed") ? stateDescription["speed"].AsFloat() : 1;
    ReadTracks(state.clip, stateDescription["tracks"]);
    ReadEvents(state.clip, stateDescription["events"]);
    if (stateDescription.Has("length")) state.clip.length = stateDescription["length"].AsFloat();
  }
  for (const Value& transition : description["transitions"].AsList()) result.transitions.push_back(ReadTransition(transition));
  CheckStateNames(result);
  return result;
}

void AnimatorController::Add(std::string name, const Value& description) { Controllers()[name] = Read(name, description); }

const AnimatorController* AnimatorController::Find(const std::string& name) {
  auto found = Controllers().find(name);
  if (found != Controllers().end()) return &found->second;
  const std::string file = "animators/" + name + ".json";
  if (AssetPath(file).empty()) {
    LogWarning("unknown animator \"" + name + "\"");
    return nullptr;
  }
  try {
    Add(name, ReadJson(ReadAsset(file)));
  } catch (const std::exception& e) {
    LogError(file + ": " + e.what());
    return nullptr;
  }
  return &Controllers()[name];
}

// ---- animators

// A clip without a length can't be repeated.
static bool IsRepeated(const AnimationClip& clip) { return clip.loops && clip.length > 0; }

void Animator::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(controller);
  FIELD(speed);
  FIELD(unscaled);
  FIELD(keepState);
}

void Animator::SetController(const std::string& name) {
  controller = name;
  definition = name.empty() ? nullptr : AnimatorController::Find(name);
  Rebind();
}
void Animator::AtCreation() {
  if (!definition) SetController(controller);
}
// Starts again in the first state if the object was inactive, unless keepState is set. AtDisable has cleared `current` then.
void Animator::AtEnable() {
  LiveInstances<Animator>().push_back(this);
  if (!keepState && definition && current.empty()) Rebind();
}
void Animator::AtDisable() {
  std::erase(LiveInstances<Animator>(), this);
  if (!keepState && !object->IsActive()) current.clear();
}

void Animator::Rebind() {
  parameters.clear();
  pose.ApplyRestPose();
  pose = ClipPose();
  current.clear();
  if (definition && !definition->states.empty()) Enter(definition->states.begin()->first);
}

const AnimatorController::State* Animator::Current() const {
  if (!definition) return nullptr;
  auto state = definition->states.find(current);
  return state == definition->states.end() ? nullptr : &state->second;
}
bool Animator::HasState(const std::string& state) const {
  const AnimatorController* c = definition;
  if (!c && !controller.empty()) c = AnimatorController::Find(controller);
  return c && c->states.contains(state);
}
int Animator::GetInteger(const std::string& name) const {
  auto p = parameters.find(name);
  return p == parameters.end() ? 0 : p->second.value;
}
bool Animator::HasTag(const std::string& tag) const { return Current() && Current()->tag == tag; }
float Animator::Length() const { return Current() ? Current()->clip.length : 0; }
float Animator::NormalizedTime() const {
  if (Length() > 0) return time / Length();
  return Current() ? 1 : 0;
}

void Animator::Enter(const std::string& state, float fade, float normalizedTime) {
  const bool wasNeverActive = !definition;  // AtCreation, which loads the controller, hasn't run yet
  if (wasNeverActive) definition = AnimatorController::Find(controller);
  // The new clip takes the current pose as its rest pose, which must not include the movement of the previous clip.
  pose.ApplyRestPose();
  const std::string previousState = std::exchange(current, state);
  time = normalizedTime * Length();
  isFirstUpdate = true;
  ++enteredStates;
  fadeDuration = fade;
  fadeElapsed = 0;
  pose = ClipPose(Current()->clip, *object);
  if (!previousState.empty()) StateChanged(previousState, StateChange::Left);
  StateChanged(state, StateChange::Entered);
}

void Animator::Play(const std::string& state, float normalizedTime) {
  if (!HasState(state)) return LogWarning("the animator has no state \"" + state + "\"", this);
  Enter(state, /*fade=*/0, normalizedTime);
}
void Animator::CrossFade(const std::string& state, float duration, float normalizedTime) {
  if (HasState(state)) Enter(state, duration, normalizedTime);
}

bool Animator::FollowTransition() {
  for (auto& t : definition->transitions) {
    const bool startsHere = t.from.empty() ? t.to != current : t.from == current;
    if (!startsHere || GetInteger(t.parameter) != t.value) continue;
    if (auto p = parameters.find(t.parameter); p != parameters.end() && p->second.isTrigger) parameters.erase(p);
    Enter(t.to, t.fade);
    return true;
  }
  return false;
}

void Animator::ApplyPose(float clipTime) {
  const float fadeWeight = fadeDuration > 0 ? Clamp01(fadeElapsed / fadeDuration) : 1;
  pose.Apply(clipTime, weight * fadeWeight);
}

bool Animator::CallEventsBetween(const AnimationClip& clip, float from, float to) {
  const int enteredBefore = enteredStates;
  const auto isInterrupted = [&] { return IsDestroyed() || enteredStates != enteredBefore; };
  bool includesStart = std::exchange(isFirstUpdate, false);
  if (!IsRepeated(clip)) {
    CallEvents(clip, *object, {.from = from, .to = to, .includesStart = includesStart});
    return !isInterrupted();
  }

  // Beyond the clip's end, the frame also covers the beginning of the next loop.
  for (float loopStart = 0; loopStart <= to; loopStart += clip.length) {
    const float loopTo = std::min(to - loopStart, clip.length);
    CallEvents(clip, *object, {.from = std::max(from - loopStart, 0.f), .to = loopTo, .includesStart = includesStart});
    if (isInterrupted()) return false;
    includesStart = true;
  }
  return true;
}

// Follows the transitions, advances the time, applies the pose and calls the events. At the end of the clip, the next state begins.
void Animator::Update(float delta) {
  if (!Current()) return;
  constexpr int maxTransitions = 8;  // limit, in case transitions lead in a circle
  for (int i = 0; i < maxTransitions && FollowTransition(); ++i) {}

  const AnimatorController::State* state = Current();
  const AnimationClip& clip = state->clip;
  const bool loops = IsRepeated(clip);
  const float from = loops ? std::fmod(time, clip.length) : time;
  const float to = from + delta * speed * state->speed;
  time += to - from;
  // After many loops, reduces the time by a whole number of loops, since a large float would lose precision.
  constexpr float maxLoops = 2000;
  if (loops && time >= maxLoops * clip.length) time -= maxLoops / 2 * clip.length;

  ApplyPose(loops ? std::fmod(to, clip.length) : std::min(to, clip.length));
  fadeElapsed += delta;
  if (delta <= 0) return;  // Update(0) only applies the pose, without events

  if (!CallEventsBetween(clip, from, to)) return;
  const bool isOver = !clip.loops && to >= clip.length;
  if (!isOver || state->next.empty()) return;
  Enter(state->next);
  pose.Apply(0, weight);  // otherwise this frame would show the rest pose
}

}  // namespace engine
