// The functions of Solver that notify objects of their contacts.
#include "engine/physics/Solver.h"

namespace engine::physics {

bool Solver::CanCollide(const Collider& a, const Collider& b) {
  const uint32_t mask = Get().collisionMask[a.object->layer & 31];
  return HasLayer(mask, b.object->layer) && std::ranges::find(a.ignoredColliders, b.Id()) == a.ignoredColliders.end();
}

bool Solver::IsDynamic(const Collider& c) { return c.solid && c.solid->moving && c.solid->moving->IsDynamic(); }

// ---- recording during a step

Touch& Solver::FindOrAddTouch(SceneObject& receiver, Collider& other, bool isTrigger) {
  for (Touch& touch : touches)
    if (touch.receiver.Id() == receiver.Id() && touch.other.Id() == other.Id() && touch.isTrigger == isTrigger) return touch;
  touches.push_back({&receiver, &other, isTrigger});
  return touches.back();
}

static Vector3 VelocityBeforeContact(const MovingSolid* body) { return body ? FromBt(body->velocityBefore) : Vector3Zero; }

void Solver::RecordFor(SceneObject& receiver, const TouchSide& side, const btManifoldPoint& point, bool isTrigger) {
  Touch& touch = FindOrAddTouch(receiver, side.other, isTrigger);
  const MovingSolid *ownBody = side.own.solid->moving, *otherBody = side.other.solid->moving;
  if (!touch.isTouching) {
    touch.isTouching = true;
    touch.own = &side.own;
    touch.otherBody = otherBody ? &otherBody->body : nullptr;
    touch.relativeVelocity = VelocityBeforeContact(otherBody) - VelocityBeforeContact(ownBody);
    touch.points.clear();
  }
  touch.points.push_back(
      {.position = FromBt(point.getPositionWorldOnB()), .normal = FromBt(point.m_normalWorldOnB) * side.normalSign});
}

void Solver::Record(Collider& a, Collider& b, const btManifoldPoint& point, bool isTrigger) {
  // The recorded normal points from b to a.
  for (const TouchSide& side : {TouchSide{a, b, /*normalSign=*/1}, TouchSide{b, a, /*normalSign=*/-1}}) {
    SceneObject* colliderObject = side.own.object;
    SceneObject* receiver = side.own.solid->moving ? side.own.solid->moving->body.object : colliderObject;
    RecordFor(*receiver, side, point, isTrigger);
    // A contact with a trigger is reported both to the object with the body and to the object with the collider.
    if (isTrigger && receiver != colliderObject) RecordFor(*colliderObject, side, point, isTrigger);
  }
}

// ---- notification after the step

// Callback: a member function of Component.
template <auto Callback> void Solver::Notify(const Touch& touch, const auto& argument) {
  listeners.clear();  // a copy, since a callback may add or destroy components
  for (auto& component : touch.receiver->Components()) listeners.push_back(component.get());
  for (auto& listener : listeners)
    if (listener && listener->IsEnabled()) Invoke<Callback>(listener.Get(), argument);
}

void Solver::Dispatch() {
  constexpr int maxMissedSteps = 2;  // steps without contact until it counts as ended: a sliding body occasionally misses one
  const auto exists = [](const Touch& t) { return t.receiver && t.own && t.other && t.receiver->IsActive(); };
  const auto isAsleep = [](const Collider& c) { return c.solid && !c.solid->object.isActive(); };
  for (Touch& touch : touches) {
    if (!exists(touch)) continue;
    const bool isTouching = touch.isTouching;
    const bool begins = isTouching && !touch.hasBegun;
    touch.isTouching = false;  // the next step sets it again if the colliders still touch
    if (isTouching) {
      touch.hasBegun = true;
      touch.missedSteps = 0;
    } else {
      if (isAsleep(*touch.own) && isAsleep(*touch.other)) continue;  // sleeping pairs aren't checked
      ++touch.missedSteps;
      if (touch.missedSteps < maxMissedSteps) continue;
      touch.points.clear();
    }

    if (touch.isTrigger) {
      if (begins) Notify<&Component::AtTriggerEnter>(touch, touch.other);
      else if (!isTouching) Notify<&Component::AtTriggerExit>(touch, touch.other);
      continue;
    }
    const Contact contact{
        .object = touch.otherBody ? touch.otherBody->object : touch.other->object,
        .collider = touch.other,
        .body = touch.otherBody,
        .points = touch.points,
        .relativeVelocity = touch.relativeVelocity,
    };
    if (begins) Notify<&Component::AtContactBegin>(touch, contact);
    else if (isTouching) Notify<&Component::AtContactStay>(touch, contact);
    else Notify<&Component::AtContactEnd>(touch, contact);
  }
  std::erase_if(touches, [&](const Touch& t) { return !exists(t) || t.missedSteps >= maxMissedSteps; });
}

}  // namespace engine::physics
