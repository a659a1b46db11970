#pragma once
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"

namespace engine {

// Hears of the first move of a transform, or of one above it, after each time that its world values were read or it was
// asked to Listen.
class MoveListener {
 protected:
  ~MoveListener() = default;

 private:
  friend class Transform;
  virtual void AtMoved() = 0;  // takes note; no more
  MoveListener* next = nullptr;
};

// Where an object stands, relative to the one above it. Every object has one from the start: object->Transform().
class Transform : public Component {
 public:
  Vector3 LocalPosition() const { return localPosition; }
  Quaternion LocalRotation() const { return localRotation; }
  Vector3 LocalEulerAngles() const { return ToEuler(localRotation); }
  Vector3 LocalScale() const { return localScale; }
  void SetLocalPosition(Vector3 to) {
    localPosition = to;
    Changed();
  }
  void SetLocalRotation(Quaternion to) {
    localRotation = Normalized(to);
    Changed();
  }
  void SetLocalEulerAngles(Vector3 to) { SetLocalRotation(Euler(to)); }
  void SetLocalScale(Vector3 to) {
    localScale = to;
    Changed();
  }

  // In the world
  Vector3 Position() const { return Vector3(LocalToWorld()[3]); }
  Quaternion Rotation() const {
    LocalToWorld();
    return worldRotation;
  }
  Vector3 EulerAngles() const { return ToEuler(Rotation()); }
  Vector3 LossyScale() const;  // the product of all scales: exact while nothing between is turned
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
  Vector3 TransformVector(Vector3 v) const { return Vector3(LocalToWorld() * Vector4(v, 0)); }  // turned and scaled
  Vector3 TransformDirection(Vector3 v) const { return Rotation() * v; }                        // turned only
  Vector3 InverseTransformPoint(Vector3 p) const;
  Vector3 InverseTransformVector(Vector3 v) const;
  Vector3 InverseTransformDirection(Vector3 v) const { return engine::Inverse(Rotation()) * v; }

  void Translate(Vector3 way) { SetPosition(Position() + TransformDirection(way)); }  // along its own axes
  void Rotate(Vector3 angles) { SetLocalRotation(localRotation * Euler(angles)); }    // about its own axes
  void LookAt(Vector3 point, Vector3 up = Vector3Up);

  Ref<Transform> Parent() const;
  uint32_t Version() const { return version; }  // another number after each move, of those above too, once the last was read

  void Listen() const;  // its listeners hear of the next move
  void AddListener(MoveListener* listener);
  void RemoveListener(MoveListener* listener);

  ~Transform() override;
  void Declare(Declaration& d) override;
  void AtLoaded() override { Changed(); }

 protected:
  virtual void Changed();                    // forgets the world's values, here and below
  virtual void MoveBelow(Transform* above);  // values under which it will stand there as it stands now
  virtual void Placed() { Changed(); }       // it stands below another one now

 private:
  friend class SceneObject;
  friend class Scenes;
  void Take(Transform& other);  // stands in its place
  Transform* Above() const;
  bool IsPlain() const;  // stands exactly where the one above it does
  void Leave() const;    // the list that it listens in

  Vector3 localPosition{0}, localScale{1};
  Quaternion localRotation{1, 0, 0, 0};
  mutable Matrix4 world{1};
  mutable Quaternion worldRotation{1, 0, 0, 0};
  mutable bool known = false;    // the world's values hold; then so do those above, and it listens
  mutable bool listens = false;  // as do those above

  // Most of what stands below a moved object was never asked where it is. So those that listen stand in a list of the one
  // above, and a move visits nobody else.
  mutable Transform* listening = nullptr;  // the first below this one
  mutable Transform* next = nullptr;       // in the list of the one above,
  mutable Transform** link = nullptr;      // and what points to this one there

  uint32_t version = 0;
  MoveListener* listeners = nullptr;
};

inline Ref<Transform> SceneObject::Transform() const { return transform; }
inline Vector3 PlaceOf(const Component& part) { return part.object->Transform()->Position(); }

}  // namespace engine
