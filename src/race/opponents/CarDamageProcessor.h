/*
 * Ties one car and its handling together as the place where that car's hits on traffic, walls and
 * rivals are turned into damage.
 */
#pragma once
#include "engine/core/NotBuilt.h"
#include "engine/physics/Contact.h"

namespace KovraEngine {

// Declared only by name, as this header uses these types just through engine::Ref; code that looks
// inside them needs their full headers.
class CivilianCar;
class DriftCar;
class DriftHandling;

// What a car's hits are worth in damage.
class CarDamageProcessor {
 public:
  CarDamageProcessor(engine::Ref<DriftHandling> handling, engine::Ref<DriftCar> car) : handling(handling), car(car) {}
  void processCivilianDamage(float, const engine::Contact&, engine::Ref<CivilianCar>) { engine::NotBuilt("CarDamageProcessor::processCivilianDamage"); }
  void processWallDamage(float, float, float, const engine::Contact&) { engine::NotBuilt("CarDamageProcessor::processWallDamage"); }
  void processDamageAgainstRivalCar(float, const engine::Contact&, engine::Ref<DriftCar>) { engine::NotBuilt("CarDamageProcessor::processDamageAgainstRivalCar"); }

 private:
  engine::Ref<DriftHandling> handling;
  engine::Ref<DriftCar> car;
};

}  // namespace KovraEngine
