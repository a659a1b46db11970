/*
 * Finds the two neighbouring recordings for a value and its place between them.
 */
#include "engine/sound/Sound.h"

namespace engine {

LayerBlend FindLayers(std::span<const Recording> layers, float value) {
  size_t upper = 0;
  while (upper < layers.size() && layers[upper].blendValue < value) ++upper;
  if (upper == 0) return {.low = &layers.front(), .high = &layers.front(), .fraction = 0};
  if (upper == layers.size()) return {.low = &layers.back(), .high = &layers.back(), .fraction = 0};

  // Here low < value <= high, so the divisor isn't 0: between 1000 and 3000, 1500 gives 0.25.
  const Recording& low = layers[upper - 1];
  const Recording& high = layers[upper];
  return {.low = &low, .high = &high, .fraction = (value - low.blendValue) / (high.blendValue - low.blendValue)};
}

}  // namespace engine
