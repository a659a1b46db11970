#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>
#include "content/tracks/Piece.h"
#include "engine/core/Split.h"

namespace content {

// The parts of a level's name: "track_LA_RVR_DTN_midtownRiverRush" runs from the river into the city.
struct LevelName {
  std::string id;
  std::string region;
  std::vector<Area> areas;
  std::string title;
  int seconds = 0;         // "@90" at the end: how long the road should take; 0: the usual length
  bool isForCare = false;  // "@90care": a car has to arrive almost undamaged

  bool Has(std::string_view words) const {  // true if the title contains one of the words
    return std::ranges::any_of(engine::Split(words, ' '), [&](const std::string& word) { return title.find(word) != title.npos; });
  }
  bool HasReveal() const {  // true if the race first shows its drivers side by side
    return Has("rapidRampage docksIntoCity containerRun freeRace dockDrivethrough");
  }
};

// Returns the pieces of a road with an end, from the start to the finish. The same name always gives the same road.
std::vector<std::string> LayOutRoad(const LevelName& level, uint32_t seed);

}  // namespace content
