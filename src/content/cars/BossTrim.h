#pragma once
#include "engine/core/Mesh.h"

namespace content {

// The boss's additions to the car "truckTrailer", in the space of its body. See WarRig.cpp
struct BossTrim {
  engine::Owned<engine::Mesh> mesh;
  engine::Vector3 chimney;  // the opening of the right one; the left one is its mirror image
};
BossTrim MakeBossTrim();

}  // namespace content
