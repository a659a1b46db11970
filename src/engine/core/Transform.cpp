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

Transform* Transform::Above() const { return object->parent ? object->parent->transform : nullptr; }
Ref<Transform> Transform::Parent() const { return Above(); }

bool Transform::IsIdentity() const {
  return localPosition == Vector3Zero && localRotation == Quaternion(1, 0, 0, 0) && localScale == Vector3(1);
}

// ---- notification of moves

Transform::~Transform() {
  StopListening();
  while (firstListening) firstListening->StopListening();
}

void Transform::Listen() const {
  if (std::exchange(listens, true)) return;
  const Transform* above = Above();
  if (!above) return;
  above->Listen();
  next = above->firstListening;
  link = &above->firstListening;
  if (next) next->link = &next;
  above->firstListening = const_cast<Transform*>(this);
}

void Transform::StopListening() const {
  listens = false;
  if (!link) return;
  *link = next;
  if (next) next->link = link;
  next = nullptr;
  link = nullptr;
}

void Transform::Changed() {
  ++version;
  isWorldValid = false;
  if (!listens) return;  // then no descendant listens either
  StopListening();
  for (MoveListener* listener = listeners; listener; listener = listener->next) listener->AtMoved();
  static std::vector<Transform*> toNotify;  // a stack for all levels of the recursion; the first to listen is notified first
  const size_t above = toNotify.size();
  for (Transform* below = firstListening; below; below = below->next) toNotify.push_back(below);
  while (toNotify.size() > above) {
    Transform* first = toNotify.back();
    toNotify.pop_back();
    first->Changed();
  }
}

void Transform::AddListener(MoveListener* listener) { listener->next = std::exchange(listeners, listener); }
void Transform::RemoveListener(MoveListener* listener) {
  MoveListener** at = &listeners;
  while (*at && *at != listener) at = &(*at)->next;
  if (*at) *at = std::exchange(listener->next, nullptr);
}
void Transform::Take(Transform& other) {
  localPosition = other.localPosition;
  localRotation = other.localRotation;
  localScale = other.localScale;
  listeners = std::exchange(other.listeners, nullptr);
  other.Changed();  // its children leave its list, and listen to this one from now on
}

// ---- world coordinates

const Matrix4& Transform::LocalToWorld() const {
  if (isWorldValid) return world;
  const Transform* above = Above();
  if (above) above->LocalToWorld();
  if (above && IsIdentity()) {
    world = above->world;
    worldRotation = above->worldRotation;
  } else {
    const glm::mat3 turn = glm::mat3_cast(localRotation);
    world = Matrix4(Vector4(turn[0] * localScale.x, 0), Vector4(turn[1] * localScale.y, 0), Vector4(turn[2] * localScale.z, 0),
        Vector4(localPosition, 1));
    if (above) world = above->world * world;
    worldRotation = above ? Normalized(above->worldRotation * localRotation) : localRotation;
  }
  Listen();
  isWorldValid = true;
  return world;
}

Vector3 Transform::LossyScale() const {
  const Transform* above = Above();
  return above ? above->LossyScale() * localScale : localScale;
}

static Vector3 Unscaled(Vector3 v, Vector3 scale) {  // a flat axis stays 0
  for (int i = 0; i < 3; ++i) v[i] = scale[i] ? v[i] / scale[i] : 0;
  return v;
}
Vector3 Transform::InverseTransformPoint(Vector3 p) const {
  if (const Transform* above = Above()) p = above->InverseTransformPoint(p);
  return IsIdentity() ? p : Unscaled(engine::Inverse(localRotation) * (p - localPosition), localScale);
}
Vector3 Transform::InverseTransformVector(Vector3 v) const {
  if (const Transform* above = Above()) v = above->InverseTransformVector(v);
  return IsIdentity() ? v : Unscaled(engine::Inverse(localRotation) * v, localScale);
}

void Transform::SetPosition(Vector3 to) {
  const Transform* above = Above();
  SetLocalPosition(above ? above->InverseTransformPoint(to) : to);
}
void Transform::SetRotation(Quaternion to) {
  const Transform* above = Above();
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
