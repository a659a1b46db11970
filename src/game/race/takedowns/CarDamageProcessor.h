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
  CarDamageProcessor(engine::Ref<DriftHandling> handling, engine::Ref<DriftCar> car) : handling(handling), car(car) {}
  void processCivilianDamage(float collisionForce, const CivilianCar& civilian);  // collisionForce: relative speed in m per 1/60 s
  // angleDifference: change of direction in quarter turns; velDiffP: squared change of velocity, relative to crashChange in
  // HitTuning.h.
  void processWallDamage(float angleDifference, float velDiffP);
  void processDamageAgainstRivalCar(float collisionForce, engine::Ref<DriftCar> otherCar);  // collisionForce: 0 to 1

 private:
  float UpdateRepetitionFactor();  // call once for each hit; returns less than 1 soon after the last one

  engine::Ref<DriftHandling> handling;
  engine::Ref<DriftCar> car;
  float _lastDamageTime = -engine::Infinity;  // s of game time
};

}  // namespace KovraEngine
