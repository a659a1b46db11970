#pragma once
#include "data/DData.h"

// A case for a range of ranks.
class DPrize : public DData {
 public:
  int firstRank = 0, lastRank = -1;                    // both get it
  std::string caseID;
};
