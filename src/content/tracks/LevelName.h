#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "content/tracks/Piece.h"

namespace content {

// What a level's name says: "track_LA_RVR_DTN_midtownRiverRush" runs from the river into the city.
struct LevelName {
  std::string id;
  std::string region;  // "LA" for Los Angeles, "SI" for Siberia
  std::vector<Area> areas;
  std::string title;       // "midtownRiverRush"
  int seconds = 0;         // "@90" at the end: how long the road should take; 0: the usual length
  bool isForCare = false;  // "@90care": a car has to arrive almost undamaged

  // Returns true if the title contains one of the words, which are separated by blanks. They may be parts of its words.
  bool Has(std::string_view words) const;
  bool HasReveal() const;  // true if the race first shows its drivers side by side
  bool IsEndless() const;
};

// path: may have folders before the name
LevelName ReadLevelName(const std::string& path);

}  // namespace content
