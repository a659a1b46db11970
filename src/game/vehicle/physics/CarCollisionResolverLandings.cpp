// Effects of landings after jumps: sparks, sounds and camera shakes. The springs of the wheels catch the car. If its body hits the
// ground, too, the car's velocity changes.
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Ref, engine::Vector3;

namespace KovraEngine {

static constexpr float strengthPerFallSpeed = .1f;  // a fall at 10 m/s has the full strength of 1

void CarCollisionResolver::UpdateLandingTimes(float delta) {
  if (GameEngine::Instance()->IsCarEngineEnabled()) _initialSpawnBuffer += delta;
  if (handling->IsTouchingGround()) return;
  _airTimeCameraLandingBuffer += delta;
  _sparksLandingBuffer += delta;
}

// ---- landings on the wheels

// Called in each physics step in which a wheel touches the ground.
void CarCollisionResolver::RespondToWheelContact() {
  constexpr float minEffectAirTime = .15f, minShakeAirTime = .4f;  // s
  if (HasSettled()) {
    if (_sparksLandingBuffer > minEffectAirTime) ShowLanding();
    if (_airTimeCameraLandingBuffer > minShakeAirTime) ShakeOnLanding();
  }
  _airTimeCameraLandingBuffer = _sparksLandingBuffer = 0;
}

// Returns false while a car that was placed on the road is still dropping onto its wheels.
bool CarCollisionResolver::HasSettled() const {
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  return _initialSpawnBuffer > (level ? level->BufferInitialSparks : 0);
}

// Returns the strength of a landing on the wheels, from 0 to 1.
float CarCollisionResolver::LandingStrength(float timeInAir) const {
  constexpr float strengthPerAirTime = 1.25f;
  const float byTime = Clamp01(timeInAir * strengthPerAirTime);
  const float byFallSpeed = Clamp01(std::abs(handling->CachedVelocity().y * strengthPerFallSpeed));
  return std::max(byTime, byFallSpeed);
}

void CarCollisionResolver::ShowLanding() {
  constexpr float minSoundAirTime = .5f;  // s
  const float strength = LandingStrength(_sparksLandingBuffer);
  car->GroundReconnect(strength, /*playCollisionSound=*/_sparksLandingBuffer > minSoundAirTime);
  const auto isOnAsphalt = [&](int wheel) { return handling->WheelData()[wheel].SurfaceType == Kovra::RoadSurfaceType::Asphalt; };
  if (isOnAsphalt(rearLeft) || isOnAsphalt(rearRight)) car->SparksLanding(strength);
}

void CarCollisionResolver::ShakeOnLanding() {
  constexpr float noticeableShake = .1f, minShake = .2f;  // a shake above noticeableShake is raised to minShake
  const Ref<CarCamera> camera = CameraOfDriver();
  if (!camera) return;
  float shake = LandingStrength(_airTimeCameraLandingBuffer);
  if (shake > noticeableShake) shake = std::max(shake, minShake);
  camera->GroundSlam(shake * Clamp01(_airTimeCameraLandingBuffer));
}

// ---- landings on the car's body

// Returns the vertical velocity after the car's body has hit the ground. The collision changes it only a little, so that cars don't
// bounce; the springs of the wheels stop the rest of the fall. Example: a car that has fallen at 9 m/s still falls at 5.5 m/s.
// previous: before the collision; solved: what the physics engine has made of it.
static float VerticalVelocityAfterLanding(float previous, float solved) {
  constexpr float maxChange = 2.5f, additionalChangeWhileFalling = 1;  // m/s
  constexpr float hardFallVelocity = -10;                              // m/s; the springs can't stop a faster fall
  if (previous < hardFallVelocity) return solved;
  float velocity = previous;
  if (solved > previous) velocity += Clamp(solved - previous, 0, maxChange);
  if (previous < 0 && velocity < solved) velocity += Clamp(solved - velocity, 0, additionalChangeWhileFalling);
  return velocity;
}

// The car keeps its direction and spin, and loses a part of its fall.
void CarCollisionResolver::handleGroundPhysicsResponse() {
  constexpr float minAirTime = .1f;          // s; the body also touches the ground without a jump
  constexpr float softLandingAirTime = .2f;  // s in the air from which a landing shakes the camera; after 1.2 s, the shake is full
  const Vector3 cachedVelocity = handling->CachedVelocity();
  if (Ref<CarCamera> camera = CameraOfDriver(); camera && _airTimeCameraLandingBuffer > minAirTime) {
    const float weight = Clamp01(_airTimeCameraLandingBuffer - softLandingAirTime);
    camera->GroundSlam(std::abs(cachedVelocity.y * strengthPerFallSpeed * weight));
    _airTimeCameraLandingBuffer = 0;  // so that the wheels don't shake the camera again
  }
  handling->SetAngularVelocity(handling->CachedAngularVelocity());
  const float verticalVelocity = VerticalVelocityAfterLanding(cachedVelocity.y, carRB->Velocity().y);
  handling->SetVelocity({cachedVelocity.x, verticalVelocity, cachedVelocity.z});
}

}  // namespace KovraEngine
