/*
 * Each step, places the rival in the player's frame, predicts whether the two will overlap, and if
 * so adds sideways speed to the rival alone, provided that no wall is near on that side.
 */
#include "game/race/opponents/GivesWay.h"
#include "core/Layers.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Vector3;

namespace KovraEngine {

REGISTER(GivesWay);

static constexpr float width = 2.15f, length = 5;  // m from one car's middle to the other's, side by side and nose to tail

// A wall would stop it half way.
static bool HasRoom(const engine::Transform& car, float side) {
  const Vector3 from = car.Position() + engine::Vector3Up * .7f;
  return !engine::Physics::Linecast(from, from + car.Right() * (side * (width + 1)), LayerMasks::EngineWall);
}

void GivesWay::EachStep() {
  constexpr float foresees = .5f;  // s
  constexpr float quickest = 5;    // m/s
  const engine::Ref<DriftCar> car = object->Get<DriftCar>(), player = GameEngine::PlayerCar();
  if (!car || !player || car->AllowCollisions() || car->IsReplayMode() || car->IsDead()) return;
  const engine::Transform &own = *object->Transform(), &other = *player->object->Transform();
  const Vector3 off = other.InverseTransformPoint(own.Position());
  const float drifts = (off.x - std::exchange(aside, off.x)) / engine::Clock::delta;  // m/s, as the player sees it
  const Vector3 way = car->Handling()->velocity();
  // Positive while the gap shrinks, whichever car is in front; at 10 m/s, the rival reacts from 10
  // m instead of 5.
  const float closing = engine::Dot(player->Handling()->velocity() - way, other.Forward()) * (off.z > 0 ? 1 : -1);
  const bool isInWay =
      std::abs(off.z) < length + std::max(closing, 0.f) * foresees && std::abs(off.x) < width && std::abs(off.y) < 2;
  const float side = off.x > 0 ? 1.f : -1.f;
  if (!isInWay || !HasRoom(own, side)) return;
  // Full speed until .5 m before the cars are clear of each other, then less: 1.9 m off centre
  // asks for 2.5 m/s. Sideways speed that the rival already has is subtracted, so that it doesn't
  // add up step after step.
  const float wanted = quickest * std::min((width - std::abs(off.x)) * 2, 1.f), missing = wanted - drifts * side;
  if (missing > 0) car->Handling()->SetVelocity(way + other.Right() * (side * std::min(missing, quickest)));
}

}  // namespace KovraEngine
