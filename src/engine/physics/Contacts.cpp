#include "engine/physics/Solver.h"

namespace engine::physics {

bool Solver::CanCollide(const Collider& a, const Collider& b) {
  return Get().collisionMask[a.object->layer & 31] >> (b.object->layer & 31) & 1 &&
      (a.ignored.empty() || std::find(a.ignored.begin(), a.ignored.end(), b.Id()) == a.ignored.end());
}

bool Solver::IsDynamic(const Collider& c) { return c.solid && c.solid->moving && c.solid->moving->IsDynamic(); }

// ---- recording during a step

Touch& Solver::TouchOf(SceneObject& receiver, Collider& other, bool trigger) {
  for (Touch& touch : touches)
    if (touch.receiver.Id() == receiver.Id() && touch.other.Id() == other.Id() && touch.trigger == trigger) return touch;
  touches.push_back({&receiver, &other, trigger});
  return touches.back();
}

void Solver::Record(Collider& a, Collider& b, const btManifoldPoint& point, bool trigger) {
  const auto record = [&](SceneObject& receiver, Collider& own, Collider& other, float side) {
    Touch& touch = TouchOf(receiver, other, trigger);
    const MovingSolid *me = own.solid->moving, *body = other.solid->moving;
    if (!std::exchange(touch.now, true)) {
      touch.own = &own;
      touch.body = body ? &body->body : nullptr;
      touch.relativeVelocity =
          (body ? FromBt(body->velocityBefore) : Vector3Zero) - (me ? FromBt(me->velocityBefore) : Vector3Zero);
      touch.points.clear();
    }
    touch.points.push_back({FromBt(point.getPositionWorldOnB()), FromBt(point.m_normalWorldOnB) * side});
  };
  const auto recordFor = [&](Collider& own, Collider& other, float side) {
    SceneObject* body = own.solid->moving ? own.solid->moving->body.object : own.object;
    record(*body, own, other, side);
    if (trigger && body != own.object) record(*own.object, own, other, side);
  };
  recordFor(a, b, 1);
  recordFor(b, a, -1);
}

// ---- notification after the step

template <auto Callback> void Solver::Notify(const Touch& touch, const auto& what) {
  listeners.clear();  // a copy, since a callback may add or destroy components
  for (auto& component : touch.receiver->Components()) listeners.push_back(component.get());
  for (auto& listener : listeners)
    if (listener && listener->IsEnabled()) Tell<Callback>(listener.Get(), what);
}

void Solver::Dispatch() {
  constexpr int last = 2;  // steps without contact until it counts as ended: a sliding body occasionally misses one
  const auto exists = [](const Touch& t) { return t.receiver && t.own && t.other && t.receiver->IsActive(); };
  const auto sleeps = [](const Collider& c) { return c.solid && !c.solid->object.isActive(); };
  for (Touch& touch : touches) {
    if (!exists(touch)) continue;
    const bool now = std::exchange(touch.now, false), begins = now && !std::exchange(touch.begun, true);
    if (now) touch.missed = 0;
    else if (sleeps(*touch.own) && sleeps(*touch.other)) continue;  // sleeping pairs aren't checked
    else if (++touch.missed < last) continue;
    else touch.points.clear();

    if (touch.trigger) {
      if (begins) Notify<&Component::AtTriggerEnter>(touch, touch.other);
      else if (!now) Notify<&Component::AtTriggerExit>(touch, touch.other);
      continue;
    }
    const Contact contact{
        touch.body ? touch.body->object : touch.other->object, touch.other, touch.body, touch.points, touch.relativeVelocity};
    if (begins) Notify<&Component::AtContactBegin>(touch, contact);
    else if (now) Notify<&Component::AtContactStay>(touch, contact);
    else Notify<&Component::AtContactEnd>(touch, contact);
  }
  std::erase_if(touches, [&](const Touch& t) { return !exists(t) || t.missed >= last; });
}

}  // namespace engine::physics
