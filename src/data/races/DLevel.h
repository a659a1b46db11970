#pragma once
#include "data/DCopy.h"
#include "engine/core/EnumNames.h"

// A track. Its id is its name.
class DLevel : public DCopy {
 public:
  ENUM_IN_CLASS(eEnvironment, None = -1, Garage, LosAngeles, Siberia, Cuba, Tokyo)

  int uniqueID = 0;                                    // kept in replays: never changes
  eEnvironment environment = eEnvironment::Garage;
};
