#pragma once
#include <vector>

namespace engine {

// The live instances of a class, which add and remove themselves, in the order in which they were added. Never destroyed, since
// static objects still remove themselves at exit.
template <class T> std::vector<T*>& LiveInstances() {
  static auto& all = *new std::vector<T*>;
  return all;
}

}  // namespace engine
