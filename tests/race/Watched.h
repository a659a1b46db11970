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

// The piece of road and the place on it.
inline std::string PieceUnder(const KovraEngine::DriftCar& car) {
  const engine::Ref<KovraEngine::TrackPiece> piece =
      GameEngine::Instance()->Level()->trackManager->GetTrackPieceUnderObject(car.object);
  const engine::Vector3 place = engine::PlaceOf(car), at = piece ? piece->object->Transform()->InverseTransformPoint(place) : place;
  return (piece ? piece->object->name : "nowhere") + " " + testing::PrintToString(std::array{at.x, at.y, at.z});
}

// Whether one looks into something that moves, and isn't the player's car.
inline bool IsViewInAnotherCar() {
  const engine::Camera& camera = *GameEngine::Instance()->Camera()->Camera();
  std::vector<engine::Renderer*> seen;
  engine::Renderer::Find(camera.Planes(), camera.cullingMask, seen);
  return std::ranges::any_of(seen, [&](const engine::Renderer* part) {
    if (!part->GetMesh() || !part->castsShadow || part->isLeftOut) return false;
    const engine::Ref<engine::RigidBody> body = part->object->Get<engine::RigidBody>(engine::Reach::Above);
    return body && body->object != GameEngine::PlayerCar()->object &&
        part->LocalBounds().Contains(part->object->Transform()->InverseTransformPoint(engine::PlaceOf(camera)));
  });
}

// What one car lives through in a race.
struct Watched {
  engine::Ref<KovraEngine::DriftCar> car;
  int falls = 0;
  bool wasFalling = false;
  float still = 0, stillMost = 0;  // s
  bool wasStuck = false;           // and was put back
  engine::Vector3 from{0}, last{0};
  std::string stillest;  // the piece and the place on it where it stood longest

  void Look(float step) {                                                               // s since the last one
    if (!car || !car->object->IsActive() || car->IsDead() || car->HasCompletedLap()) {  // or waits to be sent out
      still = 0;
      return;
    }
    if (!std::exchange(wasFalling, car->DidFallThroughLevel) && car->DidFallThroughLevel) ++falls;
    constexpr float untilBack = 3, farthest = 10;  // s; m that anybody drives in a frame
    const engine::Vector3 place = engine::PlaceOf(*car);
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
  void Judge(size_t number, float longest) const {  // s that it may stand
    EXPECT_LE(falls, 1) << "car " << number;
    EXPECT_LT(stillMost, longest) << "car " << number << " on " << stillest;
    EXPECT_FALSE(wasStuck) << "car " << number << " on " << stillest;
  }
};
