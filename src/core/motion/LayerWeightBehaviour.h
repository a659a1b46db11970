#pragma once
#include "engine/core/EnumNames.h"
#include "engine/core/Scene.h"

// Sets the weight of an animation layer as a state begins or ends: the state's clip calls OnStateEnter and OnStateExit.
class LayerWeightBehaviour : public engine::Component {
 public:
  ENUM_IN_CLASS(Event, StateEnter, StateExit)
  void OnStateEnter() {
    if (m_Event == Event::StateEnter) Apply();
  }
  void OnStateExit() {
    if (m_Event == Event::StateExit) Apply();
  }
  void Declare(engine::Declaration& d) override;

 private:
  void Apply();
  Event m_Event = Event::StateEnter;
  int m_LayerIndex = 0;
  float m_Weight = 0;
};
