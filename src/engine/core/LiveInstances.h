#pragma once
#include <vector>

namespace engine {

// The live instances of a class, which maintains the list itself:
//   void Animator::AtEnable() { LiveInstances<Animator>().push_back(this); }
//   void Animator::AtDisable() { std::erase(LiveInstances<Animator>(), this); }
// The list is never destroyed, since static objects still remove themselves at exit.
template <class T> std::vector<T*>& LiveInstances() {
  static auto& all = *new std::vector<T*>;
  return all;
}

}  // namespace engine
