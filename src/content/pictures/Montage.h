#pragma once
#include "engine/render/Texture.h"

// Puts a picture together from several, such as a car in front of a place.
namespace content {

// Cuts off the empty margins of a picture. Faint pixels count as empty, and the others still fade out to nothing at the new edge,
// so that the light in front of a car has no border.
engine::Owned<engine::Texture> CropToContent(const engine::Texture& texture);

// Position and size at which a picture is drawn onto another picture, in pixels.
struct MontagePlace {
  float x, y;   // position of the picture's lower left corner
  float width;  // the height follows from it
};

// Draws `source` over `target`, scaled to the width in `place`.
void DrawScaled(engine::Texture& target, const engine::Texture& source, const MontagePlace& place);

}  // namespace content
