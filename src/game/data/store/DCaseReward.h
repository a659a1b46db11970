#pragma once
#include <string>
#include "game/data/store/DCase.h"

// A case that players get outside of races, such as when they return after some days: see UserReturnedRewards and MiscRewards.
class DCaseReward : public DCopy {
 public:
  std::string caseID;

  Row<::DCase> DCase() const { return ::DCase::GetCase(caseID); }
};
