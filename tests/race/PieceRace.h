#pragma once
#include <string>
#include "content/tracks/PieceModel.h"
#include "game/race/track/TrackManager.h"
#include "tests/race/WholeRace.h"

// Returns the level with an endless road through the area.
inline std::string EndlessLevelOf(content::Area area) {
  const content::AreaInfo& info = content::InfoOf(area);
  return std::string("track_") + info.region + "_" + info.code + "_Endless";
}

// Where and how a car drives on a track piece. Angles are in degrees, clockwise from above.
struct CarPlacement {
  float z;               // m from the start of the piece
  float lateralOffset;   // m to the right of the road's centre
  float heading;         // from the road's direction to that of the car's movement
  float speed;           // m/s
  float driftAngle = 0;  // from the direction of movement to the car's front
};

// A race of one car, controlled by the test, on a road that repeats one track piece.
struct PieceRace : WholeRace {
  const std::string piece;  // name of the repeated piece

  explicit PieceRace(const std::string& pieceName) : WholeRace({.rivals = 0}), piece(pieceName) {
    rules.level = EndlessLevelOf(content::ReadPieceName(pieceName).area);
    KovraEngine::TrackManager::overrideTrackPieces = {pieceName};  // applies to all races until the next Reset()
    Start();
    Player().SwitchToPlayerControlled();
  }

  // Puts the car on one of the repeated pieces.
  void PlaceCar(const CarPlacement& placement) const {
    constexpr size_t firstRepeatedPiece = 2;  // the first two are the road behind the start, and the start
    constexpr float height = .5f;             // m above the road
    const auto& pieces = race->Level()->trackManager->ActiveTrackPieces();
    const engine::Transform& transform = *pieces.at(firstRepeatedPiece)->object->Transform();
    const content::Piece& road = content::LoadPiece(piece);
    const engine::Vector3 position = transform.TransformPoint(road.PositionAt(placement.z, placement.lateralOffset, height));
    const float heading = road.Yaw(placement.z) * engine::Rad2Deg + placement.heading;
    Player().RespawnAt(position, engine::Euler(0, heading + placement.driftAngle, 0));
    Player().Handling()->SetVelocity(engine::Euler(0, heading, 0) * engine::Vector3(0, 0, placement.speed));
  }
  // Drives for some seconds. Fails if the car becomes slower than minSpeed, in m/s.
  void ExpectSpeedAbove(float minSpeed, float seconds) const {
    for (float time = 0; time < seconds; time += 1 / 60.f) {
      world::Frames(1, 1 / 60.);
      ASSERT_GT(engine::Magnitude(Player().Handling()->velocity()), minSpeed) << piece << ", after " << time << " s";
    }
  }
};
