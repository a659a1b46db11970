#pragma once
#include <string>
#include "content/cars/CarShape.h"

// The base shapes of all cars. CarTraits.cpp assigns one to each car, with the car's differences.
namespace content::builds {
extern const CarShape hatchback, notchback, saloon, fastback, longNose, wedge, muscleNotchback, muscleFastback, modernMuscle,
    cruiser, racer, hyper, pickup, offRoader, van, truck;

// Overrides measures of cars with a well-known shape; leaves others as they are.
void ApplyKnownShape(const std::string& id, CarShape& s);
}  // namespace content::builds
