// Paints the faces of all characters and drivers: here the skin, the nose and the beard, in FaceMouth.cpp and FaceEyes.cpp the
// rest.
#include "content/pictures/FaceParts.h"

using namespace engine;

namespace content::faces {
namespace {

float JawY(const Features& face) { return face.chinY - 34; }

// ---- the skin

void PaintEars(Drawing& d, const Features& face) {
  const Color skin = face.skin;
  for (float side : {-1.f, 1.f}) {
    const float x = middle + side * (face.cheeks + 2);
    const Path ear = Path::Ellipse(x, earY, 10, 19), hollow = Path::Ellipse(x + side, earY + 1, 4.5f, 11);
    d.Fill(ear, side < 0 ? skin : skin.Darker(.3f));
    d.Fill(hollow, skin.Darker(.45f).TimesAlpha(.6f));
  }
}

Path Outline(const Features& face) {
  constexpr float hairlineHalfWidth = 28, hairlineY = 106, foreheadY = 122, templesY = 150, cheeksY = 214;
  const float temples = face.temples, cheeks = face.cheeks, jaw = face.jaw, chin = face.chin, jawY = JawY(face);
  return Path::Polygon({
      {middle - temples, templesY},
      {middle - temples + 12, foreheadY},
      {middle - hairlineHalfWidth, hairlineY},
      {middle + hairlineHalfWidth, hairlineY},
      {middle + temples - 12, foreheadY},
      {middle + temples, templesY},
      {middle + cheeks, cheeksY},
      {middle + jaw, jawY},
      {middle + chin, face.chinY},
      {middle - chin, face.chinY},
      {middle - jaw, jawY},
      {middle - cheeks, cheeksY},
  });
}

void LightForehead(Drawing& d, Color skin) {
  constexpr float top = 120, bottom = 170;
  const Path light = Path::Polygon({{middle - 52, top + 6}, {middle + 14, top}, {middle + 4, bottom - 4}, {middle - 50, bottom}});
  d.Fill(light, skin.Lighter(.3f).TimesAlpha(.45f), /*blur=*/10);
}

// The light comes from the left. The edge of the shade follows the brow, the eye socket, the cheek and the corner of the mouth.
void ShadeRightSide(Drawing& d, Color skin) {
  constexpr float top = 96, bottom = 330, right = 290;  // beyond the outline, which clips the shade
  const Path shade = Path::Polygon({
      {middle + 43, top},
      {right, top},
      {right, bottom},
      {middle + 6, bottom},
      {middle + 18, mouthY + 26},
      {middle + 44, eyeY + 40},
      {middle + 35, eyeY - 4},
      {middle + 49, browY - 18},
  });
  d.Fill(shade, skin.Darker(.32f).TimesAlpha(.8f));
}

// Paints the left cheekbone. The right one is in the shade.
void PaintCheekbone(Drawing& d, const Features& face) {
  const Path hollowBelow = Path::Polygon(
      {{middle - face.cheeks, eyeY + 16}, {leftEyeX + 2, eyeY + 28}, {leftEyeX + 15, mouthY + 6}, {middle - face.jaw, JawY(face)}});
  const Path light = Path::Polygon(
      {{leftEyeX - 16, eyeY + 12}, {leftEyeX + 18, eyeY + 19}, {leftEyeX + 10, eyeY + 31}, {leftEyeX - 12, eyeY + 26}});
  d.Fill(hollowBelow, face.skin.Darker(.16f).TimesAlpha(.6f));
  d.Fill(light, face.skin.Lighter(.35f).TimesAlpha(.55f), /*blur=*/6);
}

void LightChin(Drawing& d, const Features& face) {
  const float top = face.chinY - 20, bottom = face.chinY - 3;
  const Path light = Path::Polygon({{middle - 14, top}, {middle + 8, top}, {middle + 4, bottom}, {middle - 12, bottom}});
  d.Fill(light, face.skin.Lighter(.22f).TimesAlpha(.5f), /*blur=*/4);
}

void PaintSkin(Drawing& d, const Features& face) {
  const Color skin = face.skin;
  const Path outline = Outline(face);
  d.Fill(outline, Paint::Across(skin.Lighter(.17f), skin.Darker(.05f), 136, 256));
  d.Clip(outline);
  LightForehead(d, skin);
  ShadeRightSide(d, skin);
  PaintCheekbone(d, face);
  LightChin(d, face);
  for (float eyeX : {leftEyeX, rightEyeX}) {
    const Path eyeSocket = Path::Ellipse(eyeX, eyeY - 7, 26, 14);
    d.Fill(eyeSocket, skin.Darker(.45f).TimesAlpha(.4f), /*blur=*/9);
  }
  d.Clip({});
}

void PaintWrinkles(Drawing& d, const Features& face) {
  constexpr float betweenEyes = (leftEyeX + rightEyeX) / 2;
  const Color color = face.skin.Darker(.5f).TimesAlpha(face.age * .55f);
  const auto draw = [&](Vector2 from, Vector2 bend, Vector2 to) {
    d.Stroke(Path().Move(from.x, from.y).Curve(bend.x, bend.y, to.x, to.y), /*thickness=*/2.4f, color);
  };
  // on the forehead
  for (float y : {browY - 34, browY - 21}) draw({middle - 32, y + 1}, {middle, y - 6}, {middle + 34, y});
  // below the eyes
  for (float x : {leftEyeX, rightEyeX}) draw({x - 13, eyeY + 14}, {x, eyeY + 22}, {x + 13, eyeY + 13});
  // beside the eyes
  for (float side : {-1.f, 1.f})
    for (float y : {eyeY - 7, eyeY + 6})
      draw({betweenEyes + side * 52, eyeY}, {betweenEyes + side * 56, y + 2}, {betweenEyes + side * 61, y});
}

// ---- the nose

void PaintNose(Drawing& d, const Features& face) {
  const Color skin = face.skin;
  const Vector2 top(noseX - 1, 182), tip(noseX, noseTipY);
  const float leftNostril = noseX - face.nose, rightNostril = noseX + 13 + face.nose * .2f;
  const float nostrilY = noseTipY - 6;
  const Path shadedSide = Path::Polygon({top, {noseX + 8, 188}, {noseX + 7, 214}, {rightNostril, nostrilY + 1}, tip});
  const Path bridge = Path::Polygon({top, tip, {leftNostril, nostrilY}, {noseX - 6, 213}});
  const Path underside = Path::Polygon({{leftNostril, nostrilY}, {noseX, noseTipY - 1}, {rightNostril, nostrilY},
      {noseX + 7, noseTipY + 4}, {noseX - 7, noseTipY + 4}});
  d.Fill(shadedSide, skin.Darker(.36f).TimesAlpha(.75f));
  d.Fill(bridge, skin.Lighter(.3f));
  d.Fill(underside, skin.Darker(.5f).TimesAlpha(.8f));
}

// ---- the beard

void PaintStubble(Drawing& d, const Features& face) {
  constexpr float upperEdge = 222;  // y, on the cheeks
  const float halfWidth = face.jaw + 2, jawY = JawY(face);
  const Path stubble = Path::Polygon({
      {middle - face.cheeks, upperEdge},
      {noseX - 21, noseTipY + 7},
      {noseX, noseTipY + 3},
      {noseX + 33, noseTipY + 7},
      {middle + face.cheeks, upperEdge},
      {middle + halfWidth, jawY},
      {middle + face.chin, face.chinY},
      {middle - face.chin, face.chinY},
      {middle - halfWidth, jawY},
  });
  d.Fill(stubble, face.hair.TimesAlpha(face.stubble));
}

// length: below the chin
void PaintBeard(Drawing& d, const Features& face, float length) {
  constexpr float moustacheY = noseTipY + 2;
  constexpr Vector2 parting{noseX + 3, 190};
  const float upperHalfWidth = face.cheeks + 2, halfWidth = face.jaw + 8, lowerHalfWidth = face.chin + 4;
  const float widestY = face.chinY - 30, bottom = face.chinY + length;
  const Path beard = Path::Polygon({
      {middle - upperHalfWidth, earY + 2},
      {mouthX - 31, moustacheY + 1},
      {mouthX - 14, moustacheY},
      {mouthX, moustacheY + 4},
      {mouthX + 16, moustacheY},
      {mouthX + 35, moustacheY + 1},
      {middle + upperHalfWidth, earY + 2},
      {middle + halfWidth, widestY},
      {middle + lowerHalfWidth, bottom},
      {middle - lowerHalfWidth, bottom},
      {middle - halfWidth, widestY},
  });
  PaintHair(d, beard, face.hair, parting);
}

}  // namespace

void PaintFace(Drawing& d, const Features& face, const Expression& expression) {
  PaintEars(d, face);
  PaintSkin(d, face);
  if (face.age > 0) PaintWrinkles(d, face);
  PaintNose(d, face);
  if (face.stubble > 0) PaintStubble(d, face);
  if (face.beard) PaintBeard(d, face, *face.beard);
  PaintMouth(d, face, expression);
  PaintEyes(d, face, expression);
}

}  // namespace content::faces
