#include "engine/core/Transform.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

namespace engine {

REGISTER(Transform);

void Transform::Declare(Declaration& d) {
  Component::Declare(d);
  d.Field("position", localPosition);
  d.Field("rotation", localRotation);
  d.Field("scale", localScale);
}

Ref<Transform> Transform::Parent() const {
  Ref<SceneObject> above = object->Parent();
  return above ? above->Transform() : nullptr;
}

void Transform::Changed() {
  ++version;
  if (!std::exchange(known, false)) return;            // then nobody below knows them either
  for (MoveListener* listener = listeners; listener; listener = listener->next) listener->AtMoved();
  for (auto& child : object->Children()) child->Transform()->Changed();
}

void Transform::AddListener(MoveListener* listener) {
  listener->next = std::exchange(listeners, listener);
}
void Transform::RemoveListener(MoveListener* listener) {
  MoveListener** at = &listeners;
  while (*at && *at != listener) at = &(*at)->next;
  if (*at) *at = std::exchange(listener->next, nullptr);
}
void Transform::Take(Transform& other) {
  localPosition = other.localPosition, localRotation = other.localRotation, localScale = other.localScale;
  listeners = std::exchange(other.listeners, nullptr);
}

const Matrix4& Transform::LocalToWorld() const {
  if (known) return world;
  const glm::mat3 turn = glm::mat3_cast(localRotation);
  world = Matrix4(Vector4(turn[0] * localScale.x, 0), Vector4(turn[1] * localScale.y, 0), Vector4(turn[2] * localScale.z, 0),
                  Vector4(localPosition, 1));
  worldRotation = localRotation;
  if (Transform* above = Parent().Get()) {
    world = above->LocalToWorld() * world;
    worldRotation = Normalized(above->worldRotation * localRotation);
  }
  known = true;
  return world;
}

Vector3 Transform::LossyScale() const {
  Ref<Transform> above = Parent();
  return above ? above->LossyScale() * localScale : localScale;
}

static Vector3 Unscaled(Vector3 v, Vector3 scale) {    // what is flat stays flat
  for (int i = 0; i < 3; ++i) v[i] = scale[i] ? v[i] / scale[i] : 0;
  return v;
}
Vector3 Transform::InverseTransformPoint(Vector3 p) const {
  if (Ref<Transform> above = Parent()) p = above->InverseTransformPoint(p);
  return Unscaled(engine::Inverse(localRotation) * (p - localPosition), localScale);
}
Vector3 Transform::InverseTransformVector(Vector3 v) const {
  if (Ref<Transform> above = Parent()) v = above->InverseTransformVector(v);
  return Unscaled(engine::Inverse(localRotation) * v, localScale);
}

void Transform::SetPosition(Vector3 to) {
  Ref<Transform> above = Parent();
  SetLocalPosition(above ? above->InverseTransformPoint(to) : to);
}
void Transform::SetRotation(Quaternion to) {
  Ref<Transform> above = Parent();
  SetLocalRotation(above ? engine::Inverse(above->Rotation()) * to : to);
}

void Transform::MoveBelow(Transform* above) {
  const Vector3 position = Position(), scale = LossyScale();
  const Quaternion rotation = Rotation();
  localPosition = above ? above->InverseTransformPoint(position) : position;
  localRotation = above ? engine::Inverse(above->Rotation()) * rotation : rotation;
  localScale = above ? Unscaled(scale, above->LossyScale()) : scale;
}

void Transform::LookAt(Vector3 point, Vector3 up) {
  if (point != Position()) SetRotation(LookRotation(point - Position(), up));
}

}  // namespace engine
