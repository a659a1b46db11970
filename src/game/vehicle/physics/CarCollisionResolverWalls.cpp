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
#include "game/vehicle/physics/HitTuning.h"

using engine::Clamp, engine::Clamp01, engine::Contact, engine::Dot, engine::Normalized, engine::Ref, engine::Vector3;

namespace KovraEngine {

static constexpr WallTuning wallTuning;
static constexpr LandingTuning landingTuning;

// ---- walls

static float Heading(Vector3 direction) { return DzMath::getXZVec3DiffRadians(engine::Vector3Zero, direction); }

// The first contact counts as a crash, a continuing one as a scrape. If a scrape changes the speed strongly, it is another crash.
void CarCollisionResolver::handleWallPhysicsResponse(const Contact& contact, ContactPhase phase) {
  const auto& tuning = wallTuning;
  const Vector3 point = contact.points[0].position;
  const Vector3 velocity = carRB->Velocity(), cachedVelocity = handling->CachedVelocity();
  const float angle = std::abs(DzMath::getShortestAngleDiff(Heading(handling->VelDirectionCached()), Heading(velocity)));
  const WallImpact impact{
      .speed = Clamp(engine::Magnitude(contact.relativeVelocity), minImpact, maxImpact),
      .directionChange = Clamp(angle / DzMath::R180, 0, tuning.maxDirectionChange),
      .angleFactor = Clamp(angle / DzMath::R90, tuning.minAngle, tuning.maxAngle),
      .speedChange = engine::SqrMagnitude(DzMath::Horizontal(cachedVelocity - velocity)) / tuning.crashSpeedChangeSquared,
  };
  const bool isScrape = phase == ContactPhase::Stay && impact.speedChange <= 1;

  if (isScrape) SteerOffWall(point);
  else UpdateWallCrashRate();
  const float grind = impact.directionChange * (handling->VelocityMagnitude() - tuning.minGrindSpeed) / maxImpact;
  WallGrind(impact.speed * Clamp(grind, tuning.minGrind, tuning.maxGrind), point);
  if (car->Audio() && car->IsPlayer) car->Audio()->WallKnock(impact.Strength(), point);
  if (isScrape) ScrapeWall(impact);
  else CrashIntoWall(impact, point);
  DampSpin();
  // A car on its wheels isn't pressed down, which would stop it.
  const float fallVelocity = handling->IsTouchingGround() ? 0 : cachedVelocity.y;
  handling->SetVelocity({velocity.x, std::min({fallVelocity, 0.f, velocity.y}), velocity.z});
}

void CarCollisionResolver::ScrapeWall(const WallImpact& impact) {
  const auto& tuning = wallTuning;
  handling->LimitStraightLineSpeed(IsMuscle() ? tuning.speedRetainedByMuscle : tuning.speedRetained);
  handling->ReduceGearSpeed(impact.directionChange * (IsMuscle() ? tuning.gearLossOfMuscle : tuning.gearLoss));
}

void CarCollisionResolver::CrashIntoWall(const WallImpact& impact, Vector3 point) {
  const auto& tuning = wallTuning;
  handling->LimitStraightLineSpeed(IsMuscle() ? tuning.speedRetainedInCrashByMuscle : tuning.speedRetainedInCrash);
  damageProcessor->processWallDamage(impact.angleFactor, impact.speedChange);
  if (Ref<CarCamera> camera = GameEngine::Instance()->Camera(); camera && camera->cameraSubject == car)
    camera->WallKnock(impact.directionChange * impact.Strength() * handling->CurrentSpeedRatio() * tuning.shake);
  car->SparksHitCollision(impact.speed, point);
  const float loss = IsMuscle() ? tuning.crashLossOfMuscle : 1;
  handling->ReduceSteerControl(impact.speed / maxImpact);
  handling->ReduceGearSpeed(impact.speed / maxImpact * tuning.gearLossByForce * loss);
  handling->ReduceGearSpeed(impact.directionChange * tuning.gearLossByTurn * loss);
}

void CarCollisionResolver::SteerOffWall(Vector3 point) {
  const engine::Transform& transform = *car->object->Transform();
  const Vector3 aimPoint = transform.Position() + transform.Forward() * wallTuning.aimDistanceAhead;
  const float side = Dot(transform.Right(), Normalized(aimPoint - point));
  car->CInput()->KnockSteering(side > 0 ? wallTuning.steerKnock : -wallTuning.steerKnock);
}

// Measures how often the player crashes, for the hint about bad driving.
void CarCollisionResolver::UpdateWallCrashRate() {
  constexpr float minInterval = .1f, minute = 60,  // s
      maxRate = 10,                                // per minute
      easing = .1f;                                // weight of the latest crash
  if (!car->IsPlayer || _timeSinceLastWallCrash <= minInterval) return;
  _averageWallCrashesPerMinute += (std::min(minute / _timeSinceLastWallCrash, maxRate) - _averageWallCrashesPerMinute) * easing;
  _timeSinceLastWallCrash = 0;
}

// Suppresses pitching and rolling along a wall.
void CarCollisionResolver::DampSpin() {
  const Vector3 angularVelocity = carRB->AngularVelocity();
  const auto [pitch, roll] = handling->IsTouchingGround() ? wallTuning.spinRetained : wallTuning.spinRetainedInAir;
  handling->SetAngularVelocity({angularVelocity.x * pitch, angularVelocity.y, angularVelocity.z * roll});
}

void CarCollisionResolver::WallGrind(float magnitude, Vector3 impactPoint) {
  _grindTime = 1;
  Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  if (handling->linkHandlingToCamera && camera && car->IsPlayer) camera->WallGrind(magnitude);
  if (handling->VelocityMagnitude() > wallTuning.minSparksSpeed) car->SparksCollision(magnitude * wallTuning.sparks, impactPoint);
}

// ---- landings

void CarCollisionResolver::handleGroundPhysicsResponse(const Contact&) {
  const auto& tuning = landingTuning;
  const Vector3 cachedVelocity = handling->CachedVelocity();
  const float solvedVerticalVelocity = carRB->Velocity().y;
  Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  if (handling->linkHandlingToCamera && camera && car->IsPlayer && _airTimeCameraLandingBuffer > tuning.minSlamAirTime) {
    camera->GroundSlam(std::abs(
        cachedVelocity.y * tuning.strengthPerFallSpeed * Clamp01(_airTimeCameraLandingBuffer - tuning.softLandingAirTime)));
    _airTimeCameraLandingBuffer = 0;
  }
  handling->SetAngularVelocity(handling->CachedAngularVelocity());
  float verticalVelocity = cachedVelocity.y;
  if (solvedVerticalVelocity > cachedVelocity.y)
    verticalVelocity += Clamp(solvedVerticalVelocity - cachedVelocity.y, 0, tuning.maxBounce);
  if (cachedVelocity.y < tuning.hardFallVelocity) verticalVelocity = solvedVerticalVelocity;
  if (cachedVelocity.y < 0 && verticalVelocity < solvedVerticalVelocity)
    verticalVelocity += Clamp(solvedVerticalVelocity - verticalVelocity, 0, tuning.maxBounceWhileFalling);
  handling->SetVelocity({cachedVelocity.x, verticalVelocity, cachedVelocity.z});
}

void CarCollisionResolver::EachStep() {
  const auto& tuning = landingTuning;
  _flippedScrapeBuffer -= engine::Clock::delta;
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !car || !handling->IsTouchingGround()) return;
  const float fallStrength = Clamp01(std::abs(handling->CachedVelocity().y * tuning.strengthPerFallSpeed));
  const bool hasSettled = _initialSpawnBuffer > (race->Level() ? race->Level()->BufferInitialSparks : 0);
  if (_sparksLandingBuffer > tuning.minSoundAirTime && hasSettled) {
    const float force = std::max(Clamp01(_sparksLandingBuffer * tuning.strengthPerAirTime), fallStrength);
    car->GroundReconnect(force, _sparksLandingBuffer > tuning.minLoudAirTime);
    const auto& wheels = handling->WheelData();
    if (wheels[2].SurfaceType == Kovra::RoadSurfaceType::Asphalt || wheels[3].SurfaceType == Kovra::RoadSurfaceType::Asphalt)
      car->SparksLanding(force);
  }
  const bool canShakeCamera = handling->linkHandlingToCamera && car->IsPlayer && race->Camera();
  if (_airTimeCameraLandingBuffer > tuning.minShakeAirTime && hasSettled && canShakeCamera) {
    float slam = std::max(Clamp01(_airTimeCameraLandingBuffer * tuning.strengthPerAirTime), fallStrength);
    if (slam > .1f) slam = std::max(slam, tuning.minShake);
    race->Camera()->GroundSlam(slam * Clamp01(_airTimeCameraLandingBuffer));
  }
  _airTimeCameraLandingBuffer = _sparksLandingBuffer = 0;
}

}  // namespace KovraEngine
