#pragma once

class DRace;

namespace KovraEngine::Gameplay {

// Settings by which a race differs from the general rules.
struct GameplayOverrides {
  float missileDamageRadiusMultiplier = 1;
  float furyModeDuration = 0;  // s; 0 keeps the default
  static GameplayOverrides GetOverridesFromRace(const DRace& race);
};

}  // namespace KovraEngine::Gameplay
