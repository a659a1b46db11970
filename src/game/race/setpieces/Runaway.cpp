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

static constexpr float stopDistance = 38;  // m behind the finish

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
  Drive(nearest->trackProgressValue + engine::Dot(offset, nearest->segmentNormalForward), player->Handling()->VelocityMagnitude());
  if (!lastNode) {  // the vehicle sets off
    lastNode = nearest;
    height = -engine::Infinity;
    verticalSpeed = slope = 0;
  }
  while (lastNode->nextNode && lastNode->nextNode->trackProgressValue <= progress) lastNode = lastNode->nextNode;
  UpdateTransform();
  // Removes traffic cars that it would drive through. So far ahead, the player doesn't see them disappear.
  constexpr float clearedDistance = 70, radius = 3;  // m
  const engine::Transform& transform = *object->Transform();
  if (const Ref<CivilianTrafficManager> traffic = GameEngine::Instance()->Traffic())
    traffic->ClearPath(transform.Position(), transform.Position() + transform.Forward() * clearedDistance, radius);
}

// Drives slightly slower than the player, so that the lead shrinks towards the finish. The vehicle continues while the player
// stands still, but stays in sight.
void Runaway::Drive(float playerProgress, float playerSpeed) {
  // Leads in m; speeds in m/s, the maximum being faster than any car.
  constexpr float minLead = 18, leadPerMetre = .012f, maxLead = 200, minSpeed = 9, maxSpeed = 150;
  const float targetProgress = playerProgress + minLead + leadPerMetre * std::max(finishProgress - playerProgress, 0.f);
  if (progress - playerProgress > 1.5f * maxLead) lastNode = nullptr;  // the race has restarted
  const float previousProgress = lastNode ? progress : targetProgress;
  const float speed = progress - playerProgress < maxLead ? Clamp(playerSpeed + targetProgress - progress, minSpeed, maxSpeed) : 0;
  progress = std::min(previousProgress + (lastNode ? speed * Timers::GameDT() : 0), finishProgress + stopDistance);
  distanceMoved = progress - previousProgress;
}

void Runaway::UpdateTransform() {
  // In m. It swerves so little that it stays on the large ramps.
  constexpr float roadsideOffset = -8.5f, pullOverDistance = 50, swerveWidth = 2.3f, swerveLength = 45;
  const Ref<AISteeringNode> next = lastNode->nextNode;
  const Vector3 start = lastNode->object->Transform()->Position(), end = next ? next->object->Transform()->Position() : start;
  const float length = next ? next->trackProgressValue - lastNode->trackProgressValue : 0;
  const float segmentProgress = length > 0 ? Clamp01((progress - lastNode->trackProgressValue) / length) : 0;
  Vector3 forward = engine::Lerp(lastNode->segmentNormalForward, (next ? next : lastNode)->segmentNormalForward, segmentProgress);
  forward = engine::Normalized(DzMath::Horizontal(forward));
  const Vector3 right = engine::Normalized(engine::Cross(engine::Vector3Up, forward));
  const float pullOverProgress =
      engine::SmoothStep(0, 1, Clamp01((progress - finishProgress - stopDistance + pullOverDistance) / pullOverDistance));
  const float lateralOffset = engine::Lerp(swerveWidth * std::sin(progress / swerveLength), roadsideOffset, pullOverProgress);
  Vector3 position = engine::Lerp(start, end, segmentProgress) + right * lateralOffset;
  constexpr float rayStart = 3, rayLength = 12;  // m above the road; m
  if (const auto ground =
          engine::Physics::RaycastDown(position + engine::Vector3Up * rayStart, rayLength, LayerMasks::EngineGround))
    position = ground.point;
  position.y = UpdateHeight(position.y);
  object->Transform()->SetPositionAndRotation(position, engine::LookRotation(forward + engine::Vector3Up * slope));
}

// Takes off at the end of a ramp, like cars.
float Runaway::UpdateHeight(float groundHeight) {
  // maxSlope keeps it from hopping at joints of the road. tiltRate: share of a change of slope that its nose follows per second.
  constexpr float maxSlope = .12f, tiltRate = 8;
  const float delta = Timers::GameDT(), previousRoadHeight = std::exchange(roadHeight, groundHeight);
  if (delta <= 0) return std::max(height, groundHeight);
  verticalSpeed += engine::Physics::Gravity.y * delta;
  height += verticalSpeed * delta;
  if (height <= groundHeight) {
    height = groundHeight;
    verticalSpeed = Clamp(groundHeight - previousRoadHeight, -maxSlope * distanceMoved, maxSlope * distanceMoved) / delta;
  }
  if (distanceMoved > 0) slope = engine::Lerp(slope, verticalSpeed * delta / distanceMoved, Clamp01(tiltRate * delta));
  return height;
}

}  // namespace KovraEngine
