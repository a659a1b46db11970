#include "core/Layers.h"

int Layers::NumberOf(std::string_view name) {
#define LAYER(layer, number) \
  if (name == #layer) return number;
  LAYERS(LAYER)
#undef LAYER
  return -1;
}
