#include "game/race/setpieces/BlackHawkMissileOld.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Lines.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(BlackHawkMissileOld);

void BlackHawkMissileOld::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(IsHeatSeeking);
  FIELD(AutoExplodeWhenNearTargetPoint);
  FIELD(leadDistance);
  FIELD(seekerStrength);
  FIELD(shakemultiplier);
  OPTIONAL(missileTrail);
}

void BlackHawkMissileOld::EachFrame() {
  constexpr float armingDelay = .5f;  // s
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!player || !race || !race->Level()) return;
  const float dt = Timers::GameDT();
  Seek(*player);
  engine::Transform& transform = *object->Transform();
  transform.LookAt(targetPoint);
  transform.SetPosition(transform.Position() + transform.Forward() * (_speed * dt));
  if (AutoExplodeWhenNearTargetPoint && IsNearTarget()) return Explode();
  ShowTrail();
  _armedTimer += dt;
  if (_armedTimer > armingDelay && IsInGround()) Explode();
}

bool BlackHawkMissileOld::IsNearTarget() const {
  constexpr float margin = 1.1f;  // factor on the distance that the missile flies in a frame
  return engine::Distance(engine::PositionOf(*this), targetPoint) < _speed * margin * Timers::GameDT();
}

// Moves the target point towards a point below the road ahead of the player.
void BlackHawkMissileOld::Seek(const DriftCar& player) {
  constexpr float targetDepth = 10;   // m below the road
  constexpr float defaultDepth = 25;  // m below the car at which a road is assumed if there is none
  const Vector3 direction = engine::Normalized(player.Handling()->velocity());
  _latentPlayerVelocityNormal += (direction - _latentPlayerVelocityNormal) * Timers::Frac50();
  if (!IsHeatSeeking) return;
  Vector3 aimPoint = GameEngine::CarPosition();
  float groundHeight = 0;
  const bool hasGround = GameEngine::Instance()->Level()->TryGetGroundHeightAt(aimPoint, groundHeight, {.heightOffset = 2});
  aimPoint.y = hasGround ? groundHeight : aimPoint.y - defaultDepth;
  aimPoint += _latentPlayerVelocityNormal * leadDistance - Vector3(0, targetDepth, 0);
  targetPoint += (aimPoint - targetPoint) * std::min(Timers::Frac5() * seekerStrength, 1.f);
}

// Shows the missile's trail shortly after the launch, so that it doesn't begin inside the launcher.
void BlackHawkMissileOld::ShowTrail() {
  constexpr float delay = .1f;  // s
  if (!missileTrail || missileTrail->object->IsActive()) return;
  _trailTimer += Timers::GameDT();
  if (_trailTimer <= delay) return;
  missileTrail->object->SetActive(true);
  missileTrail->Clear();
}

// Returns true if the missile has reached the ground, or if there is no ground.
bool BlackHawkMissileOld::IsInGround() const {
  const Vector3 position = object->Transform()->Position();
  float groundHeight = 0;
  const bool hasGround = GameEngine::Instance()->Level()->TryGetGroundHeightAt(position, groundHeight, {.heightOffset = 5});
  return !hasGround || position.y <= groundHeight;
}

void BlackHawkMissileOld::Explode() {
  constexpr float shakeAmplitude = 2;
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (race && race->Camera()) race->Camera()->WallKnock(shakemultiplier * shakeAmplitude);
  object->DestroyAtFrameEnd();
}

}  // namespace KovraEngine
