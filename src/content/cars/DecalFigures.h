#pragma once
#include "content/cars/DecalPainting.h"

// The large figures of the wraps in DecalWraps.cpp.
namespace content::decals {

// Paints a dragon's head that looks to the right. It is about 100 units long and 50 high, and begins near the origin.
void PaintDragonHead(const DecalFace& face);
// Paints the dragon's body, which winds from the car's middle to its tail.
void PaintDragonBody(const DecalFace& flank);

// Paints a samurai's mask with its helmet, in units of about 1 cm. The origin lies between the eyes and the helmet's brim.
void PaintSamuraiMask(const DecalFace& face);

}  // namespace content::decals
