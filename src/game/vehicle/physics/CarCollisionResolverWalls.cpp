// How a car scrapes along walls and crashes into them.
#include "core/DzMath.h"
#include "game/audio/CarAudio.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/takedowns/CarDamageProcessor.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Contact, engine::Dot, engine::Normalized, engine::Ref, engine::Vector3;

namespace KovraEngine {

struct CarCollisionResolver::WallImpact {
  float speed;            // m/s, between minImpact and maxImpact
  float directionChange;  // turn of the car's velocity as a share of a full reversal; at most 0.8
  float angleFactor;      // the same turn in right angles, from 0.05 to 1.5; determines the damage
  float speedFactor;      // squared change of the horizontal velocity in (20 m/s)²; above 1, a scrape is another crash
  float Severity() const { return std::max(angleFactor, speedFactor); }
};

CarCollisionResolver::WallImpact CarCollisionResolver::MeasureWallImpact(const Contact& contact) const {
  constexpr float crashSpeedChangeSquared = 400;  // (20 m/s)²
  constexpr float maxDirectionChange = .8f;
  constexpr float minAngleFactor = .05f, maxAngleFactor = 1.5f;
  const Vector3 velocity = carRB->Velocity();
  const float headingBefore = DzMath::Heading(handling->VelDirectionCached());
  const float turn = std::abs(DzMath::getShortestAngleDiff(headingBefore, DzMath::Heading(velocity)));
  return {
      .speed = Clamp(engine::Magnitude(contact.relativeVelocity), minImpact, maxImpact),
      .directionChange = Clamp(turn / DzMath::R180, 0, maxDirectionChange),
      .angleFactor = Clamp(turn / DzMath::R90, minAngleFactor, maxAngleFactor),
      .speedFactor = engine::SqrMagnitude(DzMath::Horizontal(handling->CachedVelocity() - velocity)) / crashSpeedChangeSquared,
  };
}

// The first contact with a wall counts as a crash, a continuing one as a scrape. If a scrape changes the speed strongly, it is
// another crash.
void CarCollisionResolver::handleWallPhysicsResponse(const Contact& contact, ContactPhase phase) {
  const Vector3 point = contact.points[0].position;
  const Vector3 velocity = carRB->Velocity(), cachedVelocity = handling->CachedVelocity();
  const WallImpact impact = MeasureWallImpact(contact);

  WallGrind(GrindStrength(impact), point);
  if (car->Audio() && car->IsPlayer) car->Audio()->WallKnock(impact.Severity(), point);
  const bool isScrape = phase == ContactPhase::Stay && impact.speedFactor <= 1;
  if (isScrape) ScrapeWall(impact, point);
  else CrashIntoWall(impact, point);
  DampSpin();

  // Hitting a wall never lifts the car. In the air, the car keeps falling as before. On the ground, the previous fall velocity
  // would press the car down and stop it.
  const float fallVelocity = handling->IsTouchingGround() ? 0 : cachedVelocity.y;
  handling->SetVelocity({velocity.x, std::min({fallVelocity, 0.f, velocity.y}), velocity.z});
}

// ---- grinding: every contact with a wall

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
  if (car->Audio() && car->IsPlayer) car->Audio()->WallGrind(magnitude, impactPoint);
}

// Suppresses pitching and rolling along a wall.
void CarCollisionResolver::DampSpin() {
  const bool isOnGround = handling->IsTouchingGround();
  const float pitchRetained = isOnGround ? .25f : .1f;
  const float rollRetained = isOnGround ? .1f : .05f;
  const Vector3 angularVelocity = carRB->AngularVelocity();
  handling->SetAngularVelocity({angularVelocity.x * pitchRetained, angularVelocity.y, angularVelocity.z * rollRetained});
}

// ---- scrapes and crashes. Both reduce the gear speed, which scales the car's thrust: see DriftHandling::GearSpeed.

void CarCollisionResolver::ScrapeWall(const WallImpact& impact, Vector3 point) {
  constexpr float regainableSpeed = .95f, regainableSpeedOfMuscle = .999f;  // shares of the present speed
  constexpr float gearLoss = .01f, gearLossOfMuscle = .005f;                // for a full reversal of the direction
  SteerOffWall(point);
  handling->LimitStraightLineSpeed(IsMuscle() ? regainableSpeedOfMuscle : regainableSpeed);
  handling->ReduceGearSpeed(impact.directionChange * (IsMuscle() ? gearLossOfMuscle : gearLoss));
}

// Turns the steering a little away from the wall. The wall is on the left if a point 2 m ahead of the car lies to the right of the
// contact.
void CarCollisionResolver::SteerOffWall(Vector3 point) {
  constexpr float steerKnock = .035f;
  constexpr float distanceAhead = 2;  // m
  const engine::Transform& transform = *car->object->Transform();
  const Vector3 pointAhead = transform.Position() + transform.Forward() * distanceAhead;
  const bool isWallOnLeft = Dot(transform.Right(), Normalized(pointAhead - point)) > 0;
  car->CInput()->KnockSteering(isWallOnLeft ? steerKnock : -steerKnock);
}

void CarCollisionResolver::CrashIntoWall(const WallImpact& impact, Vector3 point) {
  constexpr float regainableSpeed = .9f, regainableSpeedOfMuscle = .995f;  // shares of the present speed
  UpdateWallCrashRate();
  handling->LimitStraightLineSpeed(IsMuscle() ? regainableSpeedOfMuscle : regainableSpeed);
  damageProcessor->processWallDamage(impact.angleFactor, impact.speedFactor);

  constexpr float shake = 2.75f;
  if (Ref<CarCamera> camera = CameraOnCar())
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

// Updates the average number of wall crashes per minute, for the hint about bad driving.
void CarCollisionResolver::UpdateWallCrashRate() {
  constexpr float minInterval = .1f, minute = 60;  // s
  constexpr float maxRate = 10;                    // largest number of crashes per minute that is counted
  constexpr float easing = .1f;                    // weight of the latest crash
  if (!car->IsPlayer || _timeSinceLastWallCrash <= minInterval) return;
  const float rate = std::min(minute / _timeSinceLastWallCrash, maxRate);
  _averageWallCrashesPerMinute += (rate - _averageWallCrashesPerMinute) * easing;
  _timeSinceLastWallCrash = 0;
}

}  // namespace KovraEngine
