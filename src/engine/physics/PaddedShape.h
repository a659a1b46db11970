#pragma once
#include "engine/physics/Bullet.h"

namespace engine::physics {

inline constexpr float ContactMargin = .02f;  // m; surfaces that are closer to each other than this already have contacts
inline btVector3 ContactMargins() { return {ContactMargin, ContactMargin, ContactMargin}; }  // along all axes

// One of Bullet's shapes with a slightly larger bounding box: otherwise, a body at rest on another one would occasionally lose the
// contact.
template <class Shape> struct Padded : Shape {
  using Shape::Shape;
  void getAabb(const btTransform& transform, btVector3& low, btVector3& high) const override {
    Shape::getAabb(transform, low, high);
    low -= ContactMargins();
    high += ContactMargins();
  }
};

}  // namespace engine::physics
