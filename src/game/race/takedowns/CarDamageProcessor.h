#pragma once
#include "engine/core/Maths.h"
#include "engine/core/Object.h"

namespace KovraEngine {

class CivilianCar;
class DriftCar;
class DriftHandling;

// Calculates the damage of a car's collisions: to the car itself when it hits traffic or a wall, and to the other car when the
// player rams an opponent. Each car has one, which its CarCollisionResolver calls.
class CarDamageProcessor {
 public:
  // A collision with traffic or a wall costs the player's car at most 11 % of its health: the product of these two constants.
  static constexpr float _maxDamagePerImpact = 9.1f;  // %
  static constexpr float _damageExaggerator = 1.25f;  // factor on the limited damage

  CarDamageProcessor(engine::Ref<DriftHandling> handling, engine::Ref<DriftCar> car) : handling(handling), car(car) {}

  // Returns the factor on the damage of a collision, which is less than 1 if the last one was less than 2 s ago.
  static float getDamageRepetitionMultiplier(float timeSinceLastDamage);

  // Damages this car, which has hit a traffic car.
  // collisionForce: speed at which the cars approach each other, in m per 1/60 s; .5 for 30 m/s.
  void processCivilianDamage(float collisionForce, const CivilianCar& civilian);

  // Damages this car, which has hit a wall: the player's car, or a takedown target that the player has just pushed.
  // angleDifference: how far the wall turns the car's direction of movement; 1 is a right angle. velDiffP: how much the velocity
  // changes; about 1 for a frontal crash, more for the hardest ones.
  void processWallDamage(float angleDifference, float velDiffP);

  // Damages the other car, which this car, the player's, has rammed.
  // collisionForce: strength of the hit, 0 to 1.
  void processDamageAgainstRivalCar(float collisionForce, engine::Ref<DriftCar> otherCar);

 private:
  float UpdateRepetitionFactor();  // notes the time of a hit, and returns the factor on its damage

  engine::Ref<DriftHandling> handling;
  engine::Ref<DriftCar> car;
  float _lastDamageTime = -engine::Infinity;  // s of game time
};

}  // namespace KovraEngine
