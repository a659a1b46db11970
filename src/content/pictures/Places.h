#pragma once
#include <span>
#include <string>
#include <string_view>
#include "content/tracks/Scheme.h"

namespace content {

// A place as the interface shows it: its road in its own light. The build lets the game take a picture of each place
// (src/app/Photos.cpp); the sprite "place/river" shows it in any shape.
struct Place {
  std::string_view name;
  Area area;
  Hour hour;
  int variant;                // number of the straight road that the picture shows, among those of the area
  std::string_view car = {};  // car on the road, if any
};
std::span<const Place> Places();

// Returns the place where a race's track begins: "quarry" for "track_LA_QRY_DTN_RVR_airJordans".
std::string PlaceOfTrack(std::string_view level);

}  // namespace content
