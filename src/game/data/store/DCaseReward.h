#pragma once
#include <string>
#include "game/data/store/DCase.h"

// A case that is awarded to the player.
class DCaseReward : public DCopy {
 public:
  std::string caseID;

  Row<::DCase> DCase() const { return ::DCase::GetCase(caseID); }
};
