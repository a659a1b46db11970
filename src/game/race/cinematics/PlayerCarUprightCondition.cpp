#include "game/race/cinematics/PlayerCarUprightCondition.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

namespace KovraEngine {

REGISTER(PlayerCarUprightCondition);

void PlayerCarUprightCondition::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_UprightThreshold);
  FIELD(m_Invert);
}

bool PlayerCarUprightCondition::Test(const ScriptedSequence&) const {
  engine::Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player) return false;  // false even if m_Invert is set: without a car, there is nothing to show
  const bool isUpright = player->object->Transform()->Up().y > m_UprightThreshold;
  return isUpright != m_Invert;
}

}  // namespace KovraEngine
