#pragma once
#include "data/DData.h"
#include "data/races/DOpponentCharacter.h"

// Characters, cars and parts from which rivals are put together. Repeats make one more likely.
class DOpponentSet : public DData {
 public:
  std::vector<std::string> validCars;                  // ids
  std::vector<std::string> validPaints, validDecals, validRims;        // ids of parts, or patterns with "*"
  float chanceOfDecal = 0, chanceOfWing = 0;
  int relativePIMin = 0, relativePIMax = 0;            // added to the rival's own
  std::vector<Row<DOpponentCharacter>> characters;
};
