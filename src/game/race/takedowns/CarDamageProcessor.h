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
  // collisionForce: speed at which the cars approach each other, in m per 1/60 s; .5 for 30 m/s.
  void processCivilianDamage(float collisionForce, const CivilianCar& civilian);
  // Both parameters say how hard the hit is: 0 for a touch, 1 for a frontal crash. angleDifference: by the change of direction; 1
  // is a right angle. velDiffP: by the change of speed; higher than 1 for the hardest crashes.
  void processWallDamage(float angleDifference, float velDiffP);
  // collisionForce: strength of the hit, 0 to 1.
  void processDamageAgainstRivalCar(float collisionForce, engine::Ref<DriftCar> otherCar);

 private:
  float UpdateRepetitionFactor();  // call once for each hit; returns less than 1 soon after the last one

  engine::Ref<DriftHandling> handling;
  engine::Ref<DriftCar> car;
  float _lastDamageTime = -engine::Infinity;  // s of game time
};

}  // namespace KovraEngine
