/*
 * Turns descriptions of animators into controllers and keeps them by name in one shared map. Find
 * looks there first and otherwise reads the asset file, so a file that was read successfully isn't
 * read again. Read builds the states, then the transitions, and checks the names they refer to
 * last. Errors in a description are thrown as exceptions, which Find logs and turns into null.
 */
#include "engine/animation/AnimatorController.h"
#include <map>
#include <stdexcept>
#include "engine/animation/Ease.h"
#include "engine/core/Assets.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/core/Value.h"

namespace engine {

// ---- reading descriptions

static void ReadTracks(AnimationClip& clip, const Value& tracks) {
  for (const auto& [path, properties] : tracks.AsMap())
    for (const auto& [property, curve] : properties.AsMap()) {
      // The animated object is "." in a description but an empty path in a track.
      clip.tracks.push_back({path == "." ? "" : path, property, ReadCurve(curve)});
      // The clip lasts at least until the last key of its longest curve; ReadEvents extends it
      // further for later events.
      clip.length = std::max(clip.length, clip.tracks.back().curve.End());
    }
}

static void ReadEvents(AnimationClip& clip, const Value& events) {
  for (const auto& [timeText, calls] : events.AsMap()) {
    float time = 0;
    if (!ReadNumber(timeText, time)) throw std::invalid_argument("the time of an event is no number: " + timeText);
    clip.length = std::max(clip.length, time);
    if (calls.IsText()) clip.events.push_back({time, calls.AsText()});
    for (const Value& call : calls.AsList()) clip.events.push_back({time, call.AsText()});
  }
  // Puts the times in numeric order, whatever their order in the description. The sort is stable,
  // so calls at the same time stay in the order in which they were listed.
  std::ranges::stable_sort(clip.events, {}, &AnimationClip::Event::time);
}

static AnimatorController::State ReadState(const std::string& name, const Value& description) {
  AnimatorController::State state;
  state.tag = description["tag"].AsText();
  state.next = description["next"].AsText();
  if (description.Has("speed")) state.speed = description["speed"].AsFloat();
  state.clip.name = name;
  state.clip.loops = description["loops"].AsBool();
  ReadTracks(state.clip, description["tracks"]);
  ReadEvents(state.clip, description["events"]);
  // Comes last, since it replaces the length found from keys and events. With a last key at 0.5,
  // an event at 1.1 and a length of 1.2, the clip lasts 1.2 s instead of 1.1 s.
  if (description.Has("length")) state.clip.length = description["length"].AsFloat();
  return state;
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
    // The number has to be read before the text is cut: "step=2" first gives the value 2 and then
    // the name "step".
    if (!ReadNumber(std::string_view(parameter).substr(equals + 1), value))
      throw std::invalid_argument("the value of a condition is no number: " + parameter);
    parameter.erase(equals);
  }

  return {
      .from = description["from"].AsText(),
      .to = description["to"].AsText(),
      .parameter = parameter,
      .value = value,
      .fade = description["fade"].AsFloat(),
  };
}

AnimatorController AnimatorController::Read(const std::string& name, const Value& description) {
  AnimatorController result;
  for (const auto& [stateName, state] : description["states"].AsMap())
    result.states[stateName] = ReadState(name + "/" + stateName, state);
  if (result.states.empty()) throw std::invalid_argument("the animator " + name + " has no states");
  for (const Value& transition : description["transitions"].AsList()) result.transitions.push_back(ReadTransition(transition));

  // An empty name passes, since it stands for no next state, or for a transition from any state.
  const auto checkName = [&](const std::string& state) {
    if (!state.empty() && !result.states.contains(state))
      throw std::invalid_argument("the animator " + name + " has no state \"" + state + "\"");
  };
  // Checked only after everything is read, because a state may name one that is described after
  // it.
  for (const auto& [stateName, state] : result.states) checkName(state.next);
  for (const Transition& transition : result.transitions) {
    checkName(transition.from);
    checkName(transition.to);
  }
  return result;
}

// ---- known controllers

static std::map<std::string, AnimatorController>& Controllers() {
  static auto& controllers = *new std::map<std::string, AnimatorController>;  // never destroyed: animators may outlive it at exit
  return controllers;
}

// Read runs before the map is touched, so a description with errors adds no entry and leaves an
// existing one as it was.
void AnimatorController::Add(const std::string& name, const Value& description) { Controllers()[name] = Read(name, description); }

const AnimatorController* AnimatorController::Find(const std::string& name) {
  const auto found = Controllers().find(name);
  // Entries of a std::map don't move, so the pointer stays valid while other controllers are
  // added.
  if (found != Controllers().end()) return &found->second;

  const std::string file = "animators/" + name + ".json";
  // A failure isn't remembered: the next call with this name looks for the file again.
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

}  // namespace engine
