#pragma once
#include "engine/core/Transform.h"

// Not used by the game yet: moves an object to its parent's origin, without rotation or scale, during its lifetime.
class TransformResetScope {
 public:
  explicit TransformResetScope(engine::Ref<engine::Transform> transform);
  TransformResetScope(const TransformResetScope&) = delete;
  TransformResetScope& operator=(const TransformResetScope&) = delete;
  ~TransformResetScope() { Dispose(); }
  void Dispose();  // moves the object back; further calls do nothing

 private:
  // Position and rotation in the world, so that they can be restored even if the parent moves meanwhile. The scale is relative to
  // the parent.
  engine::Vector3 position;
  engine::Vector3 scale;
  engine::Quaternion rotation;
  engine::Ref<engine::Transform> transform;
};
