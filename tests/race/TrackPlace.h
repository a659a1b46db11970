#pragma once
#include <gtest/gtest.h>
#include <array>
#include <string>
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"

// Where a car is on the track.

// Returns the name of the piece's model, without the "(Clone)" of copies.
inline std::string ModelNameOf(const KovraEngine::TrackPiece& piece) {
  const std::string& name = piece.object->name;
  return name.substr(0, name.find('('));
}

// Returns a text for reports: the track piece below the car, and the car's position on it in m. Beside the track, returns "nowhere"
// and the position in the world.
inline std::string PlaceOf(const KovraEngine::DriftCar& car) {
  const auto textOf = [](engine::Vector3 position) {
    return testing::PrintToString(std::array{position.x, position.y, position.z});
  };
  const engine::Vector3 position = engine::PositionOf(car);
  const engine::Ref<KovraEngine::TrackPiece> piece =
      GameEngine::Instance()->Level()->trackManager->GetTrackPieceUnderObject(car.object);
  if (!piece) return "nowhere " + textOf(position);
  return piece->object->name + " " + textOf(piece->object->Transform()->InverseTransformPoint(position));
}

// m; a car that has moved further was put in another place, since it would have driven at more than 600 km/h
constexpr float maxMovementPerFrame = 3;
