#pragma once
#include <string>
#include <vector>
#include "content/cars/CarMaker.h"

namespace content {

// A rim's material. grain: clear coat, metalness and roughness.
struct RimMetal {
  Color color;
  Vector3 grain{.4f, .8f, .22f};
};
struct RimMetals {
  RimMetal spokes;
  RimMetal edge;
};

// Derives the metals from the rim's name: "rimHyperBlackPink" has black spokes and a pink edge.
RimMetals MetalsOf(const std::string& rim);
std::vector<CarPiece> MakeRim(const std::string& rim, const RimMetals& metals);

}  // namespace content
