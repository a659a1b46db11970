/*
 * Subscribes to the animator of its own object at creation, and from then on applies the weight
 * whenever both the name of the state and the kind of change match the fields. Without an animator
 * at creation, it stays idle.
 */
#include "core/motion/LayerWeightBehaviour.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using engine::Animator;

REGISTER(LayerWeightBehaviour);

void LayerWeightBehaviour::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_State);
  FIELD(m_Event);
  FIELD(m_Weight);
  FIELD(m_LayerIndex);
}

void LayerWeightBehaviour::AtCreation() {
  const engine::Ref<Animator> animator = object->Get<Animator>();
  if (animator) animator->StateChanged.Add<&LayerWeightBehaviour::OnStateChanged>(this);
}

void LayerWeightBehaviour::OnStateChanged(const std::string& state, Animator::StateChange change) {
  const auto expected = m_Event == Event::StateEnter ? Animator::StateChange::Entered : Animator::StateChange::Left;
  if (state == m_State && change == expected) object->Get<Animator>()->SetWeight(m_Weight);
}
