#pragma once
#include <string>
#include "game/data/store/DCase.h"

// A case awarded for a range of ranks.
class DPrize : public DData {
 public:
  int firstRank = 0;
  int lastRank = -1;  // inclusive
  std::string caseID;

  bool IsFor(int rank) const { return firstRank <= rank && rank <= lastRank; }
  Row<DCase> Case() const { return DCase::GetCase(caseID); }
  static std::string GetPositionExtension(int rank);  // the rank with its ending: "1st", "12th"
};
