#include "game/race/setpieces/Runaway.h"
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/LevelController.h"
#include "game/race/traffic/CivilianTrafficManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(Runaway);

static constexpr float maxLead = 200;  // m ahead of the player

void Runaway::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(race);
}

void Runaway::EachFrame() {
  if (!GameEngine::currentRace || GameEngine::currentRace->id != race) return object->SetActive(false);
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const Ref<AISteeringNode> nearest = player && player->Navigator() ? player->Navigator()->NearestNode() : nullptr;
  if (!nearest) return;

  finishProgress = GameEngine::Instance()->Level()->EndNodeDistanceValue();
  const Vector3 offset = player->object->Transform()->Position() - nearest->object->Transform()->Position();
  const float playerProgress = nearest->trackProgressValue + engine::Dot(offset, nearest->segmentNormalForward);

  // If the vehicle is suddenly much further ahead than it can drive, the race has restarted.
  const bool hasRaceRestarted = progress - playerProgress > 1.5f * maxLead;
  if (!lastNode || hasRaceRestarted) SetOff(nearest, playerProgress);
  else Drive(playerProgress, player->Handling()->VelocityMagnitude());
  while (lastNode->nextNode && lastNode->nextNode->trackProgressValue <= progress) lastNode = lastNode->nextNode;
  UpdateTransform();
  ClearRoad();
}

// ---- along the road

float Runaway::StopProgress() const {
  constexpr float stopDistance = 38;  // m beyond the finish line
  return finishProgress + stopDistance;
}

// Returns where the vehicle wants to be. Its lead shrinks towards the finish.
float Runaway::TargetProgress(float playerProgress) const {
  constexpr float minLead = 18;          // m
  constexpr float leadPerMeter = .012f;  // additional lead for each m between the player and the finish: 36 m at 3 km
  const float distanceToFinish = std::max(finishProgress - playerProgress, 0.f);
  return playerProgress + minLead + leadPerMeter * distanceToFinish;
}

void Runaway::SetOff(Ref<AISteeringNode> nearest, float playerProgress) {
  lastNode = nearest;
  progress = std::min(TargetProgress(playerProgress), StopProgress());
  distanceMoved = 0;
  height = -engine::Infinity;  // UpdateHeight raises it to the road
  verticalSpeed = slope = 0;
}

// Drives as fast as the player, and 1 m/s faster for each m by which it is behind its target. If the player stands still, the
// vehicle continues until it has its maximum lead.
void Runaway::Drive(float playerProgress, float playerSpeed) {
  constexpr float minSpeed = 9, maxSpeed = 150;  // m/s; the maximum is faster than any car
  const float previousProgress = progress;
  if (progress - playerProgress < maxLead) {
    const float speed = Clamp(playerSpeed + TargetProgress(playerProgress) - progress, minSpeed, maxSpeed);
    progress += speed * Timers::GameDT();
  }
  progress = std::min(progress, StopProgress());
  distanceMoved = progress - previousProgress;
}

// Removes the traffic cars in the vehicle's path. The player follows the vehicle and hardly sees this, since the vehicle hides the
// traffic cars.
void Runaway::ClearRoad() const {
  constexpr float clearedDistance = 70, radius = 3;  // m
  const engine::Transform& transform = *object->Transform();
  if (const Ref<CivilianTrafficManager> traffic = GameEngine::Instance()->Traffic())
    traffic->ClearPath(transform.Position(), transform.Position() + transform.Forward() * clearedDistance, radius);
}

// ---- position

// Returns the distance in m to the right of the driving line. The vehicle swerves slightly, and parks beside the road at the end.
float Runaway::LateralOffset() const {
  constexpr float swerveWidth = 2.3f;      // m; so little that it stays on the large ramps
  constexpr float swerveLength = 45;       // m of road per radian of the sine curve that the vehicle follows
  constexpr float roadsideOffset = -8.5f;  // m
  constexpr float pullOverDistance = 50;   // the vehicle starts to move to the roadside this many m before it stops
  const float pullOverStart = StopProgress() - pullOverDistance;
  const float pullOverShare = engine::SmoothStep(0, 1, Clamp01((progress - pullOverStart) / pullOverDistance));
  return engine::Lerp(swerveWidth * std::sin(progress / swerveLength), roadsideOffset, pullOverShare);
}

void Runaway::UpdateTransform() {
  // The driving line at the vehicle: between the last node that it has passed, and the next one.
  const AISteeringNode& start = *lastNode;
  const AISteeringNode& end = lastNode->nextNode ? *lastNode->nextNode : start;
  const float segmentLength = end.trackProgressValue - start.trackProgressValue;
  const float segmentProgress = segmentLength > 0 ? Clamp01((progress - start.trackProgressValue) / segmentLength) : 0;
  const Vector3 direction = engine::Lerp(start.segmentNormalForward, end.segmentNormalForward, segmentProgress);
  const Vector3 forward = engine::Normalized(DzMath::Horizontal(direction));
  const Vector3 right = engine::Normalized(engine::Cross(engine::Vector3Up, forward));
  Vector3 position = engine::Lerp(start.Position(), end.Position(), segmentProgress) + right * LateralOffset();

  constexpr float rayStart = 3;    // m above the driving line
  constexpr float rayLength = 12;  // m
  const engine::RaycastHit ground =
      engine::Physics::RaycastDown(position + engine::Vector3Up * rayStart, rayLength, LayerMasks::EngineGround);
  if (ground) position = ground.point;
  UpdateHeight(position.y);
  position.y = std::max(position.y, height);  // the height is only below the road if the vehicle sets off during a pause
  object->Transform()->SetPositionAndRotation(position, engine::LookRotation(forward + engine::Vector3Up * slope));
}

// Keeps the vehicle on the road, or lets it fall if it is above the road. It takes off at the end of a ramp, like cars.
void Runaway::UpdateHeight(float groundHeight) {
  constexpr float maxSlope = .12f;  // keeps the vehicle from hopping at joints of the road
  constexpr float tiltRate = 8;     // per second; how fast the vehicle's nose follows a change of slope
  const float previousRoadHeight = std::exchange(roadHeight, groundHeight);
  const float delta = Timers::GameDT();
  if (delta <= 0) return;  // paused

  verticalSpeed += engine::Physics::Gravity.y * delta;
  height += verticalSpeed * delta;
  if (height <= groundHeight) {
    height = groundHeight;
    const float maxRise = maxSlope * distanceMoved;  // largest change of the vehicle's height in this frame, in m
    verticalSpeed = Clamp(groundHeight - previousRoadHeight, -maxRise, maxRise) / delta;
  }
  if (distanceMoved > 0) slope = engine::Lerp(slope, verticalSpeed * delta / distanceMoved, Clamp01(tiltRate * delta));
}

}  // namespace KovraEngine
