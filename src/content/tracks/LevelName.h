#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "content/tracks/Piece.h"

namespace content {

// What a level's name says: "track_LA_RVR_DTN_midtownRiverRush" runs from the river (RVR) to downtown (DTN).
struct LevelName {
  std::string id;      // the whole name, without folders and options
  std::string region;  // "LA" for Los Angeles, "SI" for Siberia
  std::vector<Area> areas;
  std::string title;       // "midtownRiverRush"
  int seconds = 0;         // "@90" at the end: how long the road should take; 0: the usual length
  bool isForCare = false;  // "@90care": a car has to arrive almost undamaged

  // Returns true if the title contains one of these words, which are separated by blanks: "jump" is also found in "bigjumps".
  bool Has(std::string_view words) const;
  bool HasReveal() const;  // true if the race first shows its drivers side by side
  bool IsEndless() const;  // true if the road is built during the race, and never ends
};

// path: may have folders before the name
LevelName ReadLevelName(const std::string& path);

}  // namespace content
