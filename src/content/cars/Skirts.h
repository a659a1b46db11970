#pragma once
#include "content/cars/CarShell.h"

namespace content {

// A strip of trim along the lower edge of a car's body. Lengths in m.
struct Skirt {
  float depth;  // how far it stands out
  float thickness;
  float drop;  // how far it lies below the body's edge
  Finish finish;
};

constexpr float clearOfArch = 1.12f;  // distance of trim from the axle, relative to the wheel's radius

// Adds a skirt that follows the car's outline, between two of its columns.
void AddSkirt(CarShell& shell, CarMeasures::ColumnRange columns, const Skirt& skirt, CarPart part);

}  // namespace content
