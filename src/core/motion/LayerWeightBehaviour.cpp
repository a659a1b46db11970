#include "core/motion/LayerWeightBehaviour.h"
#include "engine/animation/Animator.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

REGISTER(LayerWeightBehaviour);

void LayerWeightBehaviour::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Event);
  FIELD(m_LayerIndex);
  FIELD(m_Weight);
  CALL(OnStateEnter);
  CALL(OnStateExit);
}
void LayerWeightBehaviour::Apply() {
  if (engine::Ref<engine::Animator> animator = object->Get<engine::Animator>()) animator->SetLayerWeight(m_LayerIndex, m_Weight);
}
