#pragma once
#include <cstdint>
#include <map>
#include <string>
#include "engine/animation/AnimatorController.h"
#include "engine/animation/Clip.h"
#include "engine/core/Event.h"

namespace engine {

// Plays the states of its controller on its object. The events of a clip call operations of the object's components, each once at
// any frame rate. If a state starts at a later time, the events before that time are skipped.
class Animator : public Component {
 public:
  const std::string& Controller() const { return controller; }
  void SetController(const std::string& name);  // also enters the controller's first state

  // ---- states
  // normalizedTime: share of a state's length, from 0 to 1. Play starts there; 1 shows the last pose.
  void Play(const std::string& state, float normalizedTime = 0);  // enters a state at once; logs a warning if it doesn't exist
  // Enters a state like Play, but blends from the rest pose to the state's clip. Does nothing if the state doesn't exist.
  // duration: of the blend, in s
  void BlendInto(const std::string& state, float duration, float normalizedTime = 0);
  void Rebind();  // returns to the first state, and clears the parameters
  const std::string& CurrentState() const { return stateName; }
  bool HasState(const std::string& state) const;
  bool HasTag(const std::string& tag) const;  // true if the current state has the tag
  float Length() const;                       // length of the current state, in s
  // Time since the current state began, as a share of its length; above 1 after the first loop or after the end.
  float NormalizedTime() const;

  enum class StateChange : uint8_t { Entered, Left };
  Event<const std::string&, StateChange> StateChanged;  // called whenever a state is entered or left

  // ---- parameters
  // They start the transitions whose conditions they meet. The transition resets a trigger; bools and numbers keep their values.
  void SetTrigger(const std::string& name) { parameters[name] = {.value = 1, .isTrigger = true}; }
  void ResetTrigger(const std::string& name) { parameters.erase(name); }
  void SetBool(const std::string& name, bool to) { SetInteger(name, to); }
  void SetInteger(const std::string& name, int to) { parameters[name] = {.value = to}; }
  bool GetBool(const std::string& name) const { return GetInteger(name) != 0; }
  int GetInteger(const std::string& name) const;

  // ---- settings
  float Speed() const { return speed; }
  void SetSpeed(float to) { speed = to; }  // 0 pauses
  bool IsUnscaled() const { return unscaled; }
  void SetUnscaled(bool to) { unscaled = to; }  // true: plays in real time, also while the game is paused
  void SetWeight(float to) { weight = to; }     // 0: rest pose; 1: animation; between them: a mixture
  // true: continues in the same state after its object was inactive; false: restarts in the first state
  void SetKeepStateOnDisable(bool to) { keepState = to; }

  // Follows transitions, advances the time by `delta` seconds, applies the pose and calls events. The engine does this in each
  // frame. Other code can call Update(0) to show a new state at once, without its events.
  void Update(float delta);

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(Declaration& d) override;

 private:
  struct Parameter {
    int value;
    bool isTrigger = false;
  };

  const AnimatorController::State* FindState() const;
  void Enter(std::string state, float fade = 0, float normalizedTime = 0);  // see BlendInto
  const AnimatorController::Transition* FindTransition() const;  // the first whose condition holds; null if there is none
  void FollowTransitions();
  void ApplyPose(float clipTime);
  // Calls the events between two times, in s. `to` may lie beyond the clip's end. Returns false if one of the events has entered
  // another state, or destroyed the animator.
  bool CallEventsBetween(const AnimationClip& clip, float from, float to);

  // Settings
  std::string controller;                          // its name
  const AnimatorController* definition = nullptr;  // the controller with that name; null before AtCreation, and if it has none
  float speed = 1;
  float weight = 1;
  bool unscaled = false;
  bool keepState = false;

  std::map<std::string, Parameter> parameters;

  // The current state
  std::string stateName;
  ClipPose pose;
  float time = 0;             // s since it began
  float fadeDuration = 0;     // s; see BlendInto
  float fadeElapsed = 0;      // s since the fade began
  bool isFirstUpdate = true;  // the state was just entered, so events at its start are still to come
  int entryCount = 0;         // number of states entered so far, to notice when an event enters another state
};

}  // namespace engine
