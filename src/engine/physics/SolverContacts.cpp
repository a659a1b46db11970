// The functions of Solver that notify objects of their contacts.
#include "engine/physics/Solver.h"

namespace engine::physics {

bool Solver::CanCollide(const Collider& a, const Collider& b) {
  const uint32_t mask = Get().collisionMask[a.object->layer & 31];
  return HasLayer(mask, b.object->layer) && std::ranges::find(a.ignoredColliders, b.Id()) == a.ignoredColliders.end();
}

bool Solver::IsDynamic(const Collider& c) { return c.solid && c.solid->moving && c.solid->moving->IsDynamic(); }

// ---- recording during a step

ContactRecord& Solver::FindOrAddRecord(SceneObject& receiver, Collider& other, bool isTrigger) {
  for (ContactRecord& record : contacts)
    if (record.receiver.Id() == receiver.Id() && record.other.Id() == other.Id() && record.isTrigger == isTrigger) return record;
  contacts.push_back({&receiver, &other, isTrigger});
  return contacts.back();
}

static Vector3 VelocityBeforeContact(const MovingSolid* body) { return body ? FromBt(body->velocityBefore) : Vector3Zero; }

void Solver::RecordFor(SceneObject& receiver, const ContactSide& side, const btManifoldPoint& point, bool isTrigger) {
  ContactRecord& record = FindOrAddRecord(receiver, side.other, isTrigger);
  const MovingSolid *ownBody = side.own.solid->moving, *otherBody = side.other.solid->moving;
  const bool isFirstPoint = !record.isTouching;  // the first point replaces what the last step recorded
  if (isFirstPoint) {
    record.isTouching = true;
    record.own = &side.own;
    record.otherBody = otherBody ? &otherBody->body : nullptr;
    record.relativeVelocity = VelocityBeforeContact(otherBody) - VelocityBeforeContact(ownBody);
    record.points.clear();
  }
  record.points.push_back(
      {.position = FromBt(point.getPositionWorldOnB()), .normal = FromBt(point.m_normalWorldOnB) * side.normalSign});
}

void Solver::Record(Collider& a, Collider& b, const btManifoldPoint& point, bool isTrigger) {
  // The recorded normal points from b to a.
  for (const ContactSide& side : {ContactSide{a, b, /*normalSign=*/1}, ContactSide{b, a, /*normalSign=*/-1}}) {
    SceneObject* colliderObject = side.own.object;
    SceneObject* receiver = side.own.solid->moving ? side.own.solid->moving->body.object : colliderObject;
    RecordFor(*receiver, side, point, isTrigger);
    // A contact with a trigger is reported both to the object with the body and to the object with the collider.
    if (isTrigger && receiver != colliderObject) RecordFor(*colliderObject, side, point, isTrigger);
  }
}

// ---- notification after the step

// Callback: a member function of Component.
template <auto Callback> void Solver::Notify(const ContactRecord& record, const auto& argument) {
  listeners.clear();
  // A copy, since a callback may add or destroy components.
  for (auto& component : record.receiver->Components()) listeners.push_back(component.get());
  for (auto& listener : listeners)
    if (listener && listener->IsEnabled()) Invoke<Callback>(listener.Get(), argument);
}

void Solver::Dispatch() {
  constexpr int maxMissedSteps = 2;  // steps without contact until it counts as ended: a sliding body occasionally misses one
  const auto exists = [](const ContactRecord& r) { return r.receiver && r.own && r.other && r.receiver->IsActive(); };
  // The library puts bodies at rest to sleep.
  const auto isAsleep = [](const Collider& c) { return c.solid && !c.solid->object.isActive(); };
  for (ContactRecord& record : contacts) {
    if (!exists(record)) continue;
    const bool isTouching = record.isTouching;
    const bool begins = isTouching && !record.hasBegun;
    record.isTouching = false;  // the next step sets it again if the colliders still touch
    if (isTouching) {
      record.hasBegun = true;
      record.missedSteps = 0;
    } else {
      // The library reports no contacts between sleeping objects. They count as still touching.
      if (isAsleep(*record.own) && isAsleep(*record.other)) continue;
      ++record.missedSteps;
      if (record.missedSteps < maxMissedSteps) continue;
      record.points.clear();
    }

    if (record.isTrigger) {
      if (begins) Notify<&Component::AtTriggerEnter>(record, record.other);
      else if (!isTouching) Notify<&Component::AtTriggerExit>(record, record.other);
      continue;
    }
    const Contact contact{
        .object = record.otherBody ? record.otherBody->object : record.other->object,
        .collider = record.other,
        .body = record.otherBody,
        .points = record.points,
        .relativeVelocity = record.relativeVelocity,
    };
    if (begins) Notify<&Component::AtContactBegin>(record, contact);
    else if (isTouching) Notify<&Component::AtContactStay>(record, contact);
    else Notify<&Component::AtContactEnd>(record, contact);
  }
  std::erase_if(contacts, [&](const ContactRecord& r) { return !exists(r) || r.missedSteps >= maxMissedSteps; });
}

}  // namespace engine::physics
