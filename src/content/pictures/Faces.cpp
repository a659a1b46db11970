#include "content/pictures/Faces.h"
#include <algorithm>
#include <cmath>
#include "engine/core/Random.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::faces {
namespace {

using Corners = std::initializer_list<Vector2>;

// Paints one face, from the skin outwards. Since it is turned a little to the left, the middle of its outline is at 200, but that
// of nose, mouth and eyes at about 192. Plain numbers are places that are the same on all faces; others follow from `features`.
class FacePainter {
 public:
  FacePainter(Drawing& d, const Features& features, const Expression& expression)
      : d(d), features(features), expression(expression) {}
  void PaintAll() {
    PaintEars();
    PaintSkin();
    if (features.age > 0) PaintWrinkles();
    PaintNose();
    PaintBeard();
    PaintMouth();
    for (const Eye& eye : {Eye{leftEyeX, 1}, Eye{rightEyeX, -1}}) {
      if (expression.eyeOpening < .2f) PaintShutEye(eye);
      else PaintOpenEye(eye);
      PaintBrow(eye);
    }
  }

 private:
  static constexpr float middle = 200, eyeHalfWidth = 17;
  struct Eye {
    float x;
    float noseSide;  // 1 if the nose is to the right of this eye, -1 if to the left
  };

  void FillPolygon(Corners corners, const Paint& paint, float blur = 0) { d.Fill(Path::Polygon(corners), paint, blur); }

  void PaintEars() {
    for (float side : {-1.f, 1.f}) {
      const float x = middle + side * (features.cheeks + 2);
      d.Fill(Path::Ellipse(x, 206, 10, 19), side < 0 ? features.skin : features.skin.Darker(.3f));
      d.Fill(Path::Ellipse(x + side, 207, 4.5f, 11), features.skin.Darker(.45f).Alpha(.6f));
    }
  }

  void PaintSkin() {
    const float leftJaw = middle - features.jaw, rightJaw = middle + features.jaw;
    const Path face = Path()
                          .Move(middle - features.temples, 150)
                          .Line(middle - features.temples + 12, 122)
                          .Line(172, 106)
                          .Line(228, 106)
                          .Line(middle + features.temples - 12, 122)
                          .Line(middle + features.temples, 150)
                          .Line(middle + features.cheeks, 214)
                          .Line(rightJaw, features.chinY - 34)
                          .Line(middle + features.chin, features.chinY)
                          .Line(middle - features.chin, features.chinY)
                          .Line(leftJaw, features.chinY - 34)
                          .Line(middle - features.cheeks, 214);
    d.Fill(face, Paint::Across(features.skin.Lighter(.17f), features.skin.Darker(.05f), 136, 256));

    d.Clip(face);
    FillPolygon({{148, 126}, {214, 120}, {204, 166}, {150, 170}}, features.skin.Lighter(.3f).Alpha(.45f), 10);  // the forehead
    // the side of the face that is in the shade
    FillPolygon({{243, 96}, {290, 96}, {290, 330}, {206, 330}, {218, 284}, {244, 240}, {235, 196}, {249, 160}},
        features.skin.Darker(.32f).Alpha(.8f));
    FillPolygon({{middle - features.cheeks, 216}, {164, 228}, {177, 264}, {leftJaw, features.chinY - 34}},
        features.skin.Darker(.16f).Alpha(.6f));  // the hollow below the cheekbone
    FillPolygon({{146, 212}, {180, 219}, {172, 231}, {150, 226}}, features.skin.Lighter(.35f).Alpha(.55f), 6);  // the cheekbone
    // light on the chin
    FillPolygon({{186, features.chinY - 20}, {208, features.chinY - 20}, {204, features.chinY - 3}, {188, features.chinY - 3}},
        features.skin.Lighter(.22f).Alpha(.5f), 4);
    for (float x : {leftEyeX, rightEyeX})
      d.Fill(Path::Ellipse(x, 193, 26, 14), features.skin.Darker(.45f).Alpha(.4f), 9);  // sockets
    d.Clip({});
  }

  void PaintWrinkles() {
    const Color line = features.skin.Darker(.5f).Alpha(features.age * .55f);
    const auto draw = [&](Vector2 from, Vector2 bend, Vector2 to) {
      d.Stroke(Path().Move(from.x, from.y).Curve(bend.x, bend.y, to.x, to.y), 2.4f, line);
    };
    for (float y : {144.f, 157.f}) draw({168, y + 1}, {200, y - 6}, {234, y});
    for (float x : {leftEyeX, rightEyeX}) draw({x - 13, 214}, {x, 222}, {x + 13, 213});
    for (float side : {-1.f, 1.f})
      for (float y : {193.f, 206.f}) draw({192 + side * 52, 200}, {192 + side * 56, y + 2}, {192 + side * 61, y});
  }

  void PaintNose() {
    const float halfWidth = features.nose;
    // its shaded side, its bridge, and its underside
    FillPolygon(
        {{192, 182}, {201, 188}, {200, 214}, {206 + halfWidth * .2f, 232}, {193, 237}}, features.skin.Darker(.36f).Alpha(.75f));
    FillPolygon({{192, 182}, {193, 237}, {193 - halfWidth, 231}, {187, 213}}, features.skin.Lighter(.3f));
    FillPolygon({{193 - halfWidth, 231}, {193, 236}, {206 + halfWidth * .2f, 231}, {200, 241}, {186, 241}},
        features.skin.Darker(.5f).Alpha(.8f));
  }

  void PaintBeard() {
    const float jaw = features.jaw + 8, chinY = features.chinY;
    if (features.stubble > 0)
      FillPolygon({{middle - features.cheeks, 222}, {172, 244}, {193, 240}, {226, 244}, {middle + features.cheeks, 222},
                      {middle + jaw - 6, chinY - 34}, {middle + features.chin, chinY}, {middle - features.chin, chinY},
                      {middle - jaw + 6, chinY - 34}},
          features.hair.Alpha(features.stubble));
    if (!features.beard) return;
    PaintHair(d,
        Path::Polygon({{middle - features.cheeks - 2, 208}, {163, 240}, {180, 239}, {194, 243}, {210, 239}, {229, 240},
            {middle + features.cheeks + 2, 208}, {middle + jaw, chinY - 30}, {middle + features.chin + 4, chinY + *features.beard},
            {middle - features.chin - 4, chinY + *features.beard}, {middle - jaw, chinY - 30}}),
        features.hair, {196, 190});
  }

  struct Mouth {
    Vector2 left, right;  // the corners
    float upper, lower;   // y of the control points of both lips' curves
  };
  Mouth MeasureMouth() const {
    const float extraWidth = expression.smile * .4f - expression.mouthOpening * .3f;
    return {.left = {170 - extraWidth, 258 - expression.smile * .8f},
        .right = {219 + extraWidth, 258 - expression.smile * .6f + expression.mouthSlant},
        .upper = 258 + expression.smile * .25f - expression.mouthOpening * .35f,
        .lower = 262 + expression.smile * .5f + expression.mouthOpening * 1.5f};
  }

  void PaintMouth() {
    const Mouth mouth = MeasureMouth();
    const auto& [left, right, upper, lower] = mouth;
    const Color red = Color::Hex(0x9A2A2E);
    const Color lips = features.isFine ? features.skin.Mix(red, .62f).Darker(.04f) : features.skin.Mix(red, .28f).Darker(.12f);
    const float lipThickness = features.isFine ? 6.5f : 3.5f;
    if (!features.beard) PaintSkinRoundMouth(mouth);

    d.Fill(Path()
               .Move(left.x + 1, left.y)
               .Curve(186, upper - lipThickness * 1.5f, 194, upper - lipThickness * .6f + 1)
               .Curve(202, upper - lipThickness * 1.5f, right.x - 1, right.y)
               .Curve(195, lower + lipThickness * 2.6f, left.x + 1, left.y),
        Paint::Down(lips.Darker(.14f), lips.Lighter(.12f), upper - lipThickness, lower + lipThickness));

    const bool isShut = expression.mouthOpening < 2;
    if (!isShut) return PaintInsideOfMouth(mouth);
    const Path lineBetweenLips = Path().Move(left.x, left.y).Curve(194, (upper + lower) / 2 + 2, right.x, right.y);
    d.Stroke(lineBetweenLips, features.isFine ? 3.2f : 4.5f, lips.Darker(.62f));
  }

  // Paints the folds beside the mouth, and the shade below the lower lip.
  void PaintSkinRoundMouth(const Mouth& mouth) {
    const auto& [left, right, upper, lower] = mouth;
    if (std::abs(expression.smile) > 4) {
      const float depth = std::min(std::abs(expression.smile) / 14, 1.f) * .55f;
      d.Stroke(Path().Move(177 - features.nose * .3f, 240).Curve(left.x - 9, 246, left.x - 7, left.y + 4), 3,
          features.skin.Darker(.4f).Alpha(depth));
      d.Stroke(Path().Move(211 + features.nose * .2f, 240).Curve(right.x + 7, 246, right.x + 5, right.y + 4), 3,
          features.skin.Darker(.55f).Alpha(depth));
    }
    const float lipBottom = (left.y + lower) / 2 + 3;
    FillPolygon({{182, lipBottom + 7}, {206, lipBottom + 7}, {202, lipBottom + 12}, {186, lipBottom + 12}},
        features.skin.Darker(.4f).Alpha(.5f), /*blur=*/2);
  }

  void PaintInsideOfMouth(const Mouth& mouth) {
    const auto& [left, right, upper, lower] = mouth;
    const Path inside =
        Path().Move(left.x + 3, left.y).Curve(194, upper, right.x - 3, right.y).Curve(195, lower, left.x + 3, left.y);
    d.Fill(inside, Color::Hex(0x33100F));
    d.Clip(inside);
    d.Fill(Path::Ellipse(196, (left.y + lower) / 2 + 5, 17, 7), Color::Hex(0xB2504C));  // the tongue
    const float teeth = std::min(3 + expression.mouthOpening * .25f, 6.f);
    FillPolygon(
        {{150, 230}, {240, 230}, {240, (right.y + upper) / 2 + teeth}, {150, (left.y + upper) / 2 + teeth}}, Color::Hex(0xF4F1EC));
    d.Clip({});
  }

  void PaintShutEye(const Eye& eye) {
    const float x = eye.x;
    FillPolygon({{x - eyeHalfWidth, 199}, {x - 8, 191}, {x + 8, 191}, {x + eyeHalfWidth, 199}, {x + 6, 206}, {x - 7, 206}},
        features.skin.Lighter(.04f));
    d.Stroke(Path().Move(x - eyeHalfWidth - 1, 200).Curve(x, 211, x + eyeHalfWidth + 1, 200), features.isFine ? 5.f : 4, lash);
  }

  void PaintOpenEye(const Eye& eye) {
    const float x = eye.x;
    const float upperLid = 200 - 12 * expression.eyeOpening, lowerLid = 208 - 5 * expression.raisedCheeks;
    const Path eyeball = Path()
                             .Move(x - eyeHalfWidth, 201)
                             .Line(x - 8, upperLid)
                             .Line(x + 8, upperLid)
                             .Line(x + eyeHalfWidth, 200)
                             .Line(x + 7, lowerLid)
                             .Line(x - 9, lowerLid);
    d.Fill(eyeball, Color::Hex(0xF4F1EC));

    // the iris, the pupil, and what lies over them
    const Vector2 pupil = Vector2(x, 199) + expression.gaze;
    d.Clip(eyeball);
    d.Fill(Path::Circle(pupil.x, pupil.y, 8.8f),
        Paint::Down(features.eyes.Darker(.4f), features.eyes.Lighter(.2f), pupil.y - 9, pupil.y + 9));
    d.Fill(Path::Circle(pupil.x, pupil.y, 4.2f), Color::Hex(0x0E0C0B));
    const Color lidShadow{0, 0, 0, .3f};
    FillPolygon(
        {{x - 20, upperLid - 8}, {x + 20, upperLid - 8}, {x + 20, upperLid + 4}, {x - 20, upperLid + 4}}, lidShadow, /*blur=*/3);
    d.Fill(Path::Circle(pupil.x - 3.2f, pupil.y - 3.4f, 2.5f), Color{});  // a reflection
    d.Clip({});

    // the lashes, and the edge of the lower lid
    d.Stroke(Path().Move(x - eyeHalfWidth - 2, 202).Line(x - 8, upperLid).Line(x + 8, upperLid).Line(x + eyeHalfWidth + 2, 200),
        features.isFine ? 5.5f : 4.2f, lash);
    if (features.isFine)
      d.Stroke(
          Path().Move(x - eye.noseSide * (eyeHalfWidth - 1), 200).Line(x - eye.noseSide * (eyeHalfWidth + 6), 195), 3.4f, lash);
    d.Stroke(Path().Move(x - 9, lowerLid + 1).Line(x + 7, lowerLid + 1), 2, features.skin.Darker(.5f).Alpha(.6f));
  }

  void PaintBrow(const Eye& eye) {
    const float thickness = features.isFine ? 6.f : 10;
    const float raisedBrow = eye.x == leftEyeX ? expression.raisedBrow : -expression.raisedBrow * .25f;
    const float lift = raisedBrow + std::max(expression.eyeOpening - 1, 0.f) * 14;  // eyes that are wide open lift both brows
    // The brow bends at its ridge, which lies 4 units above a point between its ends, nearer to the upper end by 3 : 2.
    const float innerX = eye.x + eye.noseSide * 19, innerY = 178 + expression.innerBrow - lift;
    const float outerX = eye.x - eye.noseSide * 22, outerY = 178 + expression.outerBrow - lift;
    const float ridgeX = eye.x - eye.noseSide * 8, ridgeY = std::min(innerY, outerY) * .6f + std::max(innerY, outerY) * .4f - 4;
    FillPolygon({{innerX, innerY - thickness * .5f}, {ridgeX, ridgeY - thickness * .5f}, {outerX, outerY},
                    {ridgeX, ridgeY + thickness * .4f}, {innerX, innerY + thickness * .5f}},
        features.hair.Shade(.45f));
  }

  Drawing& d;
  const Features& features;
  const Expression& expression;
  const Color lash = Color::Hex(0x1C1411);
};

}  // namespace

Expression ExpressionOf(std::string_view mood) {
  static constexpr std::pair<std::string_view, Expression> presets[] = {
      {"Glad",
          {.innerBrow = -3,
              .outerBrow = 1,
              .eyeOpening = .9f,
              .raisedCheeks = .8f,
              .smile = 11,
              .mouthOpening = 5,
              .leanDegrees = -3}},
      {"Sly",
          {.innerBrow = 3,
              .raisedBrow = 8,
              .eyeOpening = .78f,
              .raisedCheeks = .5f,
              .smile = 7,
              .mouthSlant = 5,
              .leanDegrees = -4,
              .gaze = {-4, -1}}},
      {"Grave", {.innerBrow = 9, .outerBrow = -3, .eyeOpening = .72f, .raisedCheeks = .3f, .smile = -5, .leanDegrees = 2}},
      {"Startled", {.innerBrow = -7, .outerBrow = -4, .eyeOpening = 1.3f, .smile = -3, .mouthOpening = 13, .leanDegrees = -1}},
      {"Asking",
          {.innerBrow = 4, .outerBrow = 0, .raisedBrow = 11, .eyeOpening = .9f, .smile = 3, .leanDegrees = -6, .gaze = {-3, -3}}},
      {"Sorry", {.innerBrow = -8, .outerBrow = 5, .eyeOpening = .75f, .smile = -6, .leanDegrees = 5, .gaze = {-1, 1.5f}}},
  };
  Expression expression{.smile = 1};  // for unknown moods
  for (auto& [name, preset] : presets)
    if (mood.starts_with(name)) expression = preset;
  if (mood.ends_with("_Blinks")) expression.eyeOpening = 0;
  if (mood.ends_with("_Talks")) {
    const bool isMouthOpen = expression.mouthOpening > 8;
    expression.mouthOpening += isMouthOpen ? -7.f : 8.f;  // closes an open mouth, and opens others
    expression.innerBrow -= 2;
  }
  return expression;
}

Affine HeadTransform(const Expression& expression, float scale) {
  constexpr Vector2 neck{200, 304};
  const float angle = glm::radians(expression.leanDegrees);
  const float x = std::cos(angle) * scale, y = std::sin(angle) * scale;
  Affine transform({x, y}, {-y, x}, {0, 0});
  transform.origin = neck - transform(neck);  // the neck stays in its place
  return transform;
}

void PaintFace(Drawing& d, const Features& face, const Expression& expression) { FacePainter(d, face, expression).PaintAll(); }

void PaintShadow(Drawing& d, const Path& torso) {
  d.Clip(torso);
  d.Fill(Path::Polygon({{146, 306}, {262, 306}, {272, 336}, {228, 384}, {176, 350}}), Color::Hex(0x0A0E1A, .4f), 5);
  d.Clip({});
}

void PaintHair(Drawing& d, const Path& shape, Color hair, Vector2 parting) {
  d.Fill(shape, Paint::Across(hair.Lighter(.18f), hair.Darker(.32f), 110, 300));
  d.Clip(shape);
  constexpr int strands = 22;
  constexpr float length = 400;                              // beyond the end of all hair, which clips the strands
  constexpr float spacing = glm::two_pi<float>() / strands;  // radians
  const auto endAt = [&](float angle) { return parting + length * Vector2(std::cos(angle), std::sin(angle)); };
  for (int i = 0; i < strands; ++i) {
    const float from = (float(i) + .5f * HashedRandom(i, 1)) * spacing;
    const float to = from + spacing * (.35f + .4f * HashedRandom(i, 2));
    const Color shade = i % 2 ? hair.Darker(.5f).Alpha(.4f) : hair.Lighter(.4f).Alpha(.32f);
    d.Fill(Path::Polygon({parting, endAt(from), endAt(to)}), shade);
  }
  d.Clip({});
}

void LightEdges(Drawing& d) {
  constexpr Vector2 offset{5, -3};  // units towards the light, which comes from the right and from above
  constexpr float strength = .6f;
  const Color color = Color::Hex(0x9CC8FF);
  const Vector4 light(color.r, color.g, color.b, 1);  // opaque; below, it gets the opacity of each pixel
  const int dx = std::lround(offset.x * d.scale), dy = std::lround(offset.y * d.scale);
  std::vector<float> alphas(d.pixels.size());
  std::ranges::transform(d.pixels, alphas.begin(), &Vector4::a);
  const auto alphaAt = [&](int x, int y) {
    const bool isWithin = x < d.pixelWidth && y >= 0;  // the other edges can't be crossed in this direction
    return isWithin ? alphas[size_t(y * d.pixelWidth + x)] : 0;
  };

  // A pixel is lit as far as the picture is more transparent on its side towards the light.
  for (int y = 0; y < d.pixelHeight; ++y)
    for (int x = 0; x < d.pixelWidth; ++x) {
      Vector4& pixel = d.pixels[size_t(y * d.pixelWidth + x)];
      const float amount = strength * std::max(pixel.a - alphaAt(x + dx, y + dy), 0.f);
      pixel += (light * pixel.a - pixel) * amount;  // colours are multiplied by their opacity
    }
}

void PaintFrame(Drawing& d, Color color) {
  const Path frame = Path::Rectangle(0, 0, 320, 320, 50);
  Drawing background(d.pixelWidth, d.pixelHeight, d.scale);
  const Vector2 topLeft(20, 0), bottomRight(300, 320);
  background.Fill(frame, Paint{color.Lighter(.3f), color.Darker(.45f), topLeft, bottomRight});
  for (size_t i = 0; i < d.pixels.size(); ++i) d.pixels[i] += background.pixels[i] * (1 - d.pixels[i].a);  // behind the head
  d.EraseOutside(frame);
}

}  // namespace content::faces
