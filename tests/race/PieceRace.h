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

// Where and how a car drives on a track piece.
struct CarPlacement {
  float z;               // m from the start of the piece
  float lateralOffset;   // m to the right of the road's centre
  float heading;         // degrees to the right, relative to the road
  float speed;           // m/s
  float driftAngle = 0;  // degrees to the right, between the heading and the car's orientation
};

// A race of one car, controlled by the test, on a road that repeats one track piece.
struct PieceRace : WholeRace {
  const std::string piece;

  explicit PieceRace(const std::string& pieceName) : WholeRace({.rivals = 0}), piece(pieceName) {
    rules.level = EndlessLevelOf(content::ReadPieceName(pieceName).area);
    KovraEngine::TrackManager::overrideTrackPieces = {pieceName};  // all races use this piece until the next Reset()
    Start();
    Player().SwitchToPlayerControlled();
  }

  // Puts the car on one of the repeated pieces.
  void PlaceCar(const CarPlacement& placement) const {
    // The first two pieces are the road behind the start, and the start.
    constexpr size_t firstRepeatedPiece = 2;
    const auto& pieces = race->Level()->trackManager->ActiveTrackPieces();
    const engine::Transform& transform = *pieces.at(firstRepeatedPiece)->object->Transform();
    const content::Piece& model = content::LoadPiece(piece);
    const float heading = model.Yaw(placement.z) * engine::Rad2Deg + placement.heading;
    const engine::Vector3 position = model.PositionAt(placement.z, placement.lateralOffset, /*h=*/.5f);
    Player().RespawnAt(transform.TransformPoint(position), engine::Euler(0, heading + placement.driftAngle, 0));
    Player().Handling()->SetVelocity(engine::Euler(0, heading, 0) * engine::Vector3(0, 0, placement.speed));
  }
  // Fails if the car becomes slower than this, in m/s, within the next seconds.
  void ExpectSpeedAbove(float minSpeed, float seconds) const {
    for (float time = 0; time < seconds; time += 1 / 60.f) {
      world::Frames(1, 1 / 60.);
      ASSERT_GT(engine::Magnitude(Player().Handling()->velocity()), minSpeed) << piece << ", after " << time << " s";
    }
  }
};
