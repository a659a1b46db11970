#pragma once
#include <algorithm>
#include <array>
#include <functional>
#include <map>
#include <vector>
#include "core/Layers.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Renderer.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/race/Picture.h"
#include "tests/race/Scenery.h"

// ---- how well an object is visible

// What is wrong with the view of an object:
//   TooSmall         it is far away
//   Hidden           it is behind scenery
//   BehindCar        it is behind another car
//   SeenFromWithin   the camera is inside the scenery
ENUM(ViewFault, None, OutOfPicture, TooSmall, Hidden, BehindCar, SeenFromWithin)

// Returns true if a ray has hit the object itself, and not another car.
using IsSubject = std::function<bool(const engine::RaycastHit&)>;

// Returns what hides one point of an object from the eye, or None.
inline ViewFault WhatHidesPoint(engine::Vector3 eye, engine::Vector3 point, const IsSubject& isSubject) {
  const SceneryHit sceneryHit = FirstSceneryHit(eye, point);
  if (sceneryHit.fraction < 1) return sceneryHit.isFront ? ViewFault::Hidden : ViewFault::SeenFromWithin;
  constexpr int cars = LayerMasks::Vehicle | LayerMasks::EngineRivalCar | LayerMasks::EngineCivilian;
  const engine::RaycastHit carHit = engine::Physics::Linecast(eye, point, cars, engine::Triggers::Ignore);
  return carHit && !isSubject(carHit) ? ViewFault::BehindCar : ViewFault::None;
}

// Returns what hides an object from the eye, or None. Some of its points are checked: the object counts as hidden if the same kind
// of obstacle covers at least minHiddenPoints of them.
inline ViewFault WhatHides(
    engine::Vector3 eye, const std::array<engine::Vector3, 5>& points, int minHiddenPoints, const IsSubject& isSubject) {
  constexpr float checkedPart = .97f;  // of the line of sight; the end is left out, since it may touch the ground below the object
  std::map<ViewFault, int> counts;
  for (const engine::Vector3& point : points) {
    const ViewFault fault = WhatHidesPoint(eye, eye + (point - eye) * checkedPart, isSubject);
    const bool isVisible = fault == ViewFault::None;
    if (!isVisible && ++counts[fault] >= minHiddenPoints) return fault;
  }
  return ViewFault::None;
}

// ---- how the race camera shows a car

// Returns what is wrong with the view of the car in this frame.
inline ViewFault CheckView(const KovraEngine::DriftCar& car) {
  constexpr float minWidth = .03f;  // share of the picture's width
  const engine::Camera& camera = *GameEngine::Instance()->Camera()->Camera();
  const engine::Bounds bounds = car.vehicle->MeshCollider->WorldBounds();
  const engine::Vector3 center = bounds.center;
  if (!IsInPicture(camera, center)) return ViewFault::OutOfPicture;
  if (WidthInPicture(camera, center, 2 * engine::Magnitude(bounds.extents)) < minWidth) return ViewFault::TooSmall;

  // Checks the middle of the car and a point towards each side. The bounds are larger than the hull if the car stands askew, so the
  // points lie well within them.
  constexpr float checkedWidth = .6f, checkedHeight = .5f;  // shares of the bounds
  const float halfWidth = std::min(bounds.extents.x, bounds.extents.z);
  const engine::Vector3 right = camera.object->Transform()->Right() * (checkedWidth * halfWidth);
  const engine::Vector3 up = engine::Vector3Up * (checkedHeight * bounds.extents.y);
  const auto isCar = [&](const engine::RaycastHit& hit) {
    return hit.collider->object->Get<KovraEngine::DriftCar>(engine::Scope::Ancestors).Get() == &car;
  };
  return WhatHides(
      engine::PositionOf(camera), {center, center + right, center - right, center + up, center - up}, /*minHiddenPoints=*/4, isCar);
}

// Returns whether the car is visible near the centre of the picture, where no gauge covers it.
inline bool IsInMiddleOfPicture(const KovraEngine::DriftCar& car) {
  constexpr float margin = 1 / 6.f;  // share of the picture's size
  const engine::Vector3 center = car.vehicle->MeshCollider->WorldBounds().center;
  return CheckView(car) == ViewFault::None &&
      DistanceToEdge(GameEngine::Instance()->Camera()->Camera()->WorldToViewport(center)) > margin;
}

// ---- the race camera

// Returns the object that the camera shows: the target of the current scripted sequence if it has one, or else the player's car.
inline engine::SceneObject& CameraSubject(const GameEngine& race) {
  const engine::Ref<KovraEngine::ScriptedSequence> sequence = race.CurrentScriptedSequence();
  const bool looksElsewhere = sequence && sequence->customLookTarget && !sequence->lookAtPlayer;
  return looksElsewhere ? *sequence->customLookTarget->object : *GameEngine::PlayerCar()->object;
}

// Returns whether the camera is inside a moving object other than the player's car, such as a wreck or a rock.
inline bool IsCameraInMovingObject() {
  const engine::Camera& camera = *GameEngine::Instance()->Camera()->Camera();
  const auto isMovingObject = [](const engine::Renderer& renderer) {
    const bool isSolid = renderer.GetMesh() && renderer.castsShadow && !renderer.isShadowOnly;  // unlike glows and hidden objects
    if (!isSolid) return false;
    const engine::Ref<engine::RigidBody> body = renderer.object->Get<engine::RigidBody>(engine::Scope::Ancestors);
    return body && body->object != GameEngine::PlayerCar()->object;
  };
  const auto containsCamera = [&](const engine::Renderer& renderer) {
    return renderer.LocalBounds().Contains(renderer.object->Transform()->InverseTransformPoint(engine::PositionOf(camera)));
  };
  std::vector<engine::Renderer*> visibleRenderers;
  engine::Renderer::Find(camera.Planes(), camera.cullingMask, visibleRenderers);
  return std::ranges::any_of(
      visibleRenderers, [&](const engine::Renderer* renderer) { return isMovingObject(*renderer) && containsCamera(*renderer); });
}
