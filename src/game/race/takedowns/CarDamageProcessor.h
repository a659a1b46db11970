#pragma once
#include "engine/core/Maths.h"
#include "engine/core/Object.h"

namespace KovraEngine {

class CivilianCar;
class DriftCar;
class DriftHandling;

// What a car's collisions cost: itself, when it meets traffic or a wall; the other, when the player rams a rival. One for
// each car, asked by its CarCollisionResolver.
class CarDamageProcessor {
 public:
  CarDamageProcessor(engine::Ref<DriftHandling> handling, engine::Ref<DriftCar> car) : handling(handling), car(car) {}
  void processCivilianDamage(float collisionForce, const CivilianCar& civilian);  // m in 1/60 s that they met with
  // How far it was turned, in quarter turns, and how much speed it lost; both from 0 up
  void processWallDamage(float angleDifference, float velDiffP);
  void processDamageAgainstRivalCar(float collisionForce, engine::Ref<DriftCar> otherCar);  // 0 to 1

 private:
  static float getDamageRepetitionMultiplier(float timeSinceLastDamage);
  float TakeRepetition();  // less than 1 soon after the last hit

  engine::Ref<DriftHandling> handling;
  engine::Ref<DriftCar> car;
  float _lastDamageTime = -engine::Infinity;  // s of game time
};

}  // namespace KovraEngine
