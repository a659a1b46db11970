#pragma once
#include <string>
#include <vector>
#include "content/cars/CarMaker.h"

namespace content {

// A rim's material.
struct RimMetal {
  Color color;
  Vector3 grain{.4f, .8f, .22f};  // clear coat, metalness and roughness, as in Vertex::detail
};

// Both are the same for rims of one colour.
struct RimMetals {
  RimMetal spokes;
  RimMetal edge;
};

// Derives the metals from the rim's name: "rimHyperBlackPink" has black spokes and a pink edge.
RimMetals MetalsOf(const std::string& rim);
// Makes the rim in the family of its name. An edge of another metal gets wider, so that its colour shows.
std::vector<CarPiece> MakeNamedRim(const std::string& rim, const RimMetals& metals);

}  // namespace content
