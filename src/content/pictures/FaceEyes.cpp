#include <algorithm>
#include "content/pictures/FaceParts.h"

using namespace engine;

namespace content::faces {
namespace {

struct Eye {
  float x;  // of its middle
  bool isLeft;
  float Left() const { return x - 17; }
  float Right() const { return x + 17; }
  float NoseSide() const { return isLeft ? 1 : -1; }  // direction along x towards the nose
};
constexpr Eye eyes[] = {{leftEyeX, /*isLeft=*/true}, {rightEyeX, /*isLeft=*/false}};

const Color lashColor = Color::Hex(0x1C1411);

void PaintShutEye(Drawing& d, const Features& face, const Eye& eye) {
  const float x = eye.x, left = eye.Left(), right = eye.Right();
  const float cornerY = eyeY - 1, top = eyeY - 9, bottom = eyeY + 6;
  const Path lid = Path::Polygon({{left, cornerY}, {x - 8, top}, {x + 8, top}, {right, cornerY}, {x + 6, bottom}, {x - 7, bottom}});
  const Path lashes = Path().Move(left - 1, eyeY).Curve(x, eyeY + 11, right + 1, eyeY);
  d.Fill(lid, face.skin.Lighter(.04f));
  d.Stroke(lashes, /*thickness=*/face.isFine ? 5.f : 4, lashColor);
}

// ---- the open eye

void PaintIris(Drawing& d, Color color, Vector2 center) {
  const Path iris = Path::Circle(center.x, center.y, 8.8f), pupil = Path::Circle(center.x, center.y, 4.2f);
  d.Fill(iris, Paint::Down(color.Darker(.4f), color.Lighter(.2f), center.y - 9, center.y + 9));
  d.Fill(pupil, Color::Hex(0x0E0C0B));
}

// upperLid: its y
void ShadeBelowLid(Drawing& d, float x, float upperLid) {
  const float left = x - 20, right = x + 20, top = upperLid - 8, bottom = upperLid + 4;
  const Path shade = Path::Polygon({{left, top}, {right, top}, {right, bottom}, {left, bottom}});
  d.Fill(shade, Color{0, 0, 0, .3f}, /*blur=*/3);
}

void PaintLashes(Drawing& d, const Eye& eye, float upperLid, float thickness) {
  const Path lashes =
      Path().Move(eye.Left() - 2, eyeY + 2).Line(eye.x - 8, upperLid).Line(eye.x + 8, upperLid).Line(eye.Right() + 2, eyeY);
  d.Stroke(lashes, thickness, lashColor);
}

// Paints long lashes, which project at the outer corner.
void PaintOuterLashes(Drawing& d, const Eye& eye) {
  const float innerX = eye.x - eye.NoseSide() * 16, outerX = eye.x - eye.NoseSide() * 23;
  d.Stroke(Path().Move(innerX, eyeY).Line(outerX, eyeY - 5), /*thickness=*/3.4f, lashColor);
}

void PaintOpenEye(Drawing& d, const Features& face, const Expression& expression, const Eye& eye) {
  const float x = eye.x;
  const float upperLid = eyeY - 12 * expression.eyeOpening, lowerLid = eyeY + 8 - 5 * expression.raisedCheeks;
  const Path eyeball = Path::Polygon({
      {eye.Left(), eyeY + 1},
      {x - 8, upperLid},
      {x + 8, upperLid},
      {eye.Right(), eyeY},
      {x + 7, lowerLid},
      {x - 9, lowerLid},
  });
  const Vector2 pupil = Vector2(x, eyeY - 1) + expression.gaze;
  const Path reflection = Path::Circle(pupil.x - 3.2f, pupil.y - 3.4f, 2.5f);
  d.Fill(eyeball, offWhite);
  d.Clip(eyeball);
  PaintIris(d, face.eyes, pupil);
  ShadeBelowLid(d, x, upperLid);
  d.Fill(reflection, Color{1, 1, 1});
  d.Clip({});

  PaintLashes(d, eye, upperLid, /*thickness=*/face.isFine ? 5.5f : 4.2f);
  if (face.isFine) PaintOuterLashes(d, eye);
  const Path edgeOfLowerLid = Path().Move(x - 9, lowerLid + 1).Line(x + 7, lowerLid + 1);
  d.Stroke(edgeOfLowerLid, /*thickness=*/2, face.skin.Darker(.5f).TimesAlpha(.6f));
}

// ---- the brows

void PaintBrow(Drawing& d, const Features& face, const Expression& expression, const Eye& eye) {
  const float raisedBrow = eye.isLeft ? expression.raisedBrow : -expression.raisedBrow * .25f;
  const float lift = raisedBrow + std::max(expression.eyeOpening - 1, 0.f) * 14;  // eyes that are wide open lift both brows
  const float innerX = eye.x + eye.NoseSide() * 19, innerY = browY + expression.innerBrow - lift;
  const float outerX = eye.x - eye.NoseSide() * 22, outerY = browY + expression.outerBrow - lift;

  // The brow bends at its ridge, which is above the line between its ends.
  const float upperEnd = std::min(innerY, outerY), lowerEnd = std::max(innerY, outerY);
  const float ridgeX = eye.x - eye.NoseSide() * 8, ridgeY = upperEnd * .6f + lowerEnd * .4f - 4;

  const float thickness = face.isFine ? 6.f : 10;
  const Path brow = Path::Polygon({
      {innerX, innerY - thickness * .5f},
      {ridgeX, ridgeY - thickness * .5f},
      {outerX, outerY},
      {ridgeX, ridgeY + thickness * .4f},
      {innerX, innerY + thickness * .5f},
  });
  d.Fill(brow, face.hair.Shade(.45f));
}

}  // namespace

void PaintEyes(Drawing& d, const Features& face, const Expression& expression) {
  const bool areShut = expression.eyeOpening < .2f;
  for (const Eye& eye : eyes) {
    if (areShut) PaintShutEye(d, face, eye);
    else PaintOpenEye(d, face, expression, eye);
    PaintBrow(d, face, expression, eye);
  }
}

}  // namespace content::faces
