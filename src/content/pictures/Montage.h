#pragma once
#include "engine/render/Texture.h"

// Puts pictures together from others, such as a car in front of a place.
namespace content {

// Returns the part of a picture that isn't empty. The light in front of a car fades out up to its edge, so that no border shows.
engine::Owned<engine::Texture> CropToContent(const engine::Texture& texture);

// Position and size of a picture that is drawn on another one, in pixels.
struct MontagePlace {
  float x, y;   // position of the picture's lower left corner
  float width;  // the height follows from it
};
// Draws a picture over another one, scaled to that width.
void DrawScaled(engine::Texture& target, const engine::Texture& source, const MontagePlace& place);

}  // namespace content
