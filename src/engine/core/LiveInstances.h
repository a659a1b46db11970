#pragma once
#include <vector>

namespace engine {

// The live instances of a class, which add and remove themselves. They are in the order in which they were added, unless the class
// sorts them. The list is never destroyed, since static objects still remove themselves at exit.
template <class T> std::vector<T*>& LiveInstances() {
  static auto& all = *new std::vector<T*>;
  return all;
}

}  // namespace engine
