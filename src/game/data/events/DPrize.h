#pragma once
#include <string>
#include "game/data/store/DCase.h"

// The case for players whose rank is in a certain range.
class DPrize : public DData {
 public:
  int firstRank = 0;  // the best rank is 1
  int lastRank = -1;  // inclusive
  std::string caseID;

  bool IsFor(int rank) const { return firstRank <= rank && rank <= lastRank; }
  Row<DCase> Case() const { return DCase::GetCase(caseID); }
  static std::string GetPositionExtension(int rank);  // the rank with its ending: "1st", "12th"
};
