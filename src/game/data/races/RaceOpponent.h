#pragma once
#include "game/data/races/DOpponent.h"
#include "game/race/replays/DGhost.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

// One rival of the race that runs.
struct RaceOpponent : DData {
  Row<DOpponentCharacter> character;
  int relativePI = 0, takedownHits = 0;
  std::string carVisuals;
  engine::Shared<DGhost> ghost;  // the record it drives by, once SetupOpponentGhost has made it

  // From a set, the same seed and index give the same rival; -1: no seed. Below index 0 the seed draws another one.
  static engine::Shared<RaceOpponent> BuildRaceOpponent(
      Row<DOpponent> opponent, int index, int racePI, int seed, bool isWildCard = false);
  void SetupOpponentGhost(int racePI);
  const KovraEngine::Vehicles::VehicleDescriptor& VehicleDescriptor();
  void SetVehicleDescriptor(const KovraEngine::Vehicles::VehicleDescriptor& to);

 private:
  std::optional<KovraEngine::Vehicles::VehicleDescriptor> vehicleDescriptor;
};
