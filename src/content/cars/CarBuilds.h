#pragma once
#include "content/cars/CarShape.h"

// The bodies from which all cars are made. CarShape.cpp says which car has which, and what sets it apart.
namespace content::builds {
extern const CarShape hatch, notch, saloon, fastback, longNose, wedge, muscleNotch, muscleFast, modernMuscle, cruiser, racer, hyper,
    pickup, offRoader, van, truck;

// Cars that people know by their shape have measures of their own.
void Shape(const std::string& id, CarShape& s);
}  // namespace content::builds
