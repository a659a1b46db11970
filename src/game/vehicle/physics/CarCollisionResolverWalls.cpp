#include "core/DzMath.h"
#include "game/audio/CarAudio.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/CarDamageProcessor.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Contact, engine::Dot, engine::Normalized, engine::Ref, engine::Vector3;

namespace KovraEngine {

// Constants named gearLoss reduce the gear speed (0.1 to 1), which rises while the car drives straight, and increases its thrust.
// Those named shake are passed to CarCamera, whose functions have different scales.

// ---- walls

// Responds to contact with a wall. The first contact counts as a crash, a continuing one as a scrape. If a scrape changes the speed
// strongly, it is another crash.
void CarCollisionResolver::handleWallPhysicsResponse(const Contact& contact, ContactPhase phase) {
  constexpr float crashSpeedChangeSquared = 400;  // (20 m/s)²
  constexpr float maxDirectionChange = .8f;
  constexpr float minAngleFactor = .05f, maxAngleFactor = 1.5f;
  const Vector3 point = contact.points[0].position;
  const Vector3 velocity = carRB->Velocity(), cachedVelocity = handling->CachedVelocity();
  // Angle by which the collision has turned the velocity
  const float angle =
      std::abs(DzMath::getShortestAngleDiff(DzMath::Heading(handling->VelDirectionCached()), DzMath::Heading(velocity)));
  const WallImpact impact{
      .speed = Clamp(engine::Magnitude(contact.relativeVelocity), minImpact, maxImpact),
      .directionChange = Clamp(angle / DzMath::R180, 0, maxDirectionChange),
      .angleFactor = Clamp(angle / DzMath::R90, minAngleFactor, maxAngleFactor),
      .speedFactor = engine::SqrMagnitude(DzMath::Horizontal(cachedVelocity - velocity)) / crashSpeedChangeSquared,
  };
  const bool isScrape = phase == ContactPhase::Stay && impact.speedFactor <= 1;

  WallGrind(GrindStrength(impact), point);
  if (car->Audio() && car->IsPlayer) car->Audio()->WallKnock(impact.Severity(), point);
  if (isScrape) {
    SteerOffWall(point);
    ScrapeWall(impact);
  } else {
    UpdateWallCrashRate();
    CrashIntoWall(impact, point);
  }
  DampSpin();
  // Hitting a wall never lifts the car. In the air, the car keeps falling as before. On the ground, the previous fall velocity
  // would press the car down and stop it.
  const float fallVelocity = handling->IsTouchingGround() ? 0 : cachedVelocity.y;
  handling->SetVelocity({velocity.x, std::min({fallVelocity, 0.f, velocity.y}), velocity.z});
}

void CarCollisionResolver::ScrapeWall(const WallImpact& impact) {
  constexpr float regainableSpeed = .95f, regainableSpeedOfMuscle = .999f;  // shares of the present speed
  constexpr float gearLoss = .01f, gearLossOfMuscle = .005f;                // for a full reversal of the direction
  handling->LimitStraightLineSpeed(IsMuscle() ? regainableSpeedOfMuscle : regainableSpeed);
  handling->ReduceGearSpeed(impact.directionChange * (IsMuscle() ? gearLossOfMuscle : gearLoss));
}

void CarCollisionResolver::CrashIntoWall(const WallImpact& impact, Vector3 point) {
  constexpr float regainableSpeed = .9f, regainableSpeedOfMuscle = .995f;  // shares of the present speed
  handling->LimitStraightLineSpeed(IsMuscle() ? regainableSpeedOfMuscle : regainableSpeed);
  damageProcessor->processWallDamage(impact.angleFactor, impact.speedFactor);

  // Unlike grinding and landings, a crash also shakes a camera that only watches the car.
  constexpr float shake = 2.75f;
  if (Ref<CarCamera> camera = GameEngine::Instance()->Camera(); camera && camera->cameraSubject == car)
    camera->WallKnock(impact.directionChange * impact.Severity() * handling->CurrentSpeedRatio() * shake);
  car->SparksHitCollision(impact.speed, point);
  handling->ReduceSteerControl(impact.speed / maxImpact);

  // The two losses are applied separately, since each is limited to the gear speed that is left.
  constexpr float gearLossBySpeed = .4f;  // for an impact of maxImpact
  constexpr float gearLossByTurn = .5f;   // for a full reversal of the direction
  const float muscleFactor = IsMuscle() ? .4f : 1;
  handling->ReduceGearSpeed(impact.speed / maxImpact * gearLossBySpeed * muscleFactor);
  handling->ReduceGearSpeed(impact.directionChange * gearLossByTurn * muscleFactor);
}

// Turns the steering a little away from the wall. The wall is on the left if a point 2 m ahead of the car lies to the right of the
// contact.
void CarCollisionResolver::SteerOffWall(Vector3 point) {
  constexpr float steerKnock = .035f;
  constexpr float distanceAhead = 2;  // m
  const engine::Transform& transform = *car->object->Transform();
  const Vector3 pointAhead = transform.Position() + transform.Forward() * distanceAhead;
  const float side = Dot(transform.Right(), Normalized(pointAhead - point));
  car->CInput()->KnockSteering(side > 0 ? steerKnock : -steerKnock);
}

// Updates the average number of wall crashes per minute, for the hint about bad driving.
void CarCollisionResolver::UpdateWallCrashRate() {
  constexpr float minInterval = .1f, minute = 60;  // s
  constexpr float maxRate = 10;                    // largest number of crashes per minute that is counted
  constexpr float easing = .1f;                    // weight of the latest crash
  if (!car->IsPlayer || _timeSinceLastWallCrash <= minInterval) return;
  _averageWallCrashesPerMinute += (std::min(minute / _timeSinceLastWallCrash, maxRate) - _averageWallCrashesPerMinute) * easing;
  _timeSinceLastWallCrash = 0;
}

// Suppresses pitching and rolling along a wall.
void CarCollisionResolver::DampSpin() {
  const bool isOnGround = handling->IsTouchingGround();
  const float pitchRetained = isOnGround ? .25f : .1f, rollRetained = isOnGround ? .1f : .05f;
  const Vector3 angularVelocity = carRB->AngularVelocity();
  handling->SetAngularVelocity({angularVelocity.x * pitchRetained, angularVelocity.y, angularVelocity.z * rollRetained});
}

// Returns the camera if a player is driving this car.
Ref<CarCamera> CarCollisionResolver::CameraOfDriver() const {
  return car->IsPlayer && handling->linkHandlingToCamera ? GameEngine::Instance()->Camera() : nullptr;
}

// Returns how strongly the car grinds along a wall. It grows with the turn, and with the speed above minSpeed.
float CarCollisionResolver::GrindStrength(const WallImpact& impact) const {
  constexpr float minSpeed = 7.5f;  // m/s
  constexpr float minFactor = .025f, maxFactor = 1.5f;
  const float factor = impact.directionChange * (handling->VelocityMagnitude() - minSpeed) / maxImpact;
  return impact.speed * Clamp(factor, minFactor, maxFactor);
}

void CarCollisionResolver::WallGrind(float magnitude, Vector3 impactPoint) {
  constexpr float minSparksSpeed = 20;  // m/s
  constexpr float sparks = 50;
  _grindTime = 1;
  if (Ref<CarCamera> camera = CameraOfDriver()) camera->WallGrind(magnitude);
  if (handling->VelocityMagnitude() > minSparksSpeed) car->SparksCollision(magnitude * sparks, impactPoint);
}

// ---- landings

static constexpr float strengthPerFallSpeed = .1f;  // a fall at 10 m/s has the full strength of 1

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

// Responds when the car's body touches the ground, as in a hard landing. The car keeps its direction and spin, and loses a part of
// its fall.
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

// Shows landings on the wheels: sparks and sound after 0.15 s in the air, and a camera shake after 0.4 s. Also counts down the time
// for which a car still counts as lying on its roof.
void CarCollisionResolver::EachStep() {
  constexpr float minEffectAirTime = .15f, minShakeAirTime = .4f;  // s
  _flippedScrapeBuffer -= engine::Clock::delta;
  if (!GameEngine::InstanceOrDefault() || !car || !handling->IsTouchingGround()) return;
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
  return std::max(byTime, Clamp01(std::abs(handling->CachedVelocity().y * strengthPerFallSpeed)));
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

}  // namespace KovraEngine
