// Finds camera positions from which neither cars nor scenery hide what a scripted sequence shows.
#include <algorithm>
#include <array>
#include <cmath>
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/RigidBody.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cameras/CarCameraAntiClipSolver.h"
#include "game/race/cameras/CarHull.h"
#include "game/race/cameras/SceneryOutline.h"
#include "game/race/cameras/SequenceCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"

using engine::Lerp, engine::Transform, engine::Vector3;

namespace KovraEngine {

static constexpr float carCenterHeight = .7f;  // m above the road

// ---- the player's own wreck

// True if a standing car hides the wreck. Moving cars don't count, since they are soon out of the way.
static bool IsCarStandingBetween(Vector3 from, Vector3 wreck) {
  constexpr int otherCars = LayerMasks::EngineCivilian | LayerMasks::EngineRivalCar;
  constexpr float maxSpeed = 2;  // m/s
  const engine::RaycastHit hit = engine::Physics::Linecast(from, wreck, otherCars, engine::Triggers::Ignore);
  return hit && hit.collider->Body() && engine::Magnitude(hit.collider->Body()->Velocity()) < maxSpeed;
}

static bool IsWreckVisible(Vector3 from, Vector3 wreck) {
  constexpr int landBesideRoad = LayerMasks::IgnoreRaycasts;  // see LandBeyond
  constexpr int terrain = LayerMasks::EngineGround | landBesideRoad | LayerMasks::Default;
  return SceneryOutline::IsInSight(from, wreck, terrain) && !IsCarStandingBetween(from, wreck);
}

// Chooses another view of the wreck when a rock, a parked van or a tunnel roof hides it for a while.
void SequenceCamera::KeepWreckInSight(const ScriptedSequence& sequence) {
  constexpr float maxHiddenTime = .5f;  // s
  constexpr float minDistance = 6;      // m
  const Vector3 wreck = Car().Position() + engine::Vector3Up * carCenterHeight;
  wreckView.hiddenTime = IsWreckVisible(Camera().Position(), wreck) ? 0 : wreckView.hiddenTime + Timers::UIDT();
  if (wreckView.hiddenTime < maxHiddenTime) return;
  wreckView.hiddenTime = 0;  // if no position is free, the search is repeated after the same time

  // Tries the smallest turns first. Without a turn (0), the camera only changes between road and roadside.
  for (const bool isOverRoad : {true, false})
    for (const float angle : {60, -60, 120, -120, 180, 0}) {  // degrees
      const WreckView view{.orbitAngle = wreckView.orbitAngle + angle, .isOverRoad = isOverRoad};
      const Vector3 position = WreckCameraPosition(view, sequence.PositionCurrent());
      if (engine::Distance(position, wreck) < minDistance || !IsWreckVisible(position, wreck)) continue;
      wreckView = view;
      return;
    }
}

// ---- other shots

static Vector3 VelocityOf(engine::SceneObject& car) {
  const engine::Ref<engine::RigidBody> body = car.Get<engine::RigidBody>();
  return body ? body->Velocity() : engine::Vector3Zero;
}

// Returns true if the hull is within `radius` of the point now, or will be soon. velocity: that of the hull relative to the point
static bool IsSoonNear(const engine::Bounds& hull, Vector3 velocity, Vector3 point, float radius) {
  constexpr float clearance = .3f;                            // m above the hull; higher points are out of the car's way
  constexpr std::array lookAheadTimes{0.f, .15f, .3f, .45f};  // s
  if (point.y >= hull.Max().y + clearance) return false;
  return std::ranges::any_of(lookAheadTimes, [&](float time) {
    const Vector3 offset = glm::abs(point - hull.center - velocity * time);
    const Vector3 distanceFromHull = glm::max(offset - hull.extents, 0.f);
    return engine::Magnitude(DzMath::Horizontal(distanceFromHull)) < radius;
  });
}

// Returns a cost for cars that are, or will soon be, beside the camera or between the camera and the filmed car. The unit is that
// of BestAngleAround: a cost of 60 is as bad as a turn of the camera by 60 degrees.
static float ObstructionCost(Vector3 camera, const Transform& filmedCar) {
  struct Sample {    // a point on the line from the camera to the car
    float fraction;  // 0 at the camera, 1 at the car
    float radius;    // m around the point that should be free
    float cost;
  };
  // Cars near the camera hide more of the picture, and so cost more.
  constexpr std::array samples{
      Sample{.fraction = 0, .radius = 2.5f, .cost = 120},
      Sample{.fraction = .25f, .radius = 1.3f, .cost = 90},
      Sample{.fraction = .5f, .radius = 1.3f, .cost = 60},
      Sample{.fraction = .7f, .radius = 1.3f, .cost = 30},
  };
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->CarManager()) return 0;

  const Vector3 carCenter = filmedCar.Position() + engine::Vector3Up * carCenterHeight;
  float cost = 0;
  for (const engine::Ref<DriftCar>& other : race->CarManager()->GetAllCarsNonAlloc()) {
    const std::optional<engine::Bounds> hull = VisibleHullOf(other);
    if (!hull || other->object == filmedCar.object) continue;
    const Vector3 relativeVelocity = VelocityOf(*other->object) - VelocityOf(*filmedCar.object);
    for (const Sample& sample : samples) {
      const Vector3 point = Lerp(camera, carCenter, sample.fraction);
      if (IsSoonNear(*hull, relativeVelocity, point, sample.radius)) cost += sample.cost;
    }
  }
  return cost;
}

// Returns the position that the offset reaches when it is turned around the car by this angle in degrees.
static Vector3 OrbitPosition(const Transform& car, Vector3 offset, float angle) {
  return car.Position() + engine::AngleAxis(angle, engine::Vector3Up) * offset;
}

// Returns the angle in degrees by which the camera should go around the car to see it well. The best angle has the lowest cost: its
// differences from the last frame's angle and from the intended position, and the cost of cars in the way.
float SequenceCamera::BestAngleAround(const Transform& car, Vector3 intendedOffset, const ScriptedSequence& sequence) const {
  using enum ScriptedSequence::CameraPlacement;
  constexpr float margin = 1;  // m
  constexpr float step = 5;    // degrees
  // The short shot of a wreck keeps its first angle unless a wall is in the way.
  const bool keepsAngle = sequence.cameraPlacement == BesideTarget && sequence.CurrentTime() > 0;
  // A camera that goes round the player's car but looks at another car must not go far, or it would look sideways or backwards.
  const bool looksAtTarget = sequence.customLookTarget && sequence.cameraPlacement == AroundCar && !sequence.lookAtPlayer;
  const float maxAngle = looksAtTarget ? 60 : 180;  // degrees

  float bestAngle = avoidanceAngle;
  float minCost = engine::Infinity;
  for (float deviation = 0; deviation <= maxAngle; deviation += step)
    for (const float angle : {deviation, -deviation}) {
      float cost = std::abs(angle - avoidanceAngle);
      if (!keepsAngle) cost += deviation;
      if (cost >= minCost) continue;  // the following checks are slow, and only add to the cost

      const Vector3 position = OrbitPosition(car, intendedOffset, angle);
      if (!chaseCamera.AntiClipSolver()->IsFree(car, position, margin)) continue;
      if (!keepsAngle) cost += ObstructionCost(position, car);
      if (cost >= minCost) continue;
      minCost = cost;
      bestAngle = angle;
    }
  return bestAngle;
}

// Returns a position around the car with a good view. At the intended position, a wall might push the camera so close that half of
// the car is cut off, or another car might hide it. The camera begins at the best position, and later moves there gradually.
Vector3 SequenceCamera::FindUnobstructedPosition(const ScriptedSequence& sequence, const Transform& car, Vector3 intendedPosition) {
  constexpr float smoothTime = .25f;  // s
  const Vector3 offset = intendedPosition - car.Position();
  const float bestAngle = BestAngleAround(car, offset, sequence);
  const bool isFirstFrame = sequence.CurrentTime() <= 0;
  if (isFirstFrame) {
    avoidanceAngle = bestAngle;
    avoidanceSpeed = 0;
  } else {
    avoidanceAngle = engine::SmoothDamp(avoidanceAngle, bestAngle, avoidanceSpeed, smoothTime, Timers::UIDT());
  }
  return OrbitPosition(car, offset, avoidanceAngle);
}

}  // namespace KovraEngine
