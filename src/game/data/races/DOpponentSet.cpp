#include "game/data/races/DOpponentSet.h"
#include <set>
#include "core/QuonLog.h"
#include "core/RandomNorv.h"
#include "core/Wildcard.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/OpponentCharacter.h"

using KovraEngine::Vehicles::VehicleDescriptor;

Row<DOpponentCharacter> DOpponentSet::GetCharacter(int seedIndex) const {
  if (characters.empty()) return Data_Gameplay::OpponentCharacter().Item(0);
  return characters[seedIndex % characters.size()];
}

int DOpponentSet::GetRelativePI(int opponentRelativePI, bool isWildCard) const {
  constexpr int wildCardMax = 5;
  const int min = isWildCard ? 0 : relativePIMin;
  const int max = isWildCard ? wildCardMax : relativePIMax;
  return opponentRelativePI + RandomNorv::Range(min, max + 1);
}

// ---- the car

// Returns true if an opponent with this car may have the performance index `pi`, give or take piBuffer.
static bool Suits(Row<DCar> car, int pi, float piBuffer) {
  const auto [minPI, maxPI] = DUpgradeData::GetPILimits({.car = car});
  const bool isOnlyForOpponents = maxPI == 0;  // GetPILimits knows only cars that players can own
  if (isOnlyForOpponents) return true;

  // The weakest cars are accepted for every performance index.
  static const float minPIOfAllCars = DUpgradeData::GetPILimits().min;  // computed once: a reload of the sheets hardly changes it
  const bool isForBeginners = minPI - piBuffer <= minPIOfAllCars && car->tier == eCarTier::Tier1;
  const bool isInRange = minPI - piBuffer <= float(pi) && float(pi) <= maxPI + piBuffer;
  return isForBeginners || isInRange;
}

Row<DCar> DOpponentSet::GetClosestValidCar(int seedIndex, int pi, float piBuffer) const {
  if (validCars.empty()) return nullptr;
  if (validCars.size() == 1) return Data_Cars::car().Item(validCars[0]);

  std::vector<Row<DCar>> candidates;
  for (const std::string& name : validCars) {
    const Row<DCar> car = Data_Cars::car().Item(name);
    if (car && Suits(car, pi, piBuffer)) candidates.push_back(car);
  }
  if (!candidates.empty()) return candidates[seedIndex % candidates.size()];

  // The error is logged once per set, since opponents are chosen each time that a race is shown.
  static engine::Static<std::set<std::string>> reportedSets;
  if (reportedSets.insert(id).second)
    QuonLog::LogError("No cars are valid for set " + id + ", for a PI of " + std::to_string(pi) + ". Fallback = random car");
  return Data_Cars::car().Item(validCars[seedIndex % validCars.size()]);
}

// ---- its parts

using Parts = std::vector<Row<DPart>>;

// Returns the parts of a type that fit the car and have one of the ids. patterns: ids in which "*" stands for any text
static Parts FindPermittedParts(Row<DCar> car, DPart::ePartType type, const std::vector<std::string>& patterns) {
  const Parts fitting = DPart::GetPartsForCar(car, type);
  Parts permitted;
  for (const std::string& pattern : patterns) {
    const Wildcard wildcard(pattern);
    for (Row<DPart> part : fitting)
      if (wildcard.IsMatch(part->id)) permitted.push_back(part);
  }
  return permitted;
}

// For slots that can't stay empty: returns all parts that fit the car if none of them is permitted.
static Parts FindPermittedOrAnyParts(Row<DCar> car, DPart::ePartType type, const std::vector<std::string>& patterns) {
  const Parts permitted = FindPermittedParts(car, type, patterns);
  return permitted.empty() ? DPart::GetPartsForCar(car, type) : permitted;
}

static void AssignRandomPart(const Parts& candidates, int seedIndex, VehicleDescriptor& descriptor) {
  if (!candidates.empty()) descriptor.SetPart(candidates[seedIndex % candidates.size()]);
}

static bool Happens(float chance) { return chance >= 1 || RandomNorv::Value() <= chance; }

VehicleDescriptor DOpponentSet::GetCarVisuals(int seedIndex, int racePI, int opponentRelativePI) const {
  constexpr float piTolerance = 30;  // accepts cars that miss the performance index a little, for more variety
  const Row<DCar> car = GetClosestValidCar(seedIndex, racePI + opponentRelativePI, piTolerance);
  VehicleDescriptor descriptor(car);
  if (!car) return descriptor;

  using enum DPart::ePartType;
  for (DPart::ePartType type : {Front, Hood, Side, Rear}) AssignRandomPart(DPart::GetPartsForCar(car, type), seedIndex, descriptor);
  AssignRandomPart(FindPermittedOrAnyParts(car, Paint, validPaints), seedIndex, descriptor);
  AssignRandomPart(FindPermittedOrAnyParts(car, Rim, validRims), seedIndex, descriptor);
  if (Happens(chanceOfDecal)) AssignRandomPart(FindPermittedParts(car, Decal, validDecals), seedIndex, descriptor);

  // Opponents have no wings, since sets don't list permitted wings. The random number is still drawn: otherwise, the next
  // random numbers for the same seed would change.
  Happens(chanceOfWing);
  return descriptor;
}
