#include "game/race/setpieces/Runaway.h"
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

static constexpr float behindFinish = 38;  // m, where it stops

void Runaway::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(race);
}

void Runaway::EachFrame() {
  if (!GameEngine::currentRace || GameEngine::currentRace->id != race) return object->SetActive(false);
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const Ref<AISteeringNode> nearest = player && player->Navigator() ? player->Navigator()->NearestNode() : nullptr;
  if (!nearest) return;
  end = GameEngine::Instance()->Level()->EndNodeDistanceValue();
  const Vector3 past = player->object->Transform()->Position() - nearest->object->Transform()->Position();
  Drive(nearest->trackProgressValue + engine::Dot(past, nearest->segmentNormalForward), player->Handling()->VelocityMagnitude());
  if (!node) {  // the vehicle sets off
    node = nearest;
    height = -engine::Infinity;
    rise = slope = 0;
  }
  while (node->nextNode && node->nextNode->trackProgressValue <= progress) node = node->nextNode;
  Place();
  // Removes traffic cars that it would drive through. So far ahead, the player doesn't see them disappear.
  constexpr float cleared = 70, reach = 3;  // m
  const engine::Transform& own = *object->Transform();
  if (const Ref<CivilianTrafficManager> traffic = GameEngine::Instance()->Traffic())
    traffic->ClearWay(own.Position(), own.Position() + own.Forward() * cleared, reach);
}

// As fast as the player, or a little slower. It continues while the player stands still, but stays in sight.
void Runaway::Drive(float player, float speed) {
  // Leads in m; speeds in m/s, the maximum being faster than any car.
  constexpr float minLead = 18, leadPerMetre = .012f, maxLead = 200, minSpeed = 9, maxSpeed = 150;
  const float targetProgress = player + minLead + leadPerMetre * std::max(end - player, 0.f);
  if (progress - player > 1.5f * maxLead) node = nullptr;  // the race has restarted
  const float before = node ? progress : targetProgress;
  const float pace = progress - player < maxLead ? Clamp(speed + targetProgress - progress, minSpeed, maxSpeed) : 0;
  progress = std::min(before + (node ? pace * Timers::GameDT() : 0), end + behindFinish);
  step = progress - before;
}

void Runaway::Place() {
  constexpr float roadside = -8.5f, pullingOver = 50, swerve = 2.3f, swerveLength = 45;  // m; it stays on the large ramps
  const Ref<AISteeringNode> next = node->nextNode;
  const Vector3 from = node->object->Transform()->Position(), to = next ? next->object->Transform()->Position() : from;
  const float length = next ? next->trackProgressValue - node->trackProgressValue : 0;
  const float share = length > 0 ? Clamp01((progress - node->trackProgressValue) / length) : 0;
  Vector3 forward = engine::Lerp(node->segmentNormalForward, (next ? next : node)->segmentNormalForward, share);
  forward = engine::Normalized(Vector3(forward.x, 0, forward.z));
  const Vector3 right = engine::Normalized(engine::Cross(engine::Vector3Up, forward));
  const float pulledOver = engine::SmoothStep(0, 1, Clamp01((progress - end - behindFinish + pullingOver) / pullingOver));
  const float aside = engine::Lerp(swerve * std::sin(progress / swerveLength), roadside, pulledOver);
  Vector3 place = engine::Lerp(from, to, share) + right * aside;
  if (const auto ground =
          engine::Physics::Raycast(place + engine::Vector3Up * 3.f, -engine::Vector3Up, 12, LayerMasks::EngineGround))
    place = ground.point;
  place.y = HeightOver(place.y);
  object->Transform()->SetPositionAndRotation(place, engine::LookRotation(forward + engine::Vector3Up * slope));
}

// Takes off at the end of a ramp, like cars.
float Runaway::HeightOver(float ground) {
  constexpr float maxSlope = .12f, tiltRate = 8;  // limits the slope, so that it doesn't hop at joints of the road; per second
  const float time = Timers::GameDT(), before = std::exchange(road, ground);
  if (time <= 0) return std::max(height, ground);
  rise += engine::Physics::Gravity.y * time;
  height += rise * time;
  if (height <= ground) {
    height = ground;
    rise = Clamp(ground - before, -maxSlope * step, maxSlope * step) / time;
  }
  if (step > 0) slope = engine::Lerp(slope, rise * time / step, Clamp01(tiltRate * time));
  return height;
}

}  // namespace KovraEngine
