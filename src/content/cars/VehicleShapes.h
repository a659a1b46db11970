#pragma once
#include <string>
#include "content/cars/CarShape.h"
#include "game/data/cars/DPart.h"

// The shapes of cars as resources: one for each car with its original parts, and one for each look of a part on it.
namespace content {

struct BuiltCar : Object {
  Car car;
};

// Returns the path of a car's shape, by default with all its original parts. look: of the part in `slot`; see PartLooks.h
std::string ShapePath(const std::string& id, DPart::ePartType slot = DPart::ePartType::Car, int look = PartStyles::original);
const Car& ShapeAt(const std::string& path);  // don't keep the reference: only a few shapes are cached
CarShape OriginalShape(Row<DCar> car);        // shape of the car with its original parts

}  // namespace content
