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
  std::vector<std::string> validDecals;  // ids of parts, or patterns
  std::vector<std::string> validRims;    // ids of parts, or patterns
  float chanceOfDecal = 0;               // 0 to 1
  float chanceOfWing = 0;                // no effect: sets don't list permitted wings, so opponents have none
  int relativePIMin = 0;                 // range of the random number that is added to DOpponent::relativePI
  int relativePIMax = 0;                 // inclusive
  std::vector<Row<DOpponentCharacter>> characters;

  // The same seedIndex selects the same character or car. Whether the car has a decal is drawn from the game's random generator.
  Row<DOpponentCharacter> GetCharacter(int seedIndex) const;
  KovraEngine::Vehicles::VehicleDescriptor GetCarVisuals(int seedIndex, int racePI, int opponentRelativePI) const;
  // Returns a car of the set that can have the performance index `pi`, give or take piBuffer. Cars for beginners, and those that
  // players can't own, always qualify. If none qualifies, returns any car; null if the set has no cars.
  Row<DCar> GetClosestValidCar(int seedIndex, int pi, float piBuffer) const;
  // Adds a random number from the set's range, or from 0 to 5 for a wild card.
  int GetRelativePI(int opponentRelativePI, bool isWildCard = false) const;

 private:
  struct PartOptions {
    std::vector<std::string> searchStrings;  // permitted parts: ids, or patterns with "*"
    float chanceOfPart = 1;                  // probability of a permitted part, 0 to 1
    bool allowNull = false;                  // if there is no permitted part: true leaves the slot empty, false chooses any part
  };
  static void AssignRandomPart(DPart::ePartType partType, Row<DCar> car, int seedIndex, const PartOptions& options,
      KovraEngine::Vehicles::VehicleDescriptor& descriptor);
};
