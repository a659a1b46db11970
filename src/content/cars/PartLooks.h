#pragma once
#include <string>
#include <vector>
#include "content/cars/CarShape.h"

// How the parts look that cars can be fitted with: each kind has a row of looks, and a car's parts of one kind have one each.
namespace content {

// The same car with fitted parts.
CarShape Dressed(CarShape shape, const PartStyles& styles);

struct EarnedPart {
  std::string id;
  std::string name;  // without that of its car
  int level;         // the car's upgrade level that brings it
};

// Numbers of looks for a car's parts of one kind: that of which the name speaks, else the fiercer, the later it is earned. No two
// are alike, and none looks as the car came. For wings, the first is the one that it came with, if any.
std::vector<int> LooksOf(const CarShape& car, CarPart kind, const std::vector<EarnedPart>& parts);
std::vector<int> LooksOfWingsForAll(size_t count);  // which no car has as its own

}  // namespace content
