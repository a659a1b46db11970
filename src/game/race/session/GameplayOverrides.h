#pragma once

class DRace;

namespace KovraEngine::Gameplay {

// What the running race changes about the rules.
struct GameplayOverrides {
  float missileDamageRadiusMultiplier = 1;
  float furyModeDuration = 0;  // s; 0: as usual
  static GameplayOverrides GetOverridesFromRace(const DRace& race);
};

}  // namespace KovraEngine::Gameplay
