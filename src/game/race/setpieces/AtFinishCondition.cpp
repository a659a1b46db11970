/*
 * Tells whether the player's car stands near the finish line, so that a sequence selector can
 * choose by it; m_Invert turns the answer round.
 */
#include "game/race/setpieces/AtFinishCondition.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"

namespace KovraEngine {

REGISTER(AtFinishCondition);

void AtFinishCondition::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_Invert);
}

bool AtFinishCondition::IsPlayerAtFinish() {
  constexpr float maxDistance = 60;  // m along the road, which runs along z
  const engine::Ref<LevelController> level = GameEngine::Instance()->Level();
  // Without a level or a player's car the answer is false too, so an inverted condition holds
  // then.
  if (!level || level->IsEndless() || !GameEngine::PlayerCar()) return false;
  // The distance counts on both sides of the line: with the line at z = 1000, a car at 941 or 1059
  // is at the finish, one at 1060 isn't.
  return std::abs(level->GetFinishLine()->Position().z - engine::PositionOf(*GameEngine::PlayerCar()).z) < maxDistance;
}

}  // namespace KovraEngine
