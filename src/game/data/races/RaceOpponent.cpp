#include "game/data/races/RaceOpponent.h"
#include "core/RandomNorv.h"

using KovraEngine::Vehicles::VehicleDescriptor;

engine::Shared<RaceOpponent> RaceOpponent::BuildRaceOpponent(Row<DOpponent> opponent, const RaceOpponentOptions& options) {
  auto rival = engine::MakeShared<RaceOpponent>();
  rival->id = opponent->id;
  rival->takedownHits = opponent->takedownHits;
  if (Row<DOpponentSet> set = opponent->opponentSet) {
    int seed = options.seed;
    if (seed != -1) RandomNorv::InitState(seed);
    if (options.index < 0) seed = RandomNorv::Range(0, 9999);
    // With a negative seed, the sum rises to 0 with the index. Beyond that, its absolute value would repeat the earlier choices.
    const int choice = seed < 0 && options.index > -seed ? options.index : std::abs(options.index + seed);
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
  ghost = engine::MakeShared<DGhost>(/*userID=*/-2, character ? character->Name() : "", VehicleDescriptor(), racePI + relativePI);
  if (!character) return;
  ghost->id = character->id;
  ghost->SetAvatar("", character->avatarImage, 0);
}
