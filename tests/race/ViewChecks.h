#pragma once
#include <gtest/gtest.h>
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

// Returns the track piece below the car, and the car's place on it.
inline std::string PieceUnder(const KovraEngine::DriftCar& car) {
  const engine::Ref<KovraEngine::TrackPiece> piece =
      GameEngine::Instance()->Level()->trackManager->GetTrackPieceUnderObject(car.object);
  const engine::Vector3 place = engine::PositionOf(car),
                        at = piece ? piece->object->Transform()->InverseTransformPoint(place) : place;
  return (piece ? piece->object->name : "nowhere") + " " + testing::PrintToString(std::array{at.x, at.y, at.z});
}

// True if the camera is inside a moving object other than the player's car.
inline bool IsViewInAnotherCar() {
  const engine::Camera& camera = *GameEngine::Instance()->Camera()->Camera();
  std::vector<engine::Renderer*> seen;
  engine::Renderer::Find(camera.Planes(), camera.cullingMask, seen);
  return std::ranges::any_of(seen, [&](const engine::Renderer* part) {
    if (!part->GetMesh() || !part->castsShadow || part->isShadowOnly) return false;
    const engine::Ref<engine::RigidBody> body = part->object->Get<engine::RigidBody>(engine::Reach::Above);
    return body && body->object != GameEngine::PlayerCar()->object &&
        part->LocalBounds().Contains(part->object->Transform()->InverseTransformPoint(engine::PositionOf(camera)));
  });
}

// Records falls and standstills of one car during a race.
struct Watched {
  engine::Ref<KovraEngine::DriftCar> car;
  int falls = 0;
  bool wasFalling = false;
  float still = 0, stillMost = 0;  // s
  bool wasStuck = false;           // the car stood still and was respawned
  engine::Vector3 from{0}, last{0};
  std::string stillest;  // track piece and place of the longest standstill

  void Look(float step) {                                                               // step: s since the last call
    if (!car || !car->object->IsActive() || car->IsDead() || car->HasCompletedLap()) {  // inactive cars wait for their start
      still = 0;
      return;
    }
    if (!std::exchange(wasFalling, car->DidFallThroughLevel) && car->DidFallThroughLevel) ++falls;
    constexpr float untilBack = 3, farthest = 10;  // s; more m than any car drives in a frame
    const engine::Vector3 place = engine::PositionOf(*car);
    const float moved = engine::Distance(std::exchange(last, place), place);
    wasStuck |= still >= untilBack && moved > farthest;
    if (engine::Distance(place, from) > 5) {
      from = place;
      still = 0;
    }
    if ((still += step) <= stillMost) return;
    stillMost = still;
    stillest = PieceUnder(*car);
  }
  void Judge(size_t number, float longest) const {  // longest: maximum standstill in s
    EXPECT_LE(falls, 1) << "car " << number;
    EXPECT_LT(stillMost, longest) << "car " << number << " on " << stillest;
    EXPECT_FALSE(wasStuck) << "car " << number << " on " << stillest;
  }
};
