#pragma once
#include "engine/core/Mesh.h"

namespace content {

// What the truck "truckTrailer" gets when it is the boss of a takedown race: a ram, spikes and a launcher. Positions are in metres
// from the middle of the truck's body, at the height of its axles: x to the right, y up, z ahead.
struct BossTrim {
  engine::Owned<engine::Mesh> mesh;
  engine::Vector3 chimney;  // opening of the right chimney; the left chimney is its mirror image
};
BossTrim MakeBossTrim();

}  // namespace content
