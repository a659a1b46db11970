#pragma once
#include <span>
#include <string>
#include <string_view>
#include "content/tracks/Scheme.h"

namespace content {

// A place as the interface shows it: its road, seen from there, in its own light. The build has the game take a picture of each
// (src/app/Photos.cpp); the sprite "place/river" shows it in any shape.
struct Place {
  std::string_view name;
  Area area;
  Hour hour;
  int variant;           // of the straight road there
  std::string_view car;  // that drives there; "": none
};
std::span<const Place> Places();

std::string PlaceOfTrack(std::string_view level);  // by the name of a race's track

}  // namespace content
