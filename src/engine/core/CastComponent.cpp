#include "engine/core/CastComponent.h"

namespace engine {

int& InterfaceOffsets::For(const Component& c) {
  const size_t number = size_t(c.componentClass->number);
  if (number >= byClass.size()) byClass.resize(number + 1, unknown);
  return byClass[number];
}

}  // namespace engine
