#include "game/data/races/RaceOpponent.h"
#include "core/RandomNorv.h"

using KovraEngine::Vehicles::VehicleDescriptor;

engine::Shared<RaceOpponent> RaceOpponent::BuildRaceOpponent(Row<DOpponent> row, const RaceOpponentOptions& options) {
  auto opponent = engine::MakeShared<RaceOpponent>();
  opponent->id = row->id;
  opponent->takedownHits = row->takedownHits;
  if (row->opponentSet) {
    opponent->ChooseFromSet(*row, options);
  } else {
    opponent->relativePI = row->relativePI;
    opponent->character = row->character;
    if (row->character) opponent->carVisuals = row->character->carVisuals;
  }
  return opponent;
}

// Returns the number that selects the driver and the car from a set. Each opponent of a race has another number:
//   index                       0  1  2  3  4  5
//   seed 5                      5  6  7  8  9  10
//   seed -3, as missions have   3  2  1  0  4  5
static int ChoiceAtStart(int seed, int index) {
  if (seed < 0 && index > -seed) return index;
  return std::abs(index + seed);
}

// Opponents who join later differ from those at the start.
static int ChoiceForLaterOpponent(int negativeIndex) {
  constexpr int manyChoices = 9999;  // more than any set has
  return std::abs(negativeIndex + RandomNorv::Range(0, manyChoices));
}

// The same seed has to give the same opponent, so the order in which random numbers are drawn must stay as it is.
void RaceOpponent::ChooseFromSet(const DOpponent& row, const RaceOpponentOptions& options) {
  if (options.seed != RaceOpponentOptions::NoSeed) RandomNorv::InitState(options.seed);
  const int choice = options.index < 0 ? ChoiceForLaterOpponent(options.index) : ChoiceAtStart(options.seed, options.index);
  const DOpponentSet& set = *row.opponentSet;
  relativePI = set.GetRelativePI(row.relativePI, options.isWildCard);
  character = set.GetCharacter(choice);
  SetVehicleDescriptor(set.GetCarVisuals(choice, options.racePI, row.relativePI));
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
  ghost->aiAvatar = character->avatarImage;
}
