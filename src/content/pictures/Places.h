#pragma once
#include <span>
#include <string>
#include <string_view>
#include "content/tracks/Scheme.h"

namespace content {

// A stretch of road at a certain hour, whose photo is the background of screens and cards. src/app/Photos.cpp takes the photos
// during the build; the sprite "place/river" shows one in any shape.
struct Place {
  std::string_view name;
  Area area;
  Hour hour;
  int variant;                // which straight piece of the area's road the photo shows, see PieceName
  std::string_view car = {};  // car on the road, if any
};

std::span<const Place> Places();

// Returns the place where a race's track begins: "quarry" for "track_LA_QRY_DTN_RVR_airJordans".
std::string PlaceOfTrack(std::string_view track);

}  // namespace content
