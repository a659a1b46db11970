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

// What is wrong with the view of an object. TooSmall: it is far away. Hidden: by scenery. BehindCar: hidden by another car.
// SeenFromWithin: the camera is inside the scenery.
ENUM(ViewFault, None, OutOfPicture, TooSmall, Hidden, BehindCar, SeenFromWithin)

// Returns what hides a point from the eye, or None. isSubject: returns true for hits of the object to which the point belongs
inline ViewFault FaultAt(
    engine::Vector3 eye, engine::Vector3 point, const std::function<bool(const engine::RaycastHit&)>& isSubject) {
  constexpr int cars = LayerMasks::Vehicle | LayerMasks::EngineRivalCar | LayerMasks::EngineCivilian;
  const Scenery::Hit hit = Scenery::FirstHit(eye, point);
  if (hit.fraction < 1) return hit.isFront ? ViewFault::Hidden : ViewFault::SeenFromWithin;
  const engine::RaycastHit carHit = engine::Physics::Linecast(eye, point, cars, engine::Triggers::Ignore);
  return carHit && !isSubject(carHit) ? ViewFault::BehindCar : ViewFault::None;
}

// Returns what hides an object in the picture, or None. It counts as hidden if the same kind of obstacle covers enough of its
// points.
//   offsets: positions of the points, relative to its centre
//   isSubject: returns true for hits of the object itself
inline ViewFault WhatHides(const engine::Camera& camera, engine::Vector3 center, const std::array<engine::Vector3, 5>& offsets,
    int minHiddenPoints, const std::function<bool(const engine::RaycastHit&)>& isSubject) {
  // Share of the line of sight that is checked. The ground below the object would otherwise count as an obstacle.
  constexpr float checkedPart = .97f;
  const engine::Vector3 eye = engine::PositionOf(camera);
  std::map<ViewFault, int> counts;
  for (const engine::Vector3& offset : offsets) {
    const ViewFault fault = FaultAt(eye, eye + (center + offset - eye) * checkedPart, isSubject);
    if (++counts[fault] >= minHiddenPoints) return fault;
  }
  return ViewFault::None;
}

// Checks how the race camera shows a car in this frame.
inline ViewFault CheckView(const KovraEngine::DriftCar& car) {
  constexpr float minWidth = .03f;    // share of the picture's width
  constexpr int minHiddenPoints = 4;  // of the five points that are checked
  const engine::Camera& camera = *GameEngine::Instance()->Camera()->Camera();
  const engine::Bounds bounds = car.vehicle->MeshCollider->WorldBounds();
  if (!IsInPicture(camera, bounds.center)) return ViewFault::OutOfPicture;
  if (WidthInPicture(camera, bounds.center, 2 * engine::Magnitude(bounds.extents)) < minWidth) return ViewFault::TooSmall;

  // The bounds are larger than the hull if the car stands askew, so the points lie well within them.
  constexpr float checkedWidth = .6f, checkedHeight = .5f;  // shares of the bounds
  const float halfWidth = std::min(bounds.extents.x, bounds.extents.z);
  const engine::Vector3 right = camera.object->Transform()->Right() * (checkedWidth * halfWidth);
  const engine::Vector3 up = engine::Vector3Up * (checkedHeight * bounds.extents.y);
  const auto isCar = [&](const engine::RaycastHit& hit) {
    return hit.collider->object->Get<KovraEngine::DriftCar>(engine::Scope::Ancestors).Get() == &car;
  };
  return WhatHides(camera, bounds.center, {engine::Vector3Zero, right, -right, up, -up}, minHiddenPoints, isCar);
}

// Returns whether the car is visible near the centre of the picture, where no gauge covers it.
inline bool IsInMiddleOfPicture(const KovraEngine::DriftCar& car) {
  constexpr float margin = 1 / 6.f;
  const engine::Vector3 center = car.vehicle->MeshCollider->WorldBounds().center;
  return CheckView(car) == ViewFault::None &&
      DistanceToEdge(GameEngine::Instance()->Camera()->Camera()->WorldToViewport(center)) > margin;
}

// Returns the object that the race camera shows: the target of the current scripted sequence if it has one, or else the player's
// car.
inline engine::SceneObject& CameraSubject(const GameEngine& race) {
  const engine::Ref<KovraEngine::ScriptedSequence> sequence = race.CurrentScriptedSequence();
  const bool looksElsewhere = sequence && sequence->customLookTarget && !sequence->lookAtPlayer;
  return looksElsewhere ? *sequence->customLookTarget->object : *GameEngine::PlayerCar()->object;
}

// True if the camera is inside a moving object other than the player's car, such as a wreck or a rock.
inline bool IsCameraInMovingObject() {
  const engine::Camera& camera = *GameEngine::Instance()->Camera()->Camera();
  std::vector<engine::Renderer*> visibleRenderers;
  engine::Renderer::Find(camera.Planes(), camera.cullingMask, visibleRenderers);
  return std::ranges::any_of(visibleRenderers, [&](const engine::Renderer* renderer) {
    const bool isSolid = renderer->castsShadow && !renderer->isShadowOnly;  // unlike glows and hidden objects
    if (!renderer->GetMesh() || !isSolid) return false;
    const engine::Ref<engine::RigidBody> body = renderer->object->Get<engine::RigidBody>(engine::Scope::Ancestors);
    return body && body->object != GameEngine::PlayerCar()->object &&
        renderer->LocalBounds().Contains(renderer->object->Transform()->InverseTransformPoint(engine::PositionOf(camera)));
  });
}
