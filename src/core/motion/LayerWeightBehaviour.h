#pragma once
#include <string>
#include "engine/animation/Animator.h"
#include "engine/core/EnumNames.h"

// Not used by templates yet: sets the weight of its object's animation when the animator enters or leaves a state.
class LayerWeightBehaviour : public engine::Component {
 public:
  ENUM_IN_CLASS(Event, StateEnter, StateExit)
  std::string m_State;                // the animator's state to react to
  Event m_Event = Event::StateEnter;  // whether to react when that state begins or ends
  float m_Weight = 0;                 // 0: rest pose; 1: animation
  int m_LayerIndex = 0;               // has no effect, since an Animator has a single layer

  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  void OnStateChanged(const std::string& state, engine::Animator::StateChange change);
};
