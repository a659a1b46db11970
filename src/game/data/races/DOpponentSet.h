#pragma once
#include <string>
#include <vector>
#include "game/data/DData.h"
#include "game/data/races/DOpponentCharacter.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

// Characters, cars and parts that are combined into opponents. Repeated entries are more likely.
class DOpponentSet : public DData {
 public:
  std::vector<std::string> validCars;    // ids
  std::vector<std::string> validPaints;  // ids of parts, or patterns with "*"
  std::vector<std::string> validDecals;  // likewise
  std::vector<std::string> validRims;    // likewise
  float chanceOfDecal = 0;               // 0 to 1
  float chanceOfWing = 0;                // 0 to 1
  int relativePIMin = 0;                 // range of the random number that is added to the opponent's relativePI
  int relativePIMax = 0;                 // inclusive
  std::vector<Row<DOpponentCharacter>> characters;

  // The same seedIndex selects the same character or car. Optional parts depend on the game's random generator.
  Row<DOpponentCharacter> GetCharacter(int seedIndex) const;
  KovraEngine::Vehicles::VehicleDescriptor GetCarVisuals(int seedIndex, int racePI, int opponentRelativePI) const;
  // Returns a car that can be upgraded to the performance index `pi`, or misses it by up to piBuffer, or suits beginners. Null if
  // the set has no cars.
  Row<DCar> GetClosestValidCar(int seedIndex, int pi, float piBuffer) const;
  int GetRelativePI(int opponentRelativePI, bool isWildCard = false) const;  // a wild card is up to 5 better, regardless of the set

 private:
  struct PartOptions {
    std::vector<std::string> searchStrings;  // permitted parts: ids, or patterns with "*"
    float chanceOfPart = 1;                  // probability of a permitted part, 0 to 1
    bool allowNull = false;                  // if there is no permitted part: true leaves the slot empty, false chooses any part
  };
  static void AssignRandomPart(DPart::ePartType partType, Row<DCar> car, int seedIndex, const PartOptions& options,
      KovraEngine::Vehicles::VehicleDescriptor& descriptor);
};
