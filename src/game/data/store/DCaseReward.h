#pragma once
#include "game/data/store/DCase.h"

// A case that is given for something.
class DCaseReward : public DCopy {
 public:
  std::string caseID;

  Row<::DCase> DCase() const { return ::DCase::GetCase(caseID); }
};
