#pragma once
#include "game/data/DData.h"
#include "game/data/races/DOpponentCharacter.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

// Characters, cars and parts from which rivals are put together. Repeats make one more likely.
class DOpponentSet : public DData {
 public:
  std::vector<std::string> validCars;                            // ids
  std::vector<std::string> validPaints, validDecals, validRims;  // ids of parts, or patterns with "*"
  float chanceOfDecal = 0, chanceOfWing = 0;
  int relativePIMin = 0, relativePIMax = 0;  // added to the rival's own
  std::vector<Row<DOpponentCharacter>> characters;

  // The same index gives the same choice. Chances draw from the game's generator.
  Row<DOpponentCharacter> GetCharacter(int index) const;
  KovraEngine::Vehicles::VehicleDescriptor GetCarVisuals(int seedIndex, int racePI, int opponentRelativePI) const;
  Row<DCar> GetClosestValidCar(int seedIndex, int pi, float piBuffer) const;  // none: the set names no car
  int GetRelativePI(int opponentRelativePI, bool isWildCard = false) const;  // a wild card is up to 5 better, whatever the set says

 private:
  static void AssignRandomPart(DPart::ePartType partType, Row<DCar> car, int seedIndex, float chanceOfPart,
      const std::vector<std::string>& searchStrings, KovraEngine::Vehicles::VehicleDescriptor& encoding, bool allowNull);
};
