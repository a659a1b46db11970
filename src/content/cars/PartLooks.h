#pragma once
#include <string>
#include <vector>
#include "content/cars/CarShape.h"

// The looks of the parts that players can fit to their cars. PartLooks.cpp has a table for each kind of part: bumpers, skirts,
// bonnets and wings. A look is an index into its table, as in PartStyles (CarMaker.h).
namespace content {

// Returns the car's shape with fitted parts.
CarShape WithParts(CarShape shape, const PartStyles& styles);

struct EarnedPart {
  std::string id;
  std::string name;  // without the car's name
  int level;         // the car's upgrade level that unlocks the part
};

// Returns a look for each of a car's parts of one kind.
// - A part whose name fits a look gets this look. The others get the rest, the more aggressive the later they are earned.
// - Each look is used once. If there are more parts than looks, those that are earned first keep the car's original look.
// - A car that has a wing of its own must have it at the beginning of `parts`. This wing keeps the original look.
std::vector<int> ChooseLooks(const CarShape& car, CarPart kind, const std::vector<EarnedPart>& parts);
// Returns looks for `count` wings that fit any car. Wings that belong to a single car never have these looks. If there are fewer
// looks than wings, the looks repeat.
std::vector<int> UniversalWingLooks(size_t count);

}  // namespace content
