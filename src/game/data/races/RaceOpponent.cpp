#include "game/data/races/RaceOpponent.h"
#include "core/RandomNorv.h"

using KovraEngine::Vehicles::VehicleDescriptor;

// Returns the number that selects an opponent's driver and car from a set. The number is different for each index of a race:
//   index                       0  1  2  3  4  5
//   seed -1, none               1  0  2  3  4  5
//   seed 5                      5  6  7  8  9  10
//   seed -3, as missions have   3  2  1  0  4  5
static int ChoiceFor(int seed, int index) {
  if (seed < 0 && index > -seed) return index;
  return std::abs(index + seed);
}

engine::Shared<RaceOpponent> RaceOpponent::BuildRaceOpponent(Row<DOpponent> opponent, const RaceOpponentOptions& options) {
  auto rival = engine::MakeShared<RaceOpponent>();
  rival->id = opponent->id;
  rival->takedownHits = opponent->takedownHits;
  if (Row<DOpponentSet> set = opponent->opponentSet) {
    const bool hasSeed = options.seed != RaceOpponentOptions::NoSeed;
    // The functions of the set draw random numbers, too, which must be the same for the same seed.
    if (hasSeed) RandomNorv::InitState(options.seed);
    constexpr int manyChoices = 9999;  // more than any set has
    const bool isDrawn = options.index < 0;
    const int choice = ChoiceFor(isDrawn ? RandomNorv::Range(0, manyChoices) : options.seed, options.index);

    rival->relativePI = set->GetRelativePI(opponent->relativePI, options.isWildCard);
    rival->character = set->GetCharacter(choice);
    rival->SetVehicleDescriptor(set->GetCarVisuals(choice, options.racePI, opponent->relativePI));
  } else {
    rival->relativePI = opponent->relativePI;
    rival->character = opponent->character;
    if (rival->character) rival->carVisuals = rival->character->carVisuals;
  }
  return rival;
}

const VehicleDescriptor& RaceOpponent::VehicleDescriptor() {
  if (!vehicleDescriptor) vehicleDescriptor.emplace(carVisuals);
  return *vehicleDescriptor;
}
void RaceOpponent::SetVehicleDescriptor(const KovraEngine::Vehicles::VehicleDescriptor& to) {
  vehicleDescriptor = to;
  carVisuals = to.ToString();
}

void RaceOpponent::SetupOpponentGhost(int racePI) {
  constexpr int notAPlayer = -2;  // user id that marks a computer opponent
  ghost = engine::MakeShared<DGhost>(notAPlayer, character ? character->Name() : "", VehicleDescriptor(), racePI + relativePI);
  if (!character) return;
  ghost->id = character->id;
  ghost->SetAvatar("", character->avatarImage, 0);
}
