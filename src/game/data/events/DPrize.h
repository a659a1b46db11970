#pragma once
#include <string>
#include "game/data/store/DCase.h"

// The case for players whose rank is in a certain range.
class DPrize : public DData {
 public:
  int firstRank = 0;  // the best rank that wins the case; the winner of an event has rank 1
  int lastRank = -1;  // the worst rank that wins it
  std::string caseID;

  bool IsFor(int rank) const { return firstRank <= rank && rank <= lastRank; }
  Row<DCase> Case() const { return DCase::GetCase(caseID); }
  static std::string GetPositionExtension(int rank);  // despite its name, returns the whole rank: "1st", "12th"
};
