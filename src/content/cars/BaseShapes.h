#pragma once
#include "content/cars/CarShape.h"

// The shapes from which those of all cars are derived. CarTraits.cpp assigns one to each car, with the car's differences;
// CarShape.cpp assigns those of vans, trucks and off-road cars.
namespace content::baseShapes {

// Everyday cars
extern const CarShape hatchback;
extern const CarShape notchback;  // small and boxy, with a short boot
extern const CarShape saloon;
extern const CarShape cruiser;  // long and round, with chrome trim

// Sports cars
extern const CarShape fastback;
extern const CarShape longNose;  // the cabin sits far back
extern const CarShape wedge;     // flat, with the engine behind the seats
extern const CarShape racer;     // round and low, for long-distance races
extern const CarShape hyper;     // wide and flat, with deep hollows in the flanks

// Muscle cars
extern const CarShape muscleNotchback;
extern const CarShape muscleFastback;
extern const CarShape modernMuscle;

// High vehicles
extern const CarShape pickup;
extern const CarShape offRoader;
extern const CarShape van;
extern const CarShape truck;

}  // namespace content::baseShapes
