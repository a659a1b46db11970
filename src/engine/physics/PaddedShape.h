#pragma once
#include "engine/physics/Bullet.h"

namespace engine::physics {

inline constexpr float ContactMargin = .02f;  // m; surfaces that are closer to each other than this already have contacts
inline btVector3 ContactMargins() { return {ContactMargin, ContactMargin, ContactMargin}; }  // along all axes

// Extends the bounding box of a Bullet shape by the contact margin. Without the margin, contacts between resting bodies would
// sometimes be lost.
template <class Shape> struct Padded : Shape {
  using Shape::Shape;
  void getAabb(const btTransform& transform, btVector3& low, btVector3& high) const override {
    Shape::getAabb(transform, low, high);
    low -= ContactMargins();
    high += ContactMargins();
  }
};

}  // namespace engine::physics
