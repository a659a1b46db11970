#pragma once
#include "data/cars/CarFilters.h"
#include "engine/core/NotBuilt.h"
#include "meta/events/EventInfo.h"

// The state of an event that the server holds now.
class LiveEventInfo : public EventInfo {
 public:
  using EventInfo::EventInfo;
  CarRestriction CarRestrictionCurrent() const { return engine::NotBuilt("LiveEventInfo::CarRestrictionCurrent"); }
  bool HasSeen() const { return engine::NotBuilt("LiveEventInfo::HasSeen"); }          // the player has looked at it
  static void DeleteCachedEventBanners() { engine::NotBuilt("LiveEventInfo::DeleteCachedEventBanners"); }
};
