#pragma once
#include "content/cars/CarMaker.h"

namespace content {

// What a rim is made of; grain: its coat, share of metal and roughness.
struct RimMetal {
  Colour colour;
  Vector3 grain{.4f, .8f, .22f};
};
struct RimMetals {
  RimMetal spokes, edge;
};

// By its name: "rimHyperBlackPink" has black spokes and a pink edge.
RimMetals MetalsOf(const std::string& rim);
std::vector<CarPiece> MakeRim(const std::string& rim, const RimMetals& metals);

}  // namespace content
