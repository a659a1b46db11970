#pragma once
#include <optional>
#include <string>
#include "game/data/races/DOpponent.h"
#include "game/race/replays/DGhost.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

// How BuildRaceOpponent chooses driver and car if the opponent's row has a set of them. Unless there is no seed, the same seed and
// index give the same choice.
struct RaceOpponentOptions {
  static constexpr int NoSeed = -1;

  // 0, 1, 2 … for opponents at the start. For cars that join later: 0 for the first one, which repeats the first opponent of the
  // start, and -1, -2 … for further ones, which are drawn at random.
  int index = 0;
  int racePI = 0;           // performance index for which the race is made
  int seed = NoSeed;        // NoSeed: another choice each time; missions have seeds below -1
  bool isWildCard = false;  // the opponent is up to 5 PI better; ignores the range of its set
};

// An opponent in the current race. Its id is that of the DOpponent from which it was built.
struct RaceOpponent : DData {
  Row<DOpponentCharacter> character;
  int relativePI = 0;            // performance index relative to that of the race
  int takedownHits = 0;          // number of hits until it is taken down
  std::string carVisuals;        // VehicleDescriptor() as a text
  engine::Shared<DGhost> ghost;  // created by SetupOpponentGhost

  static engine::Shared<RaceOpponent> BuildRaceOpponent(Row<DOpponent> opponent, const RaceOpponentOptions& options);
  // Builds an opponent for a pool of cars that join during the race. number: of the car in its pool, from 0
  static engine::Shared<RaceOpponent> BuildPooledOpponent(Row<DOpponent> opponent, int number, int racePI, int seed) {
    return BuildRaceOpponent(opponent, {.index = -number, .racePI = racePI, .seed = seed});
  }
  void SetupOpponentGhost(int racePI);
  const KovraEngine::Vehicles::VehicleDescriptor& VehicleDescriptor();
  void SetVehicleDescriptor(const KovraEngine::Vehicles::VehicleDescriptor& to);

 private:
  std::optional<KovraEngine::Vehicles::VehicleDescriptor> vehicleDescriptor;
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
