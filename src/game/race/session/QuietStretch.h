#pragma once

namespace KovraEngine {

class DriftCar;

// Whether the road turns so soon that whoever drives there has to keep the wheel.
bool IsBeforeBend(DriftCar& car);

// Whether whoever drives can spare a look for something to read: nobody to fight, no slide, no leap and no bend.
bool HasTimeToRead(DriftCar& player);

}  // namespace KovraEngine
