#pragma once
#include "game/data/races/DOpponent.h"
#include "game/race/replays/DGhost.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

// An opponent in the current race.
struct RaceOpponent : DData {
  Row<DOpponentCharacter> character;
  int relativePI = 0, takedownHits = 0;
  std::string carVisuals;
  engine::Shared<DGhost> ghost;  // created by SetupOpponentGhost

  // The same seed and index choose the same opponent from a set; seed -1: random. If the index is below 0, the seed determines
  // another random choice.
  static engine::Shared<RaceOpponent> BuildRaceOpponent(
      Row<DOpponent> opponent, int index, int racePI, int seed, bool isWildCard = false);
  void SetupOpponentGhost(int racePI);
  const KovraEngine::Vehicles::VehicleDescriptor& VehicleDescriptor();
  void SetVehicleDescriptor(const KovraEngine::Vehicles::VehicleDescriptor& to);

 private:
  std::optional<KovraEngine::Vehicles::VehicleDescriptor> vehicleDescriptor;
};
