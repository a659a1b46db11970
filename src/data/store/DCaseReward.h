#pragma once
#include "data/DCopy.h"

// A case that is given for something.
class DCaseReward : public DCopy {
 public:
  std::string caseID;
};
