#pragma once
#include "content/cars/CarShape.h"

// The bodies from which all cars are made. CarShape.cpp says which car has which, and what sets it apart.
namespace content::builds {
extern const CarShape hatch, notch, saloon, fastback, longNose, wedge, muscleNotch, muscleFast, modernMuscle, cruiser, racer, hyper,
    pickup, offRoader, van, truck;
}
