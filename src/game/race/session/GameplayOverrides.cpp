/*
 * Turns a race's row into overrides, with neutral values for settings that are zero or negative.
 */
#include "game/race/session/GameplayOverrides.h"
#include <algorithm>
#include "game/data/races/DRace.h"

namespace KovraEngine::Gameplay {

GameplayOverrides GameplayOverrides::GetOverridesFromRace(const DRace& race) {
  const bool hasMissileRadius = race.missileDamageRadiusMultiplier > 0;  // 0 in the race's row means "not set"
  // A negative duration such as -2 becomes 0, which keeps the default.
  return {.missileDamageRadiusMultiplier = hasMissileRadius ? race.missileDamageRadiusMultiplier : 1,
      .furyModeDuration = std::max(race.furyModeDuration, 0.f)};
}

}  // namespace KovraEngine::Gameplay
