#pragma once
#include "content/tracks/TrackMaker.h"
#include "engine/core/Split.h"

namespace content {

// What a level's name asks for: "track_LA_RVR_DTN_midtownRiverRush" runs from the river into the city.
struct LevelName {
  std::string id, region;
  std::vector<Area> areas;
  std::string title;
  int seconds = 0;         // "@90" at its end: that the road shall take; 0: it is as long as usual
  bool isForCare = false;  // "@90care": a car is to be delivered there with hardly a scratch

  bool Has(std::string_view words) const {  // one of them, in its title
    return std::ranges::any_of(engine::Split(words, ' '), [&](const std::string& word) { return title.find(word) != title.npos; });
  }
  bool HasReveal() const {  // a race between drivers who are shown before it, side by side
    return Has("rapidRampage docksIntoCity containerRun freeRace dockDrivethrough");
  }
};

// The pieces of a road with an end, from the start to the finish. The same name always gives the same road.
std::vector<std::string> LayOutRoad(const LevelName& level, uint32_t seed);

}  // namespace content
