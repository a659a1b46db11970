#pragma once
#include <string>
#include "engine/particles/ParticleSystem.h"
#include "game/vehicle/physics/DriftCar.h"

// Returns the number of particles that this effect of the car shows. effectName: a part of the effect's path in the scene
inline int ParticlesOf(const KovraEngine::DriftCar& car, const char* effectName) {
  int count = 0;
  for (auto& system : car.object->All<engine::ParticleSystem>(engine::Scope::Descendants))
    if (system->object->Path().find(effectName) != std::string::npos) count += system->Count();
  return count;
}
