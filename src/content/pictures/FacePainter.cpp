#include <algorithm>
#include <cmath>
#include "content/pictures/Faces.h"

using namespace engine;

namespace content::faces {
namespace {

using Corners = std::initializer_list<Vector2>;

// Paints one face, from the skin outwards. Points are given relative to these landmarks, which are the same on all faces; lengths
// that differ between faces come from `features`, and those that depend on the mood from `expression`.
class FacePainter {
  // The face is turned a little to the left, so its nose, mouth and eyes are to the left of the middle of its outline.
  static constexpr float middle = 200;  // x
  static constexpr float earY = 206;
  static constexpr float eyesMiddle = (leftEyeX + rightEyeX) / 2, eyeHalfWidth = 17;
  static constexpr float browY = 178;
  static constexpr float noseX = 193, noseTipY = 237;
  static constexpr float mouthX = 194, mouthY = 258;

 public:
  FacePainter(Drawing& d, const Features& features, const Expression& expression)
      : d(d), features(features), expression(expression) {}
  void PaintAll() {
    PaintEars();
    PaintSkin();
    if (features.age > 0) PaintWrinkles();
    PaintNose();
    if (features.stubble > 0) PaintStubble();
    if (features.beard) PaintBeard(*features.beard);
    PaintMouth();
    for (const Eye& eye : {Eye{leftEyeX, 1}, Eye{rightEyeX, -1}}) {
      if (expression.eyeOpening < .2f) PaintShutEye(eye);
      else PaintOpenEye(eye);
      PaintBrow(eye);
    }
  }

 private:
  void FillPolygon(Corners corners, const Paint& paint, float blur = 0) { d.Fill(Path::Polygon(corners), paint, blur); }
  Color Light(float amount) const { return skin.Lighter(amount); }
  Color Shade(float amount) const { return skin.Darker(amount); }

  // ---- the skin

  void PaintEars() {
    for (float side : {-1.f, 1.f}) {
      const float x = middle + side * (features.cheeks + 2);
      d.Fill(Path::Ellipse(x, earY, 10, 19), side < 0 ? skin : Shade(.3f));
      d.Fill(Path::Ellipse(x + side, earY + 1, 4.5f, 11), Shade(.45f).Alpha(.6f));
    }
  }

  void PaintSkin() {
    const Path outline = Outline();
    d.Fill(outline, Paint::Across(Light(.17f), Shade(.05f), 136, 256));
    d.Clip(outline);
    LightForehead();
    ShadeRightSide();
    PaintCheekbone();
    LightChin();
    for (float x : {leftEyeX, rightEyeX}) ShadeEyeSocket(x);
    d.Clip({});
  }

  Path Outline() const {
    constexpr float hairlineHalfWidth = 28, hairlineY = 106, foreheadY = 122, templesY = 150, cheeksY = 214;
    const float temples = features.temples, cheeks = features.cheeks, jaw = features.jaw, chin = features.chin;
    return Path()
        .Move(middle - temples, templesY)
        .Line(middle - temples + 12, foreheadY)
        .Line(middle - hairlineHalfWidth, hairlineY)
        .Line(middle + hairlineHalfWidth, hairlineY)
        .Line(middle + temples - 12, foreheadY)
        .Line(middle + temples, templesY)
        .Line(middle + cheeks, cheeksY)
        .Line(middle + jaw, jawY)
        .Line(middle + chin, features.chinY)
        .Line(middle - chin, features.chinY)
        .Line(middle - jaw, jawY)
        .Line(middle - cheeks, cheeksY);
  }

  void LightForehead() {
    constexpr float top = 120, bottom = 170;
    FillPolygon({{middle - 52, top + 6}, {middle + 14, top}, {middle + 4, bottom - 4}, {middle - 50, bottom}},
        Light(.3f).Alpha(.45f), /*blur=*/10);
  }

  // The light comes from the left. The edge of the shade follows the brow, the eye socket, the cheek and the corner of the mouth.
  void ShadeRightSide() {
    constexpr float top = 96, bottom = 330, right = 290;  // beyond the outline, which clips the shade
    FillPolygon({{middle + 43, top}, {right, top}, {right, bottom}, {middle + 6, bottom}, {middle + 18, mouthY + 26},
                    {middle + 44, eyeY + 40}, {middle + 35, eyeY - 4}, {middle + 49, browY - 18}},
        Shade(.32f).Alpha(.8f));
  }

  // Paints the left cheekbone: its light upper side, and the hollow below.
  void PaintCheekbone() {
    FillPolygon({{middle - features.cheeks, eyeY + 16}, {leftEyeX + 2, eyeY + 28}, {leftEyeX + 15, mouthY + 6},
                    {middle - features.jaw, jawY}},
        Shade(.16f).Alpha(.6f));
    FillPolygon({{leftEyeX - 16, eyeY + 12}, {leftEyeX + 18, eyeY + 19}, {leftEyeX + 10, eyeY + 31}, {leftEyeX - 12, eyeY + 26}},
        Light(.35f).Alpha(.55f), /*blur=*/6);
  }

  void LightChin() {
    const float top = features.chinY - 20, bottom = features.chinY - 3;
    FillPolygon({{middle - 14, top}, {middle + 8, top}, {middle + 4, bottom}, {middle - 12, bottom}}, Light(.22f).Alpha(.5f),
        /*blur=*/4);
  }

  void ShadeEyeSocket(float eyeX) { d.Fill(Path::Ellipse(eyeX, eyeY - 7, 26, 14), Shade(.45f).Alpha(.4f), /*blur=*/9); }

  void PaintWrinkles() {
    const Color line = Shade(.5f).Alpha(features.age * .55f);
    const auto draw = [&](Vector2 from, Vector2 bend, Vector2 to) {
      d.Stroke(Path().Move(from.x, from.y).Curve(bend.x, bend.y, to.x, to.y), 2.4f, line);
    };
    const auto drawOnForehead = [&](float y) { draw({middle - 32, y + 1}, {middle, y - 6}, {middle + 34, y}); };
    const auto drawBelowEye = [&](float x) { draw({x - 13, eyeY + 14}, {x, eyeY + 22}, {x + 13, eyeY + 13}); };
    const auto drawBesideEye = [&](float side, float y) {
      draw({eyesMiddle + side * 52, eyeY}, {eyesMiddle + side * 56, y + 2}, {eyesMiddle + side * 61, y});
    };
    for (float y : {browY - 34, browY - 21}) drawOnForehead(y);
    for (float x : {leftEyeX, rightEyeX}) drawBelowEye(x);
    for (float side : {-1.f, 1.f})
      for (float y : {eyeY - 7, eyeY + 6}) drawBesideEye(side, y);
  }

  // ---- the nose

  void PaintNose() {
    const Vector2 top(noseX - 1, 182), tip(noseX, noseTipY);
    const float leftNostril = noseX - features.nose, rightNostril = noseX + 13 + features.nose * .2f;
    const float nostrilY = noseTipY - 6;
    const Paint shadedSide = Shade(.36f).Alpha(.75f), bridge = Light(.3f), underside = Shade(.5f).Alpha(.8f);
    FillPolygon({top, {noseX + 8, 188}, {noseX + 7, 214}, {rightNostril, nostrilY + 1}, tip}, shadedSide);
    FillPolygon({top, tip, {leftNostril, nostrilY}, {noseX - 6, 213}}, bridge);
    FillPolygon({{leftNostril, nostrilY}, {noseX, noseTipY - 1}, {rightNostril, nostrilY}, {noseX + 7, noseTipY + 4},
                    {noseX - 7, noseTipY + 4}},
        underside);
  }

  // ---- the beard

  void PaintStubble() {
    constexpr float upperEdge = 222;  // y, on the cheeks
    const float halfWidth = features.jaw + 2;
    FillPolygon({{middle - features.cheeks, upperEdge}, {noseX - 21, noseTipY + 7}, {noseX, noseTipY + 3},
                    {noseX + 33, noseTipY + 7}, {middle + features.cheeks, upperEdge}, {middle + halfWidth, jawY},
                    {middle + features.chin, features.chinY}, {middle - features.chin, features.chinY}, {middle - halfWidth, jawY}},
        features.hair.Alpha(features.stubble));
  }

  // length: below the chin
  void PaintBeard(float length) {
    constexpr float moustacheY = noseTipY + 2;
    const float upperHalfWidth = features.cheeks + 2, halfWidth = features.jaw + 8, lowerHalfWidth = features.chin + 4;
    const float widestY = features.chinY - 30, bottom = features.chinY + length;
    PaintHair(d,
        Path::Polygon({{middle - upperHalfWidth, earY + 2}, {mouthX - 31, moustacheY + 1}, {mouthX - 14, moustacheY},
            {mouthX, moustacheY + 4}, {mouthX + 16, moustacheY}, {mouthX + 35, moustacheY + 1}, {middle + upperHalfWidth, earY + 2},
            {middle + halfWidth, widestY}, {middle + lowerHalfWidth, bottom}, {middle - lowerHalfWidth, bottom},
            {middle - halfWidth, widestY}}),
        features.hair, /*parting=*/{noseX + 3, 190});
  }

  // ---- the mouth

  struct Mouth {
    Vector2 left, right;  // the corners
    float upper, lower;   // y of the control points of both lips' curves
  };
  Mouth MeasureMouth() const {
    const float extraWidth = expression.smile * .4f - expression.mouthOpening * .3f;
    return {.left = {mouthX - 24 - extraWidth, mouthY - expression.smile * .8f},
        .right = {mouthX + 25 + extraWidth, mouthY - expression.smile * .6f + expression.mouthSlant},
        .upper = mouthY + expression.smile * .25f - expression.mouthOpening * .35f,
        .lower = mouthY + 4 + expression.smile * .5f + expression.mouthOpening * 1.5f};
  }

  void PaintMouth() {
    const Mouth mouth = MeasureMouth();
    const Color red = Color::Hex(0x9A2A2E);
    const Color lips = features.isFine ? skin.Mix(red, .62f).Darker(.04f) : skin.Mix(red, .28f).Darker(.12f);
    if (!features.beard) {
      if (std::abs(expression.smile) > 4) PaintFoldsBesideMouth(mouth);
      ShadeBelowLip(mouth);
    }
    PaintLips(mouth, lips);
    if (expression.mouthOpening < 2) PaintLineBetweenLips(mouth, lips.Darker(.62f));
    else PaintInsideOfMouth(mouth);
  }

  void PaintFoldsBesideMouth(const Mouth& mouth) {
    const auto& [left, right, upper, lower] = mouth;
    constexpr float top = noseTipY + 3, bendY = top + 6;
    const float depth = std::min(std::abs(expression.smile) / 14, 1.f) * .55f;
    const float leftX = noseX - 16 - features.nose * .3f, rightX = noseX + 18 + features.nose * .2f;
    d.Stroke(Path().Move(leftX, top).Curve(left.x - 9, bendY, left.x - 7, left.y + 4), 3, Shade(.4f).Alpha(depth));
    d.Stroke(Path().Move(rightX, top).Curve(right.x + 7, bendY, right.x + 5, right.y + 4), 3, Shade(.55f).Alpha(depth));
  }

  void ShadeBelowLip(const Mouth& mouth) {
    const float lipBottom = (mouth.left.y + mouth.lower) / 2 + 3;
    const float top = lipBottom + 7, bottom = lipBottom + 12;
    FillPolygon({{mouthX - 12, top}, {mouthX + 12, top}, {mouthX + 8, bottom}, {mouthX - 8, bottom}}, Shade(.4f).Alpha(.5f),
        /*blur=*/2);
  }

  void PaintLips(const Mouth& mouth, Color color) {
    const auto& [left, right, upper, lower] = mouth;
    const float thickness = features.isFine ? 6.5f : 3.5f;
    const float peakY = upper - thickness * 1.5f;  // the upper lip has two peaks, and a notch between them
    d.Fill(Path()
               .Move(left.x + 1, left.y)
               .Curve(mouthX - 8, peakY, mouthX, upper - thickness * .6f + 1)
               .Curve(mouthX + 8, peakY, right.x - 1, right.y)
               .Curve(mouthX + 1, lower + thickness * 2.6f, left.x + 1, left.y),
        Paint::Down(color.Darker(.14f), color.Lighter(.12f), upper - thickness, lower + thickness));
  }

  void PaintLineBetweenLips(const Mouth& mouth, Color color) {
    const auto& [left, right, upper, lower] = mouth;
    d.Stroke(
        Path().Move(left.x, left.y).Curve(mouthX, (upper + lower) / 2 + 2, right.x, right.y), features.isFine ? 3.2f : 4.5f, color);
  }

  void PaintInsideOfMouth(const Mouth& mouth) {
    const auto& [left, right, upper, lower] = mouth;
    const Path inside =
        Path().Move(left.x + 3, left.y).Curve(mouthX, upper, right.x - 3, right.y).Curve(mouthX + 1, lower, left.x + 3, left.y);
    d.Fill(inside, Color::Hex(0x33100F));
    d.Clip(inside);
    const Path tongue = Path::Ellipse(mouthX + 2, (left.y + lower) / 2 + 5, 17, 7);
    d.Fill(tongue, Color::Hex(0xB2504C));
    PaintTeeth(mouth);
    d.Clip({});
  }

  void PaintTeeth(const Mouth& mouth) {
    constexpr float left = 150, right = 240, top = 230;  // beyond the lips, which clip the teeth
    const float length = std::min(3 + expression.mouthOpening * .25f, 6.f);
    const float bottomLeft = (mouth.left.y + mouth.upper) / 2 + length, bottomRight = (mouth.right.y + mouth.upper) / 2 + length;
    FillPolygon({{left, top}, {right, top}, {right, bottomRight}, {left, bottomLeft}}, white);
  }

  // ---- the eyes

  struct Eye {
    float x;
    float noseSide;  // 1 if the nose is to the right of this eye, -1 if to the left
    bool IsLeft() const { return noseSide > 0; }
  };

  void PaintShutEye(const Eye& eye) {
    const float x = eye.x, left = x - eyeHalfWidth, right = x + eyeHalfWidth;
    const float cornerY = eyeY - 1, top = eyeY - 9, bottom = eyeY + 6;
    FillPolygon({{left, cornerY}, {x - 8, top}, {x + 8, top}, {right, cornerY}, {x + 6, bottom}, {x - 7, bottom}}, Light(.04f));
    d.Stroke(Path().Move(left - 1, eyeY).Curve(x, eyeY + 11, right + 1, eyeY), features.isFine ? 5.f : 4, lashColor);
  }

  void PaintOpenEye(const Eye& eye) {
    const float x = eye.x, left = x - eyeHalfWidth, right = x + eyeHalfWidth;
    const float upperLid = eyeY - 12 * expression.eyeOpening, lowerLid = eyeY + 8 - 5 * expression.raisedCheeks;
    const Path eyeball = Path()
                             .Move(left, eyeY + 1)
                             .Line(x - 8, upperLid)
                             .Line(x + 8, upperLid)
                             .Line(right, eyeY)
                             .Line(x + 7, lowerLid)
                             .Line(x - 9, lowerLid);
    d.Fill(eyeball, white);
    d.Clip(eyeball);
    const Vector2 pupil = Vector2(x, eyeY - 1) + expression.gaze;
    PaintIris(pupil);
    ShadeBelowLid(x, upperLid);
    const Path reflection = Path::Circle(pupil.x - 3.2f, pupil.y - 3.4f, 2.5f);
    d.Fill(reflection, Color{});
    d.Clip({});
    PaintLashes(eye, upperLid);
    d.Stroke(Path().Move(x - 9, lowerLid + 1).Line(x + 7, lowerLid + 1), 2, Shade(.5f).Alpha(.6f));
  }

  void PaintIris(Vector2 pupil) {
    d.Fill(Path::Circle(pupil.x, pupil.y, 8.8f),
        Paint::Down(features.eyes.Darker(.4f), features.eyes.Lighter(.2f), pupil.y - 9, pupil.y + 9));
    d.Fill(Path::Circle(pupil.x, pupil.y, 4.2f), Color::Hex(0x0E0C0B));
  }

  void ShadeBelowLid(float x, float upperLid) {
    const float left = x - 20, right = x + 20, top = upperLid - 8, bottom = upperLid + 4;
    FillPolygon({{left, top}, {right, top}, {right, bottom}, {left, bottom}}, Color{0, 0, 0, .3f}, /*blur=*/3);
  }

  void PaintLashes(const Eye& eye, float upperLid) {
    const float x = eye.x, left = x - eyeHalfWidth, right = x + eyeHalfWidth;
    d.Stroke(Path().Move(left - 2, eyeY + 2).Line(x - 8, upperLid).Line(x + 8, upperLid).Line(right + 2, eyeY),
        features.isFine ? 5.5f : 4.2f, lashColor);
    if (!features.isFine) return;
    // Long lashes project at the outer corner.
    const float inner = x - eye.noseSide * (eyeHalfWidth - 1), outer = x - eye.noseSide * (eyeHalfWidth + 6);
    d.Stroke(Path().Move(inner, eyeY).Line(outer, eyeY - 5), 3.4f, lashColor);
  }

  void PaintBrow(const Eye& eye) {
    const float thickness = features.isFine ? 6.f : 10;
    const float raisedBrow = eye.IsLeft() ? expression.raisedBrow : -expression.raisedBrow * .25f;
    const float lift = raisedBrow + std::max(expression.eyeOpening - 1, 0.f) * 14;  // eyes that are wide open lift both brows
    const float innerX = eye.x + eye.noseSide * 19, innerY = browY + expression.innerBrow - lift;
    const float outerX = eye.x - eye.noseSide * 22, outerY = browY + expression.outerBrow - lift;

    // The brow bends at its ridge, which is above the line between its ends.
    const float upperEnd = std::min(innerY, outerY), lowerEnd = std::max(innerY, outerY);
    const float ridgeX = eye.x - eye.noseSide * 8, ridgeY = upperEnd * .6f + lowerEnd * .4f - 4;
    FillPolygon({{innerX, innerY - thickness * .5f}, {ridgeX, ridgeY - thickness * .5f}, {outerX, outerY},
                    {ridgeX, ridgeY + thickness * .4f}, {innerX, innerY + thickness * .5f}},
        features.hair.Shade(.45f));
  }

  Drawing& d;
  const Features& features;
  const Expression& expression;
  const Color skin = features.skin;
  const Color white = Color::Hex(0xF4F1EC);  // of eyes and teeth
  const Color lashColor = Color::Hex(0x1C1411);
  const float jawY = features.chinY - 34;
};

}  // namespace

void PaintFace(Drawing& d, const Features& face, const Expression& expression) { FacePainter(d, face, expression).PaintAll(); }

}  // namespace content::faces
