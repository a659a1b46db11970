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

Transform* Transform::ParentTransform() const { return object->parent ? object->parent->transform : nullptr; }
Ref<Transform> Transform::Parent() const { return ParentTransform(); }

bool Transform::IsIdentity() const {
  return localPosition == Vector3Zero && localRotation == Quaternion(1, 0, 0, 0) && localScale == Vector3(1);
}

// ---- notification of moves
//
// A transform listens from when its world values are read until it next moves. Then it leaves its parent's list, and the next read
// adds it again. Meanwhile, further moves cost nothing. Since reading also reads all ancestors, these listen, too.
// The list is linked in both directions: `previousLink` points to the pointer that leads to this object, which is either the
// previous child's `nextListening` or the parent's `firstListeningChild`.

Transform::~Transform() {
  StopListening();
  while (firstListeningChild) firstListeningChild->StopListening();
}

void Transform::Listen() const {
  if (isListening) return;
  isListening = true;
  const Transform* parent = ParentTransform();
  if (!parent) return;
  parent->Listen();
  nextListening = parent->firstListeningChild;
  previousLink = &parent->firstListeningChild;
  if (nextListening) nextListening->previousLink = &nextListening;
  parent->firstListeningChild = const_cast<Transform*>(this);
}

void Transform::StopListening() const {
  isListening = false;
  if (!previousLink) return;
  *previousLink = nextListening;
  if (nextListening) nextListening->previousLink = previousLink;
  nextListening = nullptr;
  previousLink = nullptr;
}

// Increases the version even if the transform doesn't listen: its own moves always count, unlike those of its ancestors.
void Transform::InvalidateWorldPose() {
  ++version;
  isWorldValid = false;
  if (!isListening) return;  // then no descendant listens either: reading a transform also reads its ancestors
  StopListening();
  for (MoveListener* listener = listeners; listener; listener = listener->next) listener->AtMoved();
  // Each child leaves the list of listening children when it is notified, so the loop needs a copy of the list. All levels of the
  // recursion share one vector for their copies, which saves an allocation for each move; that of this level begins at stackBase.
  static std::vector<Transform*> toNotify;
  const size_t stackBase = toNotify.size();
  for (Transform* child = firstListeningChild; child; child = child->nextListening) toNotify.push_back(child);
  while (toNotify.size() > stackBase) {
    Transform* child = toNotify.back();
    toNotify.pop_back();
    child->InvalidateWorldPose();
  }
}

void Transform::AddListener(MoveListener* listener) {
  listener->next = listeners;
  listeners = listener;
}

void Transform::RemoveListener(MoveListener* listener) {
  MoveListener** link = &listeners;
  while (*link && *link != listener) link = &(*link)->next;
  if (!*link) return;
  *link = listener->next;
  listener->next = nullptr;
}

// Called when a subclass, such as RectTransform, replaces the object's plain Transform.
void Transform::TakeOver(Transform& other) {
  localPosition = other.localPosition;
  localRotation = other.localRotation;
  localScale = other.localScale;
  listeners = std::exchange(other.listeners, nullptr);
  other.InvalidateWorldPose();  // the children of `other` join this transform's list when they are next read
}

// ---- world coordinates

const Matrix4& Transform::LocalToWorld() const {
  if (isWorldValid) return localToWorld;
  const Transform* parent = ParentTransform();
  if (parent) parent->LocalToWorld();
  if (parent && IsIdentity()) {
    localToWorld = parent->localToWorld;
    worldRotation = parent->worldRotation;
  } else {
    const glm::mat3 rotation = glm::mat3_cast(localRotation);
    localToWorld = Matrix4(Vector4(rotation[0] * localScale.x, 0), Vector4(rotation[1] * localScale.y, 0),
        Vector4(rotation[2] * localScale.z, 0), Vector4(localPosition, 1));
    if (parent) localToWorld = parent->localToWorld * localToWorld;
    worldRotation = parent ? Normalized(parent->worldRotation * localRotation) : localRotation;
  }
  Listen();
  isWorldValid = true;
  return localToWorld;
}

Vector3 Transform::LossyScale() const {
  const Transform* parent = ParentTransform();
  return parent ? parent->LossyScale() * localScale : localScale;
}

static Vector3 Unscaled(Vector3 v, Vector3 scale) {  // an axis with scale 0 gives 0
  for (int i = 0; i < 3; ++i) v[i] = scale[i] ? v[i] / scale[i] : 0;
  return v;
}

Vector3 Transform::InverseTransformPoint(Vector3 p) const {
  if (const Transform* parent = ParentTransform()) p = parent->InverseTransformPoint(p);
  return IsIdentity() ? p : Unscaled(engine::Inverse(localRotation) * (p - localPosition), localScale);
}

Vector3 Transform::InverseTransformVector(Vector3 v) const {
  if (const Transform* parent = ParentTransform()) v = parent->InverseTransformVector(v);
  return IsIdentity() ? v : Unscaled(engine::Inverse(localRotation) * v, localScale);
}

void Transform::SetPosition(Vector3 to) {
  const Transform* parent = ParentTransform();
  SetLocalPosition(parent ? parent->InverseTransformPoint(to) : to);
}

void Transform::SetRotation(Quaternion to) {
  const Transform* parent = ParentTransform();
  SetLocalRotation(parent ? engine::Inverse(parent->Rotation()) * to : to);
}

void Transform::PreserveWorldPose(Transform* newParent) {
  const Vector3 position = Position(), scale = LossyScale();
  const Quaternion rotation = Rotation();
  localPosition = newParent ? newParent->InverseTransformPoint(position) : position;
  localRotation = newParent ? engine::Inverse(newParent->Rotation()) * rotation : rotation;
  localScale = newParent ? Unscaled(scale, newParent->LossyScale()) : scale;
  // The cached world values stay unchanged until AtNewParent invalidates them.
}

void Transform::LookAt(Vector3 point, Vector3 up) {
  if (point != Position()) SetRotation(LookRotation(point - Position(), up));
}

}  // namespace engine
