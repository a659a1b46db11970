#include "game/race/session/GameplayOverrides.h"
#include <algorithm>
#include "game/data/races/DRace.h"

namespace KovraEngine::Gameplay {

GameplayOverrides GameplayOverrides::GetOverridesFromRace(const DRace& race) {
  return {race.missileDamageRadiusMultiplier > 0 ? race.missileDamageRadiusMultiplier : 1, std::max(race.furyModeDuration, 0.f)};
}

}  // namespace KovraEngine::Gameplay
