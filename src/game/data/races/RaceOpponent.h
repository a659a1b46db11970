#pragma once
#include <optional>
#include <string>
#include "game/data/races/DOpponent.h"
#include "game/race/replays/DGhost.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

// These options decide which driver, car and strength an opponent gets if its row refers to a set of them.
struct RaceOpponentOptions {
  static constexpr int NoSeed = -1;

  int index = 0;            // 0, 1, 2 … for opponents at the start of a race; 0, -1, -2 … for those who join later
  int racePI = 0;           // performance index for which the race is made
  int seed = NoSeed;        // the same seed and index give the same opponent; missions have seeds below -1
  bool isWildCard = false;  // the opponent is up to 5 PI better; ignores the range of its set
};

// An opponent in the current race. Its id is that of the DOpponent from which it was built.
struct RaceOpponent : DData {
  Row<DOpponentCharacter> character;  // null: the opponent has no name and no picture
  int relativePI = 0;                 // performance index relative to that of the race
  int takedownHits = 0;               // number of hits until it is taken down
  std::string carVisuals;             // VehicleDescriptor() as a text
  engine::Shared<DGhost> ghost;       // null until SetupOpponentGhost creates it

  static engine::Shared<RaceOpponent> BuildRaceOpponent(Row<DOpponent> row, const RaceOpponentOptions& options);
  // Builds an opponent for a pool of cars that join during the race. number: of the car in its pool, from 0
  static engine::Shared<RaceOpponent> BuildPooledOpponent(Row<DOpponent> row, int number, int racePI, int seed) {
    return BuildRaceOpponent(row, {.index = -number, .racePI = racePI, .seed = seed});
  }
  const KovraEngine::Vehicles::VehicleDescriptor& VehicleDescriptor();
  void SetupOpponentGhost(int racePI);

 private:
  void ChooseFromSet(const DOpponent& row, const RaceOpponentOptions& options);
  void SetVehicleDescriptor(const KovraEngine::Vehicles::VehicleDescriptor& to);
  std::optional<KovraEngine::Vehicles::VehicleDescriptor> vehicleDescriptor;  // cached by VehicleDescriptor()
};

// ---- not used by the game yet

// An opponent whose recording is stored as text. Races use RaceOpponent instead.
struct RaceOpponentData {
  Row<DOpponentCharacter> character;
  int relativePI = 0;
  std::string replayData;
  int takedownHits = 0;
  engine::Shared<DGhost> Ghost;
};
