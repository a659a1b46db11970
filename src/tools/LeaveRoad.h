#pragma once

namespace KovraEngine {

class DriftCar;

// Throws a car off the road, beyond the last wall, which normally can't happen. side: 1 for right, -1 for left
void LeaveRoad(DriftCar& car, float side = 1);

}  // namespace KovraEngine
