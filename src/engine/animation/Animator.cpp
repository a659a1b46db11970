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

// Advances everything that is animated in each frame, in a fixed order. This is a struct, so that it can be a friend of Animator.
struct AnimationStage {
  static void Advance() {
    for (Animator* a : std::vector(LiveInstances<Animator>()))  // a copy, since events may create or destroy animators
      if (!a->IsDestroyed() && a->IsEnabled()) {
        try {
          a->Update(a->unscaled ? Clock::realDelta : Clock::delta);
        } catch (...) {
          ReportException(a);
        }
      }
    AdvanceTimelines();
    UpdateVirtualCameras();
  }
};
static const AtStartup registerAnimation([] { stages[int(Stage::Animation)] = &AnimationStage::Advance; });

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

static AnimatorController::Transition ReadTransition(const Value& from) {
  std::string parameter = from["when"].AsText();
  if (parameter.empty()) throw std::invalid_argument("a transition to " + from["to"].AsText() + " has no condition");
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
      .from = from["from"].AsText(),
      .to = from["to"].AsText(),
      .parameter = parameter,
      .fade = from["fade"].AsFloat(),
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

AnimatorController AnimatorController::Read(std::string name, const Value& text) {
  AnimatorController result;
  result.name = name;
  if (!text["states"].IsMap() || !text["states"].Count()) throw std::invalid_argument("the animator " + name + " has no states");
  for (auto& [stateName, from] : text["states"].AsMap()) {
    State& state = result.states[stateName];
    state.clip.name = name + "/" + stateName;
    state.clip.loops = from["loops"].AsBool();
    state.tag = from["tag"].AsText();
    state.next = from["next"].AsText();
    state.speed = from.Has("speed") ? from["speed"].AsFloat() : 1;
    ReadTracks(state.clip, from["tracks"]);
    ReadEvents(state.clip, from["events"]);
    if (from.Has("length")) state.clip.length = from["length"].AsFloat();
  }
  for (const Value& from : text["transitions"].AsList()) result.transitions.push_back(ReadTransition(from));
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
void Animator::AtEnable() {
  LiveInstances<Animator>().push_back(this);
  if (!keepState && definition && current.empty()) Rebind();
}
void Animator::AtDisable() {
  std::erase(LiveInstances<Animator>(), this);
  if (!keepState && !object->IsActive()) current.clear();  // restarts when its object becomes active again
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

void Animator::Enter(const std::string& state, float fadeDuration) {
  if (!definition) definition = AnimatorController::Find(controller);  // the object was never active
  pose.ApplyRestPose();  // the new clip starts from there, too; otherwise the old one's movement would become part of its rest pose
  const std::string previousState = std::exchange(current, state);
  time = 0;
  isFirstUpdate = true;
  ++enteredStates;
  fade = fadeDuration;
  fadeElapsed = 0;
  pose = ClipPose(Current()->clip, *object);
  if (!previousState.empty()) StateChanged(previousState, StateChange::Left);
  StateChanged(state, StateChange::Entered);
}

void Animator::Play(const std::string& state, float normalizedTime) {
  if (!HasState(state)) return LogWarning("the animator has no state \"" + state + "\"", this);
  Enter(state);
  time = normalizedTime * Length();
}
void Animator::CrossFade(const std::string& state, float duration, float normalizedTime) {
  if (!HasState(state)) return;
  Enter(state, duration);
  time = normalizedTime * Length();
}

bool Animator::FollowTransition() {
  for (auto& t : definition->transitions) {
    if ((!t.from.empty() && t.from != current) || (t.from.empty() && t.to == current) || GetInteger(t.parameter) != t.value)
      continue;
    if (auto p = parameters.find(t.parameter); p != parameters.end() && p->second.isTrigger) parameters.erase(p);
    Enter(t.to, t.fade);
    return true;
  }
  return false;
}

void Animator::ApplyPose(float clipTime, float delta) {
  const float fadeWeight = fade > 0 ? Clamp01(fadeElapsed / fade) : 1;
  pose.Apply(clipTime, weight * fadeWeight);
  fadeElapsed += delta;
}

void Animator::Update(float delta) {
  if (!Current()) return;
  constexpr int maxTransitions = 8;  // ends a cycle of transitions
  for (int i = 0; i < maxTransitions && FollowTransition(); ++i) {}

  const AnimatorController::State* state = Current();
  const AnimationClip& clip = state->clip;
  const bool loops = clip.loops && clip.length > 0;
  const float from = loops ? std::fmod(time, clip.length) : time;
  const float to = from + delta * speed * state->speed;
  time += to - from;
  // Goes back to the same moment of an earlier loop, since a large float would lose precision.
  if (loops && time >= 2000 * clip.length) time -= 1000 * clip.length;
  ApplyPose(loops ? std::fmod(to, clip.length) : std::min(to, clip.length), delta);
  if (delta <= 0) return;  // only the pose is wanted, without events

  const int enteredBefore = enteredStates;
  const bool includesStart = std::exchange(isFirstUpdate, false);
  CallEvents(clip, *object, {.from = from, .to = loops ? std::min(to, clip.length) : to, .includesStart = includesStart});
  const bool hasChangedState = IsDestroyed() || enteredBefore != enteredStates;  // whether an event has changed the state
  if (hasChangedState) return;
  if (loops && to >= clip.length) CallEvents(clip, *object, {.from = 0, .to = std::fmod(to, clip.length), .includesStart = true});
  if (clip.loops || state->next.empty() || to < clip.length) return;
  Enter(state->next);
  pose.Apply(0, weight);  // otherwise this frame would show the rest pose
}

}  // namespace engine
