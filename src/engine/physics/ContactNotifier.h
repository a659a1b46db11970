#pragma once
#include <vector>
#include "engine/physics/Bullet.h"
#include "engine/physics/Contact.h"

namespace engine::physics {

// Collects the contacts of a physics step, and then notifies the components of both objects. See Contact.h for the rules.
class ContactNotifier {
 public:
  // Records a contact point of the current step. The normal of `point` leads from b to a.
  void Record(Collider& a, Collider& b, const btManifoldPoint& point);
  // Calls AtContactBegin, AtTriggerEnter and so on. To be called after the step.
  void NotifyObjects();

 private:
  // A contact as one of the two objects sees it.
  struct ObjectContact {
    // There is one ObjectContact for each combination of these three.
    Ref<SceneObject> receiver;  // the object that is notified
    Ref<Collider> other;
    bool isTrigger;  // one of the two colliders is a trigger

    // From the last step in which the colliders touched
    Ref<Collider> own;
    Ref<RigidBody> otherBody;
    std::vector<ContactPoint> points;
    Vector3 relativeVelocity{0};

    bool isTouching = false;  // the colliders touch in the current step
    bool hasBegun = false;    // the receiver was notified of the beginning
    int missedSteps = 0;      // steps in a row without a touch

    bool Exists() const { return receiver && receiver->IsActive() && own && other; }
  };
  enum class Change { None, Begin, Stay, End };

  void RecordFor(Collider& own, Collider& other, const ContactPoint& point);
  void AddPoint(SceneObject& receiver, Collider& own, Collider& other, const ContactPoint& point);
  ObjectContact& FindOrAdd(SceneObject& receiver, Collider& other, bool isTrigger);
  static bool IsAsleep(const Collider& collider);
  static Change FinishStep(ObjectContact& contact);
  static void Notify(const ObjectContact& contact, Change change);

  std::vector<ObjectContact> contacts;
};

}  // namespace engine::physics
