#pragma once
#include <climits>
#include <vector>
#include "engine/core/Component.h"

namespace engine {

// The position of a base class or interface within the instances of each component class, as an offset in bytes.
class InterfaceOffsets {
 public:
  static constexpr int unknown = INT_MIN;  // no instance of the component class was cast yet
  static constexpr int none = INT_MAX;     // the component class doesn't derive from this base class
  int& For(const Component& c);            // the offset for the component's class, to be read or set

 private:
  std::vector<int> byClass;  // by ComponentClass::number
};

// Like dynamic_cast<T*>(c), but faster, since components are looked up all the time: it remembers the offset for each component
// class. Not for virtual base classes, since their offset depends on the object.
template <class T> T* CastComponent(Component* c) {
  // Never destroyed, since static objects may still search for components at exit.
  static InterfaceOffsets& offsets = *new InterfaceOffsets;
  char* const address = reinterpret_cast<char*>(c);
  int& offset = offsets.For(*c);
  if (offset == InterfaceOffsets::unknown) {
    T* const target = dynamic_cast<T*>(c);
    offset = target ? int(reinterpret_cast<char*>(target) - address) : InterfaceOffsets::none;
  }
  return offset == InterfaceOffsets::none ? nullptr : reinterpret_cast<T*>(address + offset);
}

}  // namespace engine
