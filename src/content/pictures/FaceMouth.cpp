#include <algorithm>
#include <cmath>
#include "content/pictures/FaceParts.h"

using namespace engine;

namespace content::faces {
namespace {

// The line between the lips. In an open mouth, it splits into an upper and a lower curve.
struct Mouth {
  Vector2 left;   // its corner
  Vector2 right;  // its corner
  float upper;    // y of the upper curve's control point
  float lower;    // y of the lower curve's control point
};

Mouth MeasureMouth(const Expression& expression) {
  const float extraWidth = expression.smile * .4f - expression.mouthOpening * .3f;
  return {.left = {mouthX - 24 - extraWidth, mouthY - expression.smile * .8f},
      .right = {mouthX + 25 + extraWidth, mouthY - expression.smile * .6f + expression.mouthSlant},
      .upper = mouthY + expression.smile * .25f - expression.mouthOpening * .35f,
      .lower = mouthY + 4 + expression.smile * .5f + expression.mouthOpening * 1.5f};
}

// ---- around the mouth

// Paints the folds from the nose to the corners of the mouth, which deepen with a smile or a frown. smile: see Expression
void PaintFolds(Drawing& d, const Features& face, const Mouth& mouth, float smile) {
  constexpr float top = noseTipY + 3, bendY = top + 6;
  const float opacity = std::min(std::abs(smile) / 14, 1.f) * .55f;
  const float leftTop = noseX - 16 - face.nose * .3f, rightTop = noseX + 18 + face.nose * .2f;
  const Path leftFold = Path().Move(leftTop, top).Curve(mouth.left.x - 9, bendY, mouth.left.x - 7, mouth.left.y + 4);
  const Path rightFold = Path().Move(rightTop, top).Curve(mouth.right.x + 7, bendY, mouth.right.x + 5, mouth.right.y + 4);
  d.Stroke(leftFold, /*thickness=*/3, face.skin.Darker(.4f).TimesAlpha(opacity));
  d.Stroke(rightFold, /*thickness=*/3, face.skin.Darker(.55f).TimesAlpha(opacity));
}

void ShadeBelowLip(Drawing& d, Color skin, const Mouth& mouth) {
  const float lipBottom = (mouth.left.y + mouth.lower) / 2 + 3;
  const float top = lipBottom + 7, bottom = lipBottom + 12;
  const Path shade = Path::Polygon({{mouthX - 12, top}, {mouthX + 12, top}, {mouthX + 8, bottom}, {mouthX - 8, bottom}});
  d.Fill(shade, skin.Darker(.4f).TimesAlpha(.5f), /*blur=*/2);
}

// ---- the lips

void PaintLips(Drawing& d, const Mouth& mouth, Color color, float thickness) {
  const auto& [left, right, upper, lower] = mouth;
  const float peakY = upper - thickness * 1.5f;  // the upper lip has two peaks, and a notch between them
  const Path lips = Path()
                        .Move(left.x + 1, left.y)
                        .Curve(mouthX - 8, peakY, mouthX, upper - thickness * .6f + 1)
                        .Curve(mouthX + 8, peakY, right.x - 1, right.y)
                        .Curve(mouthX + 1, lower + thickness * 2.6f, left.x + 1, left.y);
  d.Fill(lips, Paint::Down(color.Darker(.14f), color.Lighter(.12f), upper - thickness, lower + thickness));
}

void PaintLineBetweenLips(Drawing& d, const Mouth& mouth, Color color, float thickness) {
  const auto& [left, right, upper, lower] = mouth;
  d.Stroke(Path().Move(left.x, left.y).Curve(mouthX, (upper + lower) / 2 + 2, right.x, right.y), thickness, color);
}

// ---- the open mouth

// opening: see Expression
void PaintTeeth(Drawing& d, const Mouth& mouth, float opening) {
  constexpr float left = 150, right = 240, top = 230;  // beyond the lips, which clip the teeth
  const float length = std::min(3 + opening * .25f, 6.f);
  const float bottomLeft = (mouth.left.y + mouth.upper) / 2 + length, bottomRight = (mouth.right.y + mouth.upper) / 2 + length;
  const Path teeth = Path::Polygon({{left, top}, {right, top}, {right, bottomRight}, {left, bottomLeft}});
  d.Fill(teeth, offWhite);
}

void PaintInside(Drawing& d, const Mouth& mouth, float opening) {
  const auto& [left, right, upper, lower] = mouth;
  const Path inside =
      Path().Move(left.x + 3, left.y).Curve(mouthX, upper, right.x - 3, right.y).Curve(mouthX + 1, lower, left.x + 3, left.y);
  const Path tongue = Path::Ellipse(mouthX + 2, (left.y + lower) / 2 + 5, 17, 7);
  d.Fill(inside, Color::Hex(0x33100F));
  d.Clip(inside);
  d.Fill(tongue, Color::Hex(0xB2504C));
  PaintTeeth(d, mouth, opening);
  d.Clip({});
}

}  // namespace

void PaintMouth(Drawing& d, const Features& face, const Expression& expression) {
  const Mouth mouth = MeasureMouth(expression);
  if (!face.beard) {
    if (std::abs(expression.smile) > 4) PaintFolds(d, face, mouth, expression.smile);
    ShadeBelowLip(d, face.skin, mouth);
  }

  const Color red = Color::Hex(0x9A2A2E);
  const Color lips = face.isFine ? face.skin.Mix(red, .62f).Darker(.04f) : face.skin.Mix(red, .28f).Darker(.12f);
  PaintLips(d, mouth, lips, /*thickness=*/face.isFine ? 6.5f : 3.5f);
  const bool isOpen = expression.mouthOpening >= 2;
  if (isOpen) PaintInside(d, mouth, expression.mouthOpening);
  else PaintLineBetweenLips(d, mouth, lips.Darker(.62f), /*thickness=*/face.isFine ? 3.2f : 4.5f);
}

}  // namespace content::faces
