#pragma once
#include "engine/interface/Graphics.h"

// ---- not called by the game yet

namespace RichTextHelpers {
// Places the image over the first '*' of the label, yOffset units higher. Every '*' becomes a blank.
void PlaceImageAtCharacter(engine::Ref<engine::TextLabel> label, engine::Ref<engine::Graphic> image, float yOffset);
}  // namespace RichTextHelpers
