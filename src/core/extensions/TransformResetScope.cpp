/*
 * Remembers a transform's placement, resets it relative to the parent, and restores it on
 * disposal.
 */
#include "core/extensions/TransformResetScope.h"

TransformResetScope::TransformResetScope(engine::Ref<engine::Transform> target)
    : position(target->Position()), scale(target->LocalScale()), rotation(target->Rotation()), transform(target) {
  target->SetLocalPosition(engine::Vector3Zero);
  target->SetLocalRotation({1, 0, 0, 0});  // no rotation
  target->SetLocalScale(engine::Vector3One);
}

void TransformResetScope::Dispose() {
  if (!transform) return;
  transform->SetPositionAndRotation(position, rotation);
  transform->SetLocalScale(scale);
  // Marks the placement as restored, so that the destructor doesn't repeat an earlier Dispose.
  transform = nullptr;
}
