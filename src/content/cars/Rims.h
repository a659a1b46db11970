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

// The metals of a rim's spokes and of its edge. A rim of one colour has the same metal twice.
struct RimMetals {
  RimMetal spokes;
  RimMetal edge;
};

// Derives the metals from the rim's name: "rimHyperBlackPink" has black spokes and a pink edge.
RimMetals MetalsOf(const std::string& rim);
// Makes a rim, whose name determines its family. An edge of another metal than the spokes gets wider, so that its colour shows.
std::vector<CarPiece> MakeNamedRim(const std::string& rim, const RimMetals& metals);

}  // namespace content
