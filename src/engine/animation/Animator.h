#pragma once
#include <map>
#include "engine/animation/Clip.h"
#include "engine/animation/Ease.h"
#include "engine/core/Event.h"
#include "engine/core/OrderedMap.h"

namespace engine {

class Value;

// The states of an animated object, each with its clip, and what leads from one to another. From assets/animators/NAME.json:
//   { "states": { "Idle": { "loops": true }, "Open": { "length": 1.2, "tag": "busy", "tracks": { "Lid": { "angle": [[0, 0], [0.5, -80]] } },
//       "events": { "0.5": "SpitCard", "1.1": ["FlipCard(1)", "Done"] }, "next": "Idle" } },
//     "transitions": [{ "from": "Idle", "to": "Open", "when": "open", "fade": 0.1 }] }
// The first state is where it begins. "from" left out: any state. "when": a trigger or a bool, "!name": not that bool,
// "name=2": that number. "next": where it goes at its end.
class AnimatorController {
 public:
  struct State {
    AnimationClip clip;
    std::string tag, next;
    float speed = 1;
  };
  struct Transition {
    std::string from, to, parameter;
    float fade = 0;
    int value = 1;
  };
  std::string name;
  OrderedMap<std::string, State> states;
  std::vector<Transition> transitions;

  static const AnimatorController* Find(const std::string& name);  // none, and a log line, when there is none
  static void Add(std::string name, const Value& description);     // made by code; a std::invalid_argument tells what is wrong
  static AnimatorController Read(std::string name, const Value& description);
};

// Plays the states of its controller on its object. A clip's events call operations of the object's components, each once,
// whatever the frame rate; a state that is started late leaves out those before.
class Animator : public Component {
 public:
  Event<const std::string&, bool> StateChanged;  // a state is entered, or left (false): at its end, by a transition, by a call
  const std::string& Controller() const { return controller; }
  void SetController(const std::string& name);
  void Play(const std::string& state, int layer = 0, float normalizedTime = 0);  // from that share of its length; 1: its last pose
  void CrossFade(const std::string& state, float duration, int layer = 0, float normalizedTime = 0);  // s
  void Update(float delta);                                                                           // 0: applies the pose now
  void Rebind();  // as at the beginning: first state, no parameters
  bool HasState(const std::string& state, int layer = 0) const;

  void SetTrigger(const std::string& name) { parameters[name] = {1, true}; }  // used up by the transition that it starts
  void ResetTrigger(const std::string& name) { parameters.erase(name); }
  void SetBool(const std::string& name, bool to) { parameters[name] = {to, false}; }
  void SetInteger(const std::string& name, int to) { parameters[name] = {to, false}; }
  bool GetBool(const std::string& name) const { return GetInteger(name) != 0; }
  int GetInteger(const std::string& name) const;

  const std::string& CurrentState() const { return current; }
  bool HasTag(const std::string& tag) const;  // the current state does
  float NormalizedTime() const;               // of the current state; above 1 once it has looped
  float Length() const;                       // of the current state, s
  void SetSpeed(float to) { speed = to; }     // 0 holds
  float Speed() const { return speed; }
  void SetUnscaled(bool to) { unscaled = to; }
  void SetKeepStateOnDisable(bool to) { keepState = to; }
  void SetLayerWeight(int layer, float to) {
    if (layer == 0) weight = to;
  }

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(Declaration& d) override;

 private:
  friend struct AnimationStage;
  const AnimatorController::State* Current() const;
  void Enter(const std::string& state, float time, float fade);
  bool Follow();  // a transition, if one holds
  struct Parameter {
    int value;
    bool isTrigger;
  };
  std::string controller, current;
  const AnimatorController* known = nullptr;
  std::map<std::string, Parameter> parameters;
  ClipPose pose;
  float time = 0, speed = 1, weight = 1;  // time: of the current state, s
  float fade = 0, faded = 0;              // s
  bool unscaled = false, keepState = false, begins = true;
  int entries = 0;  // how many states it has entered
};

}  // namespace engine
