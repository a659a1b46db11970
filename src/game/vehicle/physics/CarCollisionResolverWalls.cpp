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

// Responds to contact with a wall. The first contact counts as a crash, a continuing one as a scrape. If a scrape changes the speed
// strongly, it is another crash.
void CarCollisionResolver::handleWallPhysicsResponse(const Contact& contact, ContactPhase phase) {
  const auto& tuning = wallTuning;
  const Vector3 point = contact.points[0].position;
  const Vector3 velocity = carRB->Velocity(), cachedVelocity = handling->CachedVelocity();
  // Angle by which the collision has turned the velocity
  const float angle =
      std::abs(DzMath::getShortestAngleDiff(DzMath::Heading(handling->VelDirectionCached()), DzMath::Heading(velocity)));
  const WallImpact impact{
      .speed = Clamp(engine::Magnitude(contact.relativeVelocity), minImpact, maxImpact),
      .directionChange = Clamp(angle / DzMath::R180, 0, tuning.maxDirectionChange),
      .angleFactor = Clamp(angle / DzMath::R90, tuning.minAngleFactor, tuning.maxAngleFactor),
      .speedFactor = engine::SqrMagnitude(DzMath::Horizontal(cachedVelocity - velocity)) / tuning.crashSpeedChangeSquared,
  };
  const bool isScrape = phase == ContactPhase::Stay && impact.speedFactor <= 1;

  const float grind = impact.directionChange * (handling->VelocityMagnitude() - tuning.minGrindSpeed) / maxImpact;
  WallGrind(impact.speed * Clamp(grind, tuning.minGrind, tuning.maxGrind), point);
  if (car->Audio() && car->IsPlayer) car->Audio()->WallKnock(impact.Strength(), point);
  if (isScrape) {
    SteerOffWall(point);
    ScrapeWall(impact);
  } else {
    UpdateWallCrashRate();
    CrashIntoWall(impact, point);
  }
  DampSpin();
  // A wall never lifts the car. The former fall continues, except on the ground, where it would press the car down and stop it.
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
  damageProcessor->processWallDamage(impact.angleFactor, impact.speedFactor);
  if (Ref<CarCamera> camera = GameEngine::Instance()->Camera(); camera && camera->cameraSubject == car)
    camera->WallKnock(impact.directionChange * impact.Strength() * handling->CurrentSpeedRatio() * tuning.shake);
  car->SparksHitCollision(impact.speed, point);
  const float loss = IsMuscle() ? tuning.crashLossOfMuscle : 1;
  handling->ReduceSteerControl(impact.speed / maxImpact);
  // The two losses are applied separately, since each is limited to the gear speed that is left.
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
      maxRate = 10,                                // largest number of crashes per minute that is counted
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

// Returns the camera if a player is driving this car.
Ref<CarCamera> CarCollisionResolver::CameraOfDriver() const {
  return car->IsPlayer && handling->linkHandlingToCamera ? GameEngine::Instance()->Camera() : nullptr;
}

void CarCollisionResolver::WallGrind(float magnitude, Vector3 impactPoint) {
  _grindTime = 1;
  if (Ref<CarCamera> camera = CameraOfDriver()) camera->WallGrind(magnitude);
  if (handling->VelocityMagnitude() > wallTuning.minSparksSpeed) car->SparksCollision(magnitude * wallTuning.sparks, impactPoint);
}

// ---- landings

// Returns the vertical velocity after a landing. Cars bounce little, unless they fell fast.
// previous: before the collision; solved: what the physics engine has made of it.
static float VerticalVelocityAfterLanding(float previous, float solved) {
  const auto& tuning = landingTuning;
  if (previous < tuning.hardFallVelocity) return solved;
  float velocity = previous;
  if (solved > previous) velocity += Clamp(solved - previous, 0, tuning.maxBounce);
  if (previous < 0 && velocity < solved) velocity += Clamp(solved - velocity, 0, tuning.maxBounceWhileFalling);
  return velocity;
}

void CarCollisionResolver::handleGroundPhysicsResponse() {
  const auto& tuning = landingTuning;
  const Vector3 cachedVelocity = handling->CachedVelocity();
  if (Ref<CarCamera> camera = CameraOfDriver(); camera && _airTimeCameraLandingBuffer > tuning.minSlamAirTime) {
    camera->GroundSlam(std::abs(
        cachedVelocity.y * tuning.strengthPerFallSpeed * Clamp01(_airTimeCameraLandingBuffer - tuning.softLandingAirTime)));
    _airTimeCameraLandingBuffer = 0;  // so that the wheels don't shake it again
  }
  handling->SetAngularVelocity(handling->CachedAngularVelocity());
  const float verticalVelocity = VerticalVelocityAfterLanding(cachedVelocity.y, carRB->Velocity().y);
  handling->SetVelocity({cachedVelocity.x, verticalVelocity, cachedVelocity.z});
}

void CarCollisionResolver::EachStep() {
  _flippedScrapeBuffer -= engine::Clock::delta;
  if (!GameEngine::InstanceOrDefault() || !car || !handling->IsTouchingGround()) return;
  if (HasSettled()) {
    if (_sparksLandingBuffer > landingTuning.minSoundAirTime) ShowLanding();
    if (_airTimeCameraLandingBuffer > landingTuning.minShakeAirTime) ShakeOnLanding();
  }
  _airTimeCameraLandingBuffer = _sparksLandingBuffer = 0;
}

// Returns false while a car that was placed on the road is still dropping onto its wheels.
bool CarCollisionResolver::HasSettled() const {
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  return _initialSpawnBuffer > (level ? level->BufferInitialSparks : 0);
}

float CarCollisionResolver::LandingStrength(float timeInAir) const {
  const float byTime = Clamp01(timeInAir * landingTuning.strengthPerAirTime);
  return std::max(byTime, Clamp01(std::abs(handling->CachedVelocity().y * landingTuning.strengthPerFallSpeed)));
}

void CarCollisionResolver::ShowLanding() {
  const float strength = LandingStrength(_sparksLandingBuffer);
  car->GroundReconnect(strength, _sparksLandingBuffer > landingTuning.minLoudAirTime);
  const auto isOnAsphalt = [&](int wheel) { return handling->WheelData()[wheel].SurfaceType == Kovra::RoadSurfaceType::Asphalt; };
  if (isOnAsphalt(rearLeft) || isOnAsphalt(rearRight)) car->SparksLanding(strength);
}

void CarCollisionResolver::ShakeOnLanding() {
  const Ref<CarCamera> camera = CameraOfDriver();
  if (!camera) return;
  float shake = LandingStrength(_airTimeCameraLandingBuffer);
  if (shake > landingTuning.noticeableShake) shake = std::max(shake, landingTuning.minShake);
  camera->GroundSlam(shake * Clamp01(_airTimeCameraLandingBuffer));
}

}  // namespace KovraEngine
