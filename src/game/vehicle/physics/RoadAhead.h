#pragma once
#include <optional>
#include <utility>
#include "engine/core/Maths.h"

// What lies ahead of a car on its road, and how it has to turn for it: in rad/s, to the right.
namespace KovraEngine {

class DriftCar;

// To go as the road does a moment later; a rival then is on its line again, too. way: radians to the right, where the car goes
std::optional<float> TurnOfRoad(const DriftCar& car, float way);

// The same of a car that goes as the road does already.
float BendOfRoad(const DriftCar& car);

// To go soon as the road does, well within its edges.
float TurnOntoRoad(const DriftCar& car);

// To go on along a straight road after a tap on the wheel: so that changes the lane, and doesn't aim the car at a wall. Whoever steers
// for longer means it.
float StraightenAfterTap(const DriftCar& car);

// m to the left and the right edge of the road, from where it will be a moment later.
std::pair<float, float> RoomBeside(const DriftCar& car);

}  // namespace KovraEngine
