#include "engine/physics/ContactNotifier.h"
#include "engine/physics/Conversions.h"
#include "engine/physics/MovingSolid.h"

namespace engine::physics {

// ---- during a step

void ContactNotifier::Record(Collider& a, Collider& b, const btManifoldPoint& point) {
  const Vector3 position = FromBt(point.getPositionWorldOnB());
  const Vector3 normal = FromBt(point.m_normalWorldOnB);
  RecordFor(a, b, {.position = position, .normal = normal});
  RecordFor(b, a, {.position = position, .normal = -normal});
}

static bool IsTriggerContact(const Collider& a, const Collider& b) { return a.IsTrigger() || b.IsTrigger(); }

void ContactNotifier::RecordFor(Collider& own, Collider& other, const ContactPoint& point) {
  const MovingSolid* solid = own.solid->moving;  // null if the collider is static
  SceneObject& colliderObject = *own.object;
  SceneObject& receiver = solid ? *solid->body.object : colliderObject;
  AddPoint(receiver, own, other, point);
  // A contact with a trigger is reported both to the object with the body and to the object with the collider.
  if (IsTriggerContact(own, other) && &receiver != &colliderObject) AddPoint(colliderObject, own, other, point);
}

static Vector3 VelocityBeforeContact(const MovingSolid* solid) { return solid ? FromBt(solid->velocityBefore) : Vector3Zero; }

void ContactNotifier::AddPoint(SceneObject& receiver, Collider& own, Collider& other, const ContactPoint& point) {
  ObjectContact& contact = FindOrAdd(receiver, other, IsTriggerContact(own, other));
  const bool isFirstPoint = !contact.isTouching;
  if (isFirstPoint) {  // replaces what an earlier step has recorded
    const MovingSolid* otherSolid = other.solid->moving;
    contact.isTouching = true;
    contact.own = &own;
    contact.otherBody = otherSolid ? &otherSolid->body : nullptr;
    contact.relativeVelocity = VelocityBeforeContact(otherSolid) - VelocityBeforeContact(own.solid->moving);
    contact.points.clear();
  }
  contact.points.push_back(point);
}

ContactNotifier::ObjectContact& ContactNotifier::FindOrAdd(SceneObject& receiver, Collider& other, bool isTrigger) {
  for (ObjectContact& contact : contacts)
    if (contact.receiver.Id() == receiver.Id() && contact.other.Id() == other.Id() && contact.isTrigger == isTrigger)
      return contact;
  return contacts.emplace_back(ObjectContact{.receiver = &receiver, .other = &other, .isTrigger = isTrigger});
}

// ---- after the step

static constexpr int maxMissedSteps = 2;  // steps without a touch that end a contact; a sliding body may miss one

void ContactNotifier::NotifyObjects() {
  for (ObjectContact& contact : contacts)
    if (contact.Exists()) Notify(contact, FinishStep(contact));
  std::erase_if(contacts, [](const ObjectContact& contact) { return !contact.Exists() || contact.missedSteps >= maxMissedSteps; });
}

// Returns true if Bullet has put the collider to sleep, which it does with all objects at rest.
bool ContactNotifier::IsAsleep(const Collider& collider) { return collider.solid && !collider.solid->object.isActive(); }

// Returns how the contact has changed in this step, and prepares it for the next step.
ContactNotifier::Change ContactNotifier::FinishStep(ObjectContact& contact) {
  const bool isTouching = std::exchange(contact.isTouching, false);
  if (isTouching) {
    contact.missedSteps = 0;
    const bool hadBegun = std::exchange(contact.hasBegun, true);
    return hadBegun ? Change::Stay : Change::Begin;
  }
  // Bullet reports no contacts between sleeping objects. They count as still touching.
  if (IsAsleep(*contact.own) && IsAsleep(*contact.other)) return Change::None;
  ++contact.missedSteps;
  if (contact.missedSteps < maxMissedSteps) return Change::None;
  contact.points.clear();
  return Change::End;
}

// Calls a callback of all components of an object.
template <auto Callback> static void Call(const SceneObject& object, const auto& argument) {
  std::vector<Ref<Component>> components;  // a copy, since a callback may add or destroy components
  for (const Owned<Component>& component : object.Components()) components.push_back(component.get());
  for (const Ref<Component>& component : components)
    if (component && component->IsEnabled()) Invoke<Callback>(component.Get(), argument);
}

void ContactNotifier::Notify(const ObjectContact& contact, Change change) {
  if (contact.isTrigger) {
    if (change == Change::Begin) Call<&Component::AtTriggerEnter>(*contact.receiver, contact.other);
    if (change == Change::End) Call<&Component::AtTriggerExit>(*contact.receiver, contact.other);
    return;
  }
  const Contact argument{
      .object = contact.otherBody ? contact.otherBody->object : contact.other->object,
      .collider = contact.other,
      .body = contact.otherBody,
      .points = contact.points,
      .relativeVelocity = contact.relativeVelocity,
  };
  switch (change) {
    case Change::None: break;
    case Change::Begin: return Call<&Component::AtContactBegin>(*contact.receiver, argument);
    case Change::Stay: return Call<&Component::AtContactStay>(*contact.receiver, argument);
    case Change::End: return Call<&Component::AtContactEnd>(*contact.receiver, argument);
  }
}

}  // namespace engine::physics
