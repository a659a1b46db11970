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
  // Computed once: a reload of the sheets hardly changes it.
  static const float minPIOfAllCars = DUpgradeData::GetPILimits().min;
  const auto [minPI, maxPI] = DUpgradeData::GetPILimits({.car = car});
  const bool isInRange = minPI - piBuffer <= float(pi) && float(pi) <= maxPI + piBuffer;
  // The weakest cars are accepted for every performance index.
  const bool isForBeginners = minPI - piBuffer <= minPIOfAllCars && car->tier == eCarTier::Tier1;
  const bool isOnlyForOpponents = maxPI == 0;  // GetPILimits knows only cars that players can own
  return isOnlyForOpponents || isInRange || isForBeginners;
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

VehicleDescriptor DOpponentSet::GetCarVisuals(int seedIndex, int racePI, int opponentRelativePI) const {
  using Type = DPart::ePartType;
  constexpr float piTolerance = 30;  // accepts cars that miss the performance index a little, for more variety
  const Row<DCar> car = GetClosestValidCar(seedIndex, racePI + opponentRelativePI, piTolerance);
  VehicleDescriptor descriptor(car);
  if (!car) return descriptor;
  auto assign = [&](Type type, const PartOptions& options) { AssignRandomPart(type, car, seedIndex, options, descriptor); };
  for (Type type : {Type::Front, Type::Hood, Type::Side, Type::Rear}) assign(type, {});
  assign(Type::Paint, {.searchStrings = validPaints});
  assign(Type::Decal, {.searchStrings = validDecals, .chanceOfPart = chanceOfDecal, .allowNull = true});
  assign(Type::Rim, {.searchStrings = validRims});
  // Opponents never have wings, since sets don't list permitted ones. The random number for the chance is drawn all the same, so
  // that a seed keeps giving the same car.
  assign(Type::Wing, {.chanceOfPart = chanceOfWing, .allowNull = true});
  return descriptor;
}

// ---- its parts

// patterns: ids, or patterns with "*"
static std::vector<Row<DPart>> FindMatchingParts(const std::vector<Row<DPart>>& parts, const std::vector<std::string>& patterns) {
  std::vector<Row<DPart>> matching;
  for (const std::string& pattern : patterns) {
    const Wildcard wildcard(pattern);
    for (Row<DPart> part : parts)
      if (wildcard.IsMatch(part->id)) matching.push_back(part);
  }
  return matching;
}

// Chooses among the permitted parts. If there is none, chooses among all parts, or leaves the slot empty if allowNull is set.
void DOpponentSet::AssignRandomPart(
    DPart::ePartType partType, Row<DCar> car, int seedIndex, const PartOptions& options, VehicleDescriptor& descriptor) {
  const std::vector<Row<DPart>> parts = DPart::GetPartsForCar(car, partType);
  std::vector<Row<DPart>> candidates;
  if (options.chanceOfPart >= 1 || RandomNorv::Value() <= options.chanceOfPart)
    candidates = FindMatchingParts(parts, options.searchStrings);
  if (candidates.empty() && !options.allowNull) candidates = parts;
  if (!candidates.empty()) descriptor.SetPart(partType, candidates[seedIndex % candidates.size()]->id);
}
