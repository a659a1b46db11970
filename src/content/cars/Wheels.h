#pragma once
#include <vector>
#include "content/cars/CarMaker.h"

// Wheels lie flat: their axle runs along y, with the outer face at +y. The tyre's diameter is 1.
namespace content {

constexpr float modelTyreWidth = .4f;
std::vector<CarPiece> MakeRim(RimFamily family, float minEdge = 0);  // minEdge: minimum width of the rim's polished edge
std::vector<CarPiece> MakeTyre(Sidewall sidewall = Sidewall::Black);

}  // namespace content
