#pragma once
#include <gtest/gtest.h>
#include <array>
#include <string>
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"

constexpr float maxMovementPerFrame = 3;  // m; a car that has moved further was put in another place

// Returns the name of the piece's model, without the "(Clone)" of copies.
inline std::string ModelNameOf(const KovraEngine::TrackPiece& piece) {
  const std::string& name = piece.object->name;
  return name.substr(0, name.find('('));
}

// Returns the track piece below the car, and the car's position on it in m, for reports: "trackPiece_LA_RVR_start(Clone) { 1.5, 0,
// 20 }". Without a piece, returns "nowhere" and the position in the world.
inline std::string PlaceOf(const KovraEngine::DriftCar& car) {
  const engine::Ref<KovraEngine::TrackPiece> piece =
      GameEngine::Instance()->Level()->trackManager->GetTrackPieceUnderObject(car.object);
  const engine::Vector3 position = engine::PositionOf(car);
  const engine::Vector3 localPosition = piece ? piece->object->Transform()->InverseTransformPoint(position) : position;
  return (piece ? piece->object->name : "nowhere") + " " +
      testing::PrintToString(std::array{localPosition.x, localPosition.y, localPosition.z});
}
