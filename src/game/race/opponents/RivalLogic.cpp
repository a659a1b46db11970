/*
 * Measures a rival's distances to the player and to other cars, and boosts it on demand.
 */
#include "game/race/opponents/RivalLogic.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

namespace KovraEngine {

float RivalLogic::Lead() const {
  const engine::Ref<DriftCar> player = GameEngine::PlayerCar();
  return player ? Car->TrackProgressVal() - player->TrackProgressVal() : 0;
}

float RivalLogic::ClosenessTo(const DriftCar& other, float range) const {
  // Falls with the square of the distance: at 25 m with a range of 50, 1 - 625 / 2500 = .75.
  return 1 - engine::SqrMagnitude(engine::PositionOf(other) - engine::PositionOf(*Car)) / (range * range);
}

void RivalLogic::Boost(float boostLevel) {
  Car->Handling()->RefillBoost(boostLevel);
  Car->Handling()->TriggerBoost();
}

}  // namespace KovraEngine
