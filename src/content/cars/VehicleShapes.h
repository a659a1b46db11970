#pragma once
#include <string>
#include "content/cars/CarShape.h"
#include "game/data/cars/DPart.h"

// The shapes of cars as resources: one for each car with its original parts, and one for each look of a part on it.
namespace content {

struct BuiltCar : Object {
  Car car;
};

// Returns the path of a car's shape, such as "Vehicle/Shape/civic/2/1/3/4". slot, look: the only part that isn't the original one,
// and its look (see PartLooks.h); by default, all parts are original
std::string ShapePath(const std::string& id, DPart::ePartType slot = DPart::ePartType::Car, int look = PartStyles::original);
const Car& ShapeAt(const std::string& path);  // don't keep the reference: only a few shapes are cached
CarShape OriginalShape(Row<DCar> car);        // shape of the car with its original parts

}  // namespace content
