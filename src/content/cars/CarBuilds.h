#pragma once
#include <string>
#include "content/cars/CarShape.h"

namespace content::builds {

// The base shapes of all cars. CarTraits.cpp assigns one to each car, with the car's differences; CarShape.cpp assigns those of
// vans, trucks and off-road cars.
extern const CarShape hatchback, notchback, saloon, fastback;
extern const CarShape longNose;  // a sports car whose cabin sits far back
extern const CarShape wedge;     // a flat sports car with its engine behind the seats
extern const CarShape racer;     // a round, low car for long-distance races
extern const CarShape hyper;
extern const CarShape muscleNotchback, muscleFastback, modernMuscle, cruiser;
extern const CarShape pickup, offRoader, van, truck;

// Replaces measures of cars with a well-known shape, which are listed in KnownCars.cpp; leaves other cars as they are.
void ApplyKnownShape(const std::string& id, CarShape& shape);

}  // namespace content::builds
