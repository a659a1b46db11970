#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>
#include "engine/animation/Clip.h"
#include "engine/animation/Ease.h"
#include "engine/core/Event.h"
#include "engine/core/OrderedMap.h"

namespace engine {

class Value;

// The states of an animated object, each with its clip, and the transitions between them. From assets/animators/NAME.json:
//   { "states": {
//       "Idle": { "loops": true },
//       "Open": { "length": 1.2, "tag": "busy", "tracks": { "Lid": { "angle": [[0, 0], [0.5, -80]] } }, "next": "Idle",
//         "events": { "0.5": "SpitCard", "1.1": ["FlipCard(1)", "Done"] } } },
//     "transitions": [{ "from": "Idle", "to": "Open", "when": "open", "fade": 0.1 }] }
// In a state (the first one is the initial state):
//   "loops": true repeats the clip
//   "length": duration of the clip in s; by default, the time of its last key or event
//   "tracks": for each object and property, a list of [time, value]; see AnimationClip
//   "events": operations that are called at these times, in s
//   "next": the state that follows at the end of the clip
//   "speed": factor of the clip's speed, 1 by default
//   "tag": a mark that several states can share, for Animator::HasTag
// In a transition:
//   "from": the state that it leaves; if left out, any state except "to"
//   "when": its condition, which is required: "open" for a trigger or a bool, "!open" for a bool that is false, "step=2" for a
//     number
class AnimatorController {
 public:
  struct State {
    AnimationClip clip;
    std::string tag;
    std::string next;  // state that follows at its end; "": none
    float speed = 1;
  };
  struct Transition {
    std::string from;
    std::string to;
    std::string parameter;
    float fade = 0;  // s
    int value = 1;   // value that the parameter must have for the transition
  };
  std::string name;
  OrderedMap<std::string, State> states;
  std::vector<Transition> transitions;

  static const AnimatorController* Find(const std::string& name);  // null, with a log line, if it doesn't exist
  static void Add(std::string name, const Value& description);     // adds a controller; throws std::invalid_argument for errors
  // Returns the controller that a description defines, without registering it.
  static AnimatorController Read(std::string name, const Value& description);
};

// Plays the states of its controller on its object. The events of a clip call operations of the object's components, each once at
// any frame rate; a state that starts at a later time skips the events before it.
class Animator : public Component {
 public:
  enum class StateChange : uint8_t { Entered, Left };
  Event<const std::string&, StateChange> StateChanged;  // called whenever a state is entered or left
  const std::string& Controller() const { return controller; }
  void SetController(const std::string& name);  // also enters the controller's first state
  // Enters a state at once. Logs a warning if it doesn't exist. normalizedTime: share of the length to start from; 1 shows the last
  // pose
  void Play(const std::string& state, float normalizedTime = 0);
  // Enters a state like Play, but blends from the rest pose to the state's clip. Does nothing if the state doesn't exist.
  // duration: of the blend, in s
  void CrossFade(const std::string& state, float duration, float normalizedTime = 0);
  // Follows transitions, advances the time by `delta` seconds, applies the pose and calls events. 0 shows a new state at once,
  // without its events.
  void Update(float delta);
  void Rebind();  // returns to the first state, without parameters
  bool HasState(const std::string& state) const;

  // Parameters start the transitions whose conditions they meet. The transition resets a trigger; bools and numbers keep their
  // values.
  void SetTrigger(const std::string& name) { parameters[name] = {1, /*isTrigger=*/true}; }
  void ResetTrigger(const std::string& name) { parameters.erase(name); }
  void SetBool(const std::string& name, bool to) { parameters[name] = {to, /*isTrigger=*/false}; }
  void SetInteger(const std::string& name, int to) { parameters[name] = {to, /*isTrigger=*/false}; }
  bool GetBool(const std::string& name) const { return GetInteger(name) != 0; }
  int GetInteger(const std::string& name) const;

  const std::string& CurrentState() const { return current; }
  bool HasTag(const std::string& tag) const;  // true if the current state has the tag
  // Time since the current state began, as a share of its length; above 1 after the first loop or after the end.
  float NormalizedTime() const;
  float Length() const;                    // length of the current state, in s
  void SetSpeed(float to) { speed = to; }  // 0 pauses
  float Speed() const { return speed; }
  bool IsUnscaled() const { return unscaled; }
  void SetUnscaled(bool to) { unscaled = to; }  // true: plays in real time, also while the game is paused
  // true: continues in the same state after its object was inactive; false: restarts in the first state
  void SetKeepStateOnDisable(bool to) { keepState = to; }
  void SetWeight(float to) { weight = to; }  // 0: rest pose; 1: animation; between them: a mixture

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(Declaration& d) override;

 private:
  const AnimatorController::State* Current() const;
  void Enter(const std::string& state, float fade = 0, float normalizedTime = 0);  // see CrossFade
  void ApplyPose(float clipTime);
  // Calls the events of the last frame. Returns false if one of them has entered another state, or destroyed the animator.
  // from: s within the clip; to: may lie beyond its end
  bool CallEventsBetween(const AnimationClip& clip, float from, float to);
  bool FollowTransition();  // enters the target of the first transition whose condition holds; false if there is none

  struct Parameter {
    int value;
    bool isTrigger;
  };
  std::string controller;                          // its name
  std::string current;                             // name of the current state
  const AnimatorController* definition = nullptr;  // the controller with that name; null before AtCreation, and if it has none
  std::map<std::string, Parameter> parameters;
  ClipPose pose;
  float time = 0;  // s since the current state began
  float speed = 1;
  float weight = 1;        // 0: rest pose; 1: animation
  float fadeDuration = 0;  // duration of the transition to the current state, in s
  float fadeElapsed = 0;   // s since the transition began
  bool unscaled = false;
  bool keepState = false;
  bool isFirstUpdate = true;  // the state was just entered
  int enteredStates = 0;      // number of states entered so far, to notice when an event enters another state
};

}  // namespace engine
