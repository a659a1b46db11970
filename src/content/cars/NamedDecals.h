#pragma once
#include <string_view>
#include <vector>
#include "content/cars/DecalPainting.h"

// Decals that are generated from the words in their names; Decals.cpp lists these words.
namespace content::decals {

// Returns the colours in a name, in their order: "multi_red_white_blue", "whiteRed".
std::vector<Color> InksIn(std::string_view name);

// ---- stripes along the car (StripeDecals.cpp). Their picture can have any height, since it is the same from nose to tail

// middle: position of the stripes' middle, from 0 to 1 across the picture
void PaintStripes(DecalPainting& decal, std::string_view name, float middle);
// Paints lines whose colour changes from one to the next, and which get thinner. They fill the picture.
void PaintGradient(DecalPainting& decal, std::string_view name);

// ---- patterns along the flanks, on a mirrored sheet (FlankDecals.cpp)

// Paints rows of squares. middle: position of the rows' middle, from 0 to 1 across the picture
void PaintChecks(DecalPainting& decal, std::string_view name, float middle);
// Paints a stripe that is full at the nose, and breaks up into ever thinner slanted bars towards the rear.
void PaintFadingStripe(DecalPainting& decal, std::string_view name);

}  // namespace content::decals
