#pragma once
#include <gtest/gtest.h>
#include <algorithm>
#include <array>
#include <string>
#include <vector>
#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"

// Returns the track piece below the car, and the car's position on it.
inline std::string PieceUnder(const KovraEngine::DriftCar& car) {
  const engine::Ref<KovraEngine::TrackPiece> piece =
      GameEngine::Instance()->Level()->trackManager->GetTrackPieceUnderObject(car.object);
  const engine::Vector3 position = engine::PositionOf(car);
  const engine::Vector3 localPosition = piece ? piece->object->Transform()->InverseTransformPoint(position) : position;
  return (piece ? piece->object->name : "nowhere") + " " +
      testing::PrintToString(std::array{localPosition.x, localPosition.y, localPosition.z});
}

// True if the camera is inside a moving object other than the player's car.
inline bool IsViewInAnotherCar() {
  const engine::Camera& camera = *GameEngine::Instance()->Camera()->Camera();
  std::vector<engine::Renderer*> visibleRenderers;
  engine::Renderer::Find(camera.Planes(), camera.cullingMask, visibleRenderers);
  return std::ranges::any_of(visibleRenderers, [&](const engine::Renderer* renderer) {
    if (!renderer->GetMesh() || !renderer->castsShadow || renderer->isShadowOnly) return false;
    const engine::Ref<engine::RigidBody> body = renderer->object->Get<engine::RigidBody>(engine::Scope::Ancestors);
    return body && body->object != GameEngine::PlayerCar()->object &&
        renderer->LocalBounds().Contains(renderer->object->Transform()->InverseTransformPoint(engine::PositionOf(camera)));
  });
}

// Records falls and standstills of one car during a race.
struct DrivingMonitor {
  engine::Ref<KovraEngine::DriftCar> car;
  int falls = 0;
  bool wasFalling = false;
  float standstill = 0;         // s
  float longestStandstill = 0;  // s
  bool wasStuck = false;        // the car stood still and was respawned
  engine::Vector3 standstillStart{0};
  engine::Vector3 lastPosition{0};
  std::string standstillPosition;  // of the longest one, with its track piece

  // deltaTime: s since the last call.
  void Update(float deltaTime) {
    const bool isDriving = car && car->object->IsActive() && !car->IsDead() && !car->HasCompletedLap();
    if (!isDriving) {
      standstill = 0;
      return;
    }
    if (car->DidFallThroughLevel && !wasFalling) ++falls;
    wasFalling = car->DidFallThroughLevel;
    constexpr float respawnTime = 3;   // s after which a stuck car is put back
    constexpr float maxMovement = 10;  // m; more than any car drives in a frame
    const engine::Vector3 position = engine::PositionOf(*car);
    const float movement = engine::Distance(lastPosition, position);
    lastPosition = position;
    wasStuck |= standstill >= respawnTime && movement > maxMovement;
    if (engine::Distance(position, standstillStart) > 5) {
      standstillStart = position;
      standstill = 0;
    }
    standstill += deltaTime;
    if (standstill <= longestStandstill) return;
    longestStandstill = standstill;
    standstillPosition = PieceUnder(*car);
  }
  void ExpectSteadyDriving(size_t index, float maxStandstill) const {  // s
    EXPECT_LE(falls, 1) << "car " << index;
    EXPECT_LT(longestStandstill, maxStandstill) << "car " << index << " on " << standstillPosition;
    EXPECT_FALSE(wasStuck) << "car " << index << " on " << standstillPosition;
  }
};
