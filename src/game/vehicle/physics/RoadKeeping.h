#pragma once

namespace KovraEngine {

class DriftCar;

// How a car has to turn so that it is still on its road a moment later: rad/s to the right, 0 if it will be anyway. Where a side way
// leaves, any way is right.
float TurnToKeepOnRoad(const DriftCar& car);

}  // namespace KovraEngine
