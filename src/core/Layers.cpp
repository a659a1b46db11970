/*
 * Finds a layer's number by comparing the name, case-sensitively, with the entries of LAYERS.
 */
#include "core/Layers.h"

std::optional<int> Layers::NumberOf(std::string_view name) {
#define LAYER(layer, number) \
  if (name == #layer) return number;
  LAYERS(LAYER)
#undef LAYER
  return std::nullopt;
}
