#pragma once
#include <vector>

namespace engine {

// Where the living objects of a class stand, in the order in which they entered; they enter and leave by themselves. Never
// destroyed, since some leave as the program ends.
template <class T> std::vector<T*>& Living() {
  static auto& all = *new std::vector<T*>;
  return all;
}

}  // namespace engine
