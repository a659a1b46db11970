#pragma once
#include <string>
#include <vector>
#include "content/cars/CarShape.h"

// The looks of the parts that cars can be fitted with: each kind has a table of looks, and each part of a car gets one of them.
namespace content {

// Returns the car's shape with fitted parts.
CarShape WithParts(CarShape shape, const PartStyles& styles);

struct EarnedPart {
  std::string id;
  std::string name;  // without the car's name
  int level;         // the car's upgrade level that unlocks the part
};

// Returns the looks for a car's parts of one kind, as indices for PartStyles (CarMaker.h).
// - A part gets the look that matches its name; otherwise, parts that are earned later look more aggressive.
// - No two parts look alike, and none like the original one. Only if there are more parts than looks, the last keep the original
//   look.
// - For wings, the first entry is the car's original wing, if it has one.
std::vector<int> ChooseLooks(const CarShape& car, CarPart kind, const std::vector<EarnedPart>& parts);
// Returns looks for wings that fit any car. No car's own wing has these looks.
std::vector<int> UniversalWingLooks(size_t count);

}  // namespace content
