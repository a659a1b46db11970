#pragma once

namespace engine {

// The body of what others call already but nobody has built yet: return NotBuilt("Garage::Open");
// Says so once, and stands for the zero of whatever type is returned.
class NotBuilt {
 public:
  explicit NotBuilt(const char* operation);
  template <class T> operator T() const { return T(); }
};

}  // namespace engine
