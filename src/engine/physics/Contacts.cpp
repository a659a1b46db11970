/*
 * Decides which colliders may collide, and turns the contact points of a step into callbacks on
 * components. Record files each point under a Touch for either side, and Dispatch then compares
 * this with earlier steps to tell a beginning from a continued or ended contact. Both share
 * `touches`, which outlasts the step, so Dispatch must run after the step's last Record.
 */
#include "engine/physics/Solver.h"

namespace engine::physics {

// The row of a's layer has a bit for b's layer: for layers 3 and 5, this reads bit 5 of
// collisionMask[3]. Masking with 31 keeps the index and the shift below 32.
bool Solver::CanCollide(const Collider& a, const Collider& b) {
  return Get().collisionMask[a.object->layer & 31] >> (b.object->layer & 31) & 1 &&
      (a.ignoredColliders.empty() ||
          std::find(a.ignoredColliders.begin(), a.ignoredColliders.end(), b.Id()) == a.ignoredColliders.end());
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

void Solver::Record(Collider& a, Collider& b, const btManifoldPoint& point, bool isTrigger) {
  const auto record = [&](SceneObject& receiver, Collider& own, Collider& other, float sign) {
    Touch& touch = FindOrAddTouch(receiver, other, isTrigger);
    const MovingSolid *ownBody = own.solid->moving, *otherBody = other.solid->moving;
    // The first point of a step replaces the data of the previous one; further points are only
    // appended.
    if (!touch.isTouching) {
      touch.isTouching = true;
      touch.own = &own;
      touch.otherBody = otherBody ? &otherBody->body : nullptr;
      // If the other body moves at 3 m/s along x and this one at 5, the result is -2. A static
      // collider counts as 0.
      touch.relativeVelocity = VelocityBeforeContact(otherBody) - VelocityBeforeContact(ownBody);
      touch.points.clear();
    }
    touch.points.push_back({FromBt(point.getPositionWorldOnB()), FromBt(point.m_normalWorldOnB) * sign});
  };
  const auto recordFor = [&](Collider& own, Collider& other, float sign) {
    SceneObject* receiver = own.solid->moving ? own.solid->moving->body.object : own.object;
    record(*receiver, own, other, sign);
    // Without the comparison, a collider beside its own body would get each point twice.
    if (isTrigger && receiver != own.object) record(*own.object, own, other, sign);
  };
  recordFor(a, b, /*sign=*/1);  // the recorded normal points from b to a
  recordFor(b, a, /*sign=*/-1);
}

// ---- notification after the step

template <auto Callback> void Solver::Notify(const Touch& touch, const auto& argument) {
  listeners.clear();  // a copy, since a callback may add or destroy components
  for (auto& component : touch.receiver->Components()) listeners.push_back(component.get());
  // An earlier callback may have destroyed or disabled a component in the list, so each is checked
  // just before its call.
  for (auto& listener : listeners)
    if (listener && listener->IsEnabled()) Invoke<Callback>(listener.Get(), argument);
}

void Solver::Dispatch() {
  constexpr int maxMissedSteps = 2;  // steps without contact until it counts as ended: a sliding body occasionally misses one
  const auto exists = [](const Touch& t) { return t.receiver && t.own && t.other && t.receiver->IsActive(); };
  const auto isAsleep = [](const Collider& c) { return c.solid && !c.solid->object.isActive(); };
  for (Touch& touch : touches) {
    if (!exists(touch)) continue;
    const bool isTouching = touch.isTouching, begins = isTouching && !touch.hasBegun;
    touch.isTouching = false;  // until the next step records it again
    if (isTouching) {
      touch.hasBegun = true;
      touch.missedSteps = 0;
    } else {
      if (isAsleep(*touch.own) && isAsleep(*touch.other)) continue;  // sleeping pairs aren't checked
      ++touch.missedSteps;
      // The first missed step passes silently and the second ends the contact. A touch in between
      // resets the count.
      if (touch.missedSteps < maxMissedSteps) continue;
      touch.points.clear();
    }

    // A trigger that is still being touched matches neither branch, so it causes no call.
    if (touch.isTrigger) {
      if (begins) Notify<&Component::AtTriggerEnter>(touch, touch.other);
      else if (!isTouching) Notify<&Component::AtTriggerExit>(touch, touch.other);
      continue;
    }
    const Contact contact{touch.otherBody ? touch.otherBody->object : touch.other->object, touch.other, touch.otherBody,
        touch.points, touch.relativeVelocity};
    if (begins) Notify<&Component::AtContactBegin>(touch, contact);
    else if (isTouching) Notify<&Component::AtContactStay>(touch, contact);
    else Notify<&Component::AtContactEnd>(touch, contact);
  }
  // Runs after the loop, since erasing would disturb the iteration. Touches of inactive receivers
  // go too, so a later contact begins anew.
  std::erase_if(touches, [&](const Touch& t) { return !exists(t) || t.missedSteps >= maxMissedSteps; });
}

}  // namespace engine::physics
