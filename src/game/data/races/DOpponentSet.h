#pragma once
#include <string>
#include <vector>
#include "game/data/DData.h"
#include "game/data/races/DOpponentCharacter.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

// Characters, cars and parts that are combined into opponents. An entry that occurs twice is twice as likely.
class DOpponentSet : public DData {
 public:
  std::vector<Row<DOpponentCharacter>> characters;
  int relativePIMin = 0;  // range of the random number that is added to DOpponent::relativePI
  int relativePIMax = 0;  // inclusive

  // ---- the car
  std::vector<std::string> validCars;  // ids
  // Ids of parts, or patterns in which "*" stands for any text
  std::vector<std::string> validPaints;
  std::vector<std::string> validDecals;
  std::vector<std::string> validRims;
  float chanceOfDecal = 0;  // 0 to 1
  float chanceOfWing = 0;   // no effect: sets don't list permitted wings, so opponents have none

  // ---- choice. The same seedIndex, from 0, selects the same character or car. Whether the car has a decal is drawn from the
  // game's random generator.
  Row<DOpponentCharacter> GetCharacter(int seedIndex) const;
  KovraEngine::Vehicles::VehicleDescriptor GetCarVisuals(int seedIndex, int racePI, int opponentRelativePI) const;
  // Returns a car of the set that can have the performance index `pi`, give or take piBuffer. Cars for beginners, and those that
  // players can't own, always qualify. If none qualifies, returns any car; null if the set has no cars.
  Row<DCar> GetClosestValidCar(int seedIndex, int pi, float piBuffer) const;
  // Adds a random number from the set's range, or from 0 to 5 for a wild card.
  int GetRelativePI(int opponentRelativePI, bool isWildCard = false) const;
};
