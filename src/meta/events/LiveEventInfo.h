#pragma once
#include "data/cars/CarFilters.h"
#include "engine/core/NotBuilt.h"

// The state of an event that the server holds now.
class LiveEventInfo {
 public:
  CarRestriction CarRestrictionCurrent() const { return engine::NotBuilt("LiveEventInfo::CarRestrictionCurrent"); }
};
