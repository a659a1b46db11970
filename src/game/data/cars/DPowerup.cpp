#include "game/data/cars/DPowerup.h"

float DPowerup::GetEffectTotal(eEffect effect, const std::vector<Row<DPowerup>>& powerups) {
  float total = 1;
  for (Row<DPowerup> powerup : powerups)
    if (powerup && powerup->effect == effect) total += powerup->effectValue;
  return total;
}
