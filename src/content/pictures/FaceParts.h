#pragma once
#include "content/pictures/Faces.h"

// The landmarks that all faces share, and the parts that PaintFace adds to the skin. Points of a face are given relative to the
// landmarks; lengths that differ between faces come from its features, and those that depend on the mood from its expression.
namespace content::faces {

// The face is turned a little to the left, so its nose, mouth and eyes are to the left of the middle of its outline.
constexpr float middle = 200;  // x
constexpr float earY = 206;
constexpr float browY = 178;
constexpr float noseX = 193, noseTipY = 237;
constexpr float mouthX = 194, mouthY = 258;

constexpr engine::Color offWhite = engine::Color::Hex(0xF4F1EC);  // of eyes and teeth

void PaintMouth(engine::Drawing& d, const Features& face, const Expression& expression);
void PaintEyes(engine::Drawing& d, const Features& face, const Expression& expression);  // also paints the brows

}  // namespace content::faces
