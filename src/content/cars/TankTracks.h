#pragma once
#include "content/cars/CarMaker.h"

// The moving tracks of tanks.
namespace content::tankTracks {

// Measures of the right track, in m. It runs round two bends; the rear one is at -bendZ.
constexpr float innerX = .86f;  // side of the hull; the track keeps a small gap
constexpr float outerX = 1.36f;
constexpr float bendZ = 2.31f;
constexpr float bendY = .53f;

enum class Side { Left, Right };
CarPiece Make(Side side);

}  // namespace content::tankTracks
