#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "content/tracks/Shape.h"

namespace content {

// The parts of a level's name. For example, "track_LA_RVR_DTN_midtownRiverRush@90" runs from the river (RVR) to downtown (DTN).
struct LevelName {
  std::string id;           // the name without folders and options, up to the "@"
  std::string region;       // "LA" for Los Angeles, "SI" for Siberia
  std::vector<Area> areas;  // in the order of the road
  std::string title;        // "midtownRiverRush"; its words select what the level contains
  int seconds = 0;          // "@90": how long the road should take; 0: the usual length
  bool isForCare = false;   // "@90care": a car has to arrive almost undamaged

  // Returns true if the title contains one of these words, which are separated by blanks: "jump" is also found in "bigjumps".
  bool Has(std::string_view words) const;
  bool HasReveal() const;  // true if the race first shows its drivers side by side
  bool IsEndless() const;  // true if the road is built during the race, and never ends
};

LevelName ReadLevelName(const std::string& path);  // throws std::invalid_argument if no level can have this name

}  // namespace content
