#pragma once
#include <string>
#include <vector>
#include "engine/animation/Clip.h"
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
//   "tracks": for each object ("." is the animated one) and property, a list of [time, value]; see AnimationClip
//   "events": operations that are called at these times, in s
//   "next": the state that follows at the end of the clip
//   "speed": factor of the clip's speed, 1 by default
//   "tag": a mark that several states can share, for Animator::HasTag
// In a transition:
//   "from": the state that it leaves; if left out, any state except "to"
//   "to": the state that it enters
//   "when": its condition, which is required: "open" for a trigger or a bool, "!open" for a bool that is false, "step=2" for a
//     number
//   "fade": duration of the blend from the rest pose to the new state's clip in s, 0 by default
class AnimatorController {
 public:
  struct State {
    AnimationClip clip;
    std::string tag;
    std::string next;  // "": none
    float speed = 1;
  };
  struct Transition {
    std::string from;  // "": any state except `to`
    std::string to;
    std::string parameter;
    int value = 1;   // value that the parameter must have for the transition
    float fade = 0;  // s
  };
  OrderedMap<std::string, State> states;
  std::vector<Transition> transitions;

  static const AnimatorController* Find(const std::string& name);  // null, with a log line, if it doesn't exist
  // Returns the controller that a description defines. Throws std::invalid_argument if the description has errors.
  static AnimatorController Read(const std::string& name, const Value& description);
  static void Add(const std::string& name, const Value& description);  // reads a controller, which Find returns from then on
};

}  // namespace engine
