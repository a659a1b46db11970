#pragma once
#include <vector>
#include "content/cars/CarMaker.h"

// The models of rims and tyres. Their axle runs along y, and the outer face looks to +y. All lengths are relative to the tyre's
// diameter.
namespace content {

constexpr float modelTyreWidth = .4f;

// These return one piece for each finish. minEdge: minimum width of the rim's polished edge
std::vector<CarPiece> MakeRim(RimFamily family, float minEdge = 0);
std::vector<CarPiece> MakeTyre(Sidewall sidewall = Sidewall::Black);

}  // namespace content
