#pragma once
#include "data/races/DRace.h"

namespace KovraEngine::Gameplay {

// What the running race changes about the rules.
struct GameplayOverrides {
  float missileDamageRadiusMultiplier = 1;
  float furyModeDuration = 0;                          // s; 0: as usual
  static GameplayOverrides GetOverridesFromRace(const DRace& race) {
    return {race.missileDamageRadiusMultiplier > 0 ? race.missileDamageRadiusMultiplier : 1, std::max(race.furyModeDuration, 0.f)};
  }
};

}  // namespace KovraEngine::Gameplay
