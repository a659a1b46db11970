#pragma once
#include <string>
#include "content/cars/CarShape.h"
#include "game/data/cars/DPart.h"

// The shapes of cars as resources: one for each car with its original parts, and one for each look of a part on it.
namespace content {

struct BuiltCar : Object {
  Car car;
};

// Returns the path of a car's shape with its original parts.
std::string ShapePath(const std::string& id);
// Returns the path of a car's shape with another part in one slot. look: see PartLooks.h
std::string ShapePath(const std::string& id, DPart::ePartType slot, int look);
const Car& ShapeAt(const std::string& path);  // don't keep the reference: only a few shapes are cached

CarShape OriginalShape(Row<DCar> car);  // the measures of the car with its original parts

}  // namespace content
