#pragma once
#include <string>
#include <vector>
#include "content/cars/CarShape.h"

// The looks of the parts that cars can be fitted with. PartLooks.cpp has a table of looks for each kind of part: bumpers, skirts,
// bonnets and wings.
namespace content {

// Returns the car's shape with fitted parts.
CarShape WithParts(CarShape shape, const PartStyles& styles);

struct EarnedPart {
  std::string id;
  std::string name;  // without the car's name
  int level;         // the car's upgrade level that unlocks the part
};

// Returns the looks for a car's parts of one kind, as indices for PartStyles (CarMaker.h).
// - A part whose name fits a look gets this look. The others get the rest, the more aggressive the later they are earned.
// - No two parts look alike, and none like the original one. If there are more parts than looks, those that are earned first keep
//   the original look.
// - For wings, `parts` must begin with the car's original wing if it has one; it keeps its look.
std::vector<int> ChooseLooks(const CarShape& car, CarPart kind, const std::vector<EarnedPart>& parts);
// Returns looks for `count` wings that fit any car. No wing that belongs to a single car has one of these looks. If there are fewer
// looks than wings, they repeat.
std::vector<int> UniversalWingLooks(size_t count);

}  // namespace content
