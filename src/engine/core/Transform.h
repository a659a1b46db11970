#pragma once
#include <cstdint>
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

namespace engine {

// Is notified when a transform or one of its ancestors moves. Further moves aren't reported until the transform's world values are
// read again, or Listen is called.
class MoveListener {
 protected:
  ~MoveListener() = default;

 private:
  friend class Transform;
  virtual void AtMoved() = 0;  // should only set a flag
  MoveListener* next = nullptr;
};

// Position, rotation and scale of an object relative to its parent. Every object has one from the start: object->Transform().
// Angles are in degrees.
class Transform : public Component {
 public:
  Vector3 LocalPosition() const { return localPosition; }
  Quaternion LocalRotation() const { return localRotation; }
  Vector3 LocalEulerAngles() const { return ToEuler(localRotation); }
  Vector3 LocalScale() const { return localScale; }
  void SetLocalPosition(Vector3 to) {
    localPosition = to;
    InvalidateWorldPose();
  }
  void SetLocalRotation(Quaternion to) {
    localRotation = Normalized(to);
    InvalidateWorldPose();
  }
  void SetLocalEulerAngles(Vector3 to) { SetLocalRotation(Euler(to)); }
  void SetLocalScale(Vector3 to) {
    localScale = to;
    InvalidateWorldPose();
  }

  // In world coordinates
  Vector3 Position() const { return Vector3(LocalToWorld()[3]); }
  Quaternion Rotation() const {
    LocalToWorld();
    return worldRotation;
  }
  Vector3 EulerAngles() const { return ToEuler(Rotation()); }
  Vector3 LossyScale() const;  // the product of all scales: exact unless there are rotations between them
  void SetPosition(Vector3 to);
  void SetRotation(Quaternion to);
  void SetEulerAngles(Vector3 to) { SetRotation(Euler(to)); }
  void SetPositionAndRotation(Vector3 position, Quaternion rotation) {
    SetPosition(position);
    SetRotation(rotation);
  }

  Vector3 Right() const { return Rotation() * Vector3Right; }
  Vector3 Up() const { return Rotation() * Vector3Up; }
  Vector3 Forward() const { return Rotation() * Vector3Forward; }
  void SetForward(Vector3 to) { SetRotation(LookRotation(to)); }

  const Matrix4& LocalToWorld() const;
  Vector3 TransformPoint(Vector3 p) const { return Vector3(LocalToWorld() * Vector4(p, 1)); }
  Vector3 TransformVector(Vector3 v) const { return Vector3(LocalToWorld() * Vector4(v, 0)); }  // rotated and scaled
  Vector3 TransformDirection(Vector3 v) const { return Rotation() * v; }                        // rotated only
  Vector3 InverseTransformPoint(Vector3 p) const;
  Vector3 InverseTransformVector(Vector3 v) const;
  Vector3 InverseTransformDirection(Vector3 v) const { return engine::Inverse(Rotation()) * v; }

  void Translate(Vector3 offset) { SetPosition(Position() + TransformDirection(offset)); }  // along its own axes
  void Rotate(Vector3 angles) { SetLocalRotation(localRotation * Euler(angles)); }          // about its own axes
  void LookAt(Vector3 point, Vector3 up = Vector3Up);

  Ref<Transform> Parent() const;
  // A number that changes when the object or one of its ancestors moves. Read a world value before you remember this number:
  // otherwise a move of an ancestor may not change it.
  uint32_t Version() const { return version; }

  void Listen() const;  // asks for a notification of the next move, without reading the world values
  void AddListener(MoveListener* listener);
  void RemoveListener(MoveListener* listener);

  ~Transform() override;
  void Declare(Declaration& d) override;
  void AtLoaded() override { InvalidateWorldPose(); }

 protected:
  // Called after each move. Invalidates the cached world values of this object and its descendants, and notifies the listeners.
  virtual void InvalidateWorldPose();
  virtual void PreserveWorldPose(Transform* newParent);  // sets the local values that keep the world pose below a new parent
  virtual void AtNewParent() { InvalidateWorldPose(); }  // called after the parent has changed

 private:
  friend class SceneObject;
  friend class Scenes;
  void TakeOver(Transform& other);  // takes the pose and the listeners of the object's previous transform
  Transform* ParentTransform() const;
  bool IsIdentity() const;     // true if its pose is exactly its parent's
  void StopListening() const;  // leaves its parent's list of listening children

  Vector3 localPosition{0};
  Vector3 localScale{1};
  Quaternion localRotation{1, 0, 0, 0};
  mutable Matrix4 localToWorld{1};
  mutable Quaternion worldRotation{1, 0, 0, 0};
  mutable bool isWorldValid = false;  // the cached world values are valid; then its ancestors' are, too, and `isListening` is true
  mutable bool isListening = false;   // this Transform is in its parent's list of listeners; if so, its ancestors listen, too

  // The world values of most descendants of a moving object are never read. So each parent has a linked list of the children that
  // listen, and a move visits only these.
  mutable Transform* firstListeningChild = nullptr;  // first child in this object's list
  mutable Transform* nextListening = nullptr;        // next in the parent's list
  mutable Transform** previousLink = nullptr;        // the pointer in the parent's list that points to this object

  uint32_t version = 0;
  MoveListener* listeners = nullptr;
};

inline Ref<Transform> SceneObject::Transform() const { return transform; }
inline Vector3 PositionOf(const Component& component) { return component.object->Transform()->Position(); }

}  // namespace engine
