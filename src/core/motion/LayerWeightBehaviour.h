#pragma once
#include <string>
#include "engine/animation/Animator.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Scene.h"

// Sets the weight of an animation layer when the animator on its object enters or leaves a state.
class LayerWeightBehaviour : public engine::Component {
 public:
  ENUM_IN_CLASS(Event, StateEnter, StateExit)
  std::string m_State;
  Event m_Event = Event::StateEnter;
  int m_LayerIndex = 0;  // only 0 has an effect, since animators have one layer
  float m_Weight = 0;    // 0: rest pose; 1: animation
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void AtDestruction() override;

 private:
  void OnStateChanged(const std::string& state, engine::Animator::StateChange change);
};
