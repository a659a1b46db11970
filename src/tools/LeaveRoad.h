#pragma once

namespace KovraEngine {

class DriftCar;

// Throws a car off the road, to its right, or for -1 to its left: down beyond the last wall there, where no car flies by itself.
void LeaveRoad(DriftCar& car, float side = 1);

}  // namespace KovraEngine
