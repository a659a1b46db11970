#pragma once
#include <string>
#include <vector>
#include "content/cars/CarMaker.h"

// Rims as their names describe them.
namespace content {

// A metal or a paint.
struct RimMetal {
  Color color;
  Vector3 grain{.4f, .8f, .22f};  // clear coat, metalness and roughness, each from 0 to 1, as in Vertex::detail
};

struct RimMetals {
  RimMetal spokes;
  RimMetal edge;  // the same as that of the spokes if the rim has one colour
};

// Derives the metals from the rim's name: "rimHyperBlackPink" has black spokes and a pink edge.
RimMetals MetalsOf(const std::string& rim);
// Makes a rim whose shape follows from its name. metals: what MetalsOf returns; an edge of another metal gets wider, so that its
// colour shows
std::vector<CarPiece> MakeNamedRim(const std::string& rim, const RimMetals& metals);

}  // namespace content
