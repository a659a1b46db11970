#pragma once

namespace KovraEngine {

class DriftCar;

// Returns the turn rate that keeps a car on its road, in rad/s to the right. 0 if it stays on the road anyway. Near forks it is
// always 0, since the driver may take either branch.
float TurnToKeepOnRoad(const DriftCar& car);

}  // namespace KovraEngine
