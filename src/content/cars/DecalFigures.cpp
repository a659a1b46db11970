#include "content/cars/DecalFigures.h"
#include <cmath>
#include "content/cars/DecalShapes.h"

namespace content::decals {

// ---- the dragon

static constexpr Color dragonOutline = Ink(0x06122A);

// Its width is about 100 units of the drawing.
void PaintDragonHead(const DecalFace& canvas) {
  const Path head = Path::Polygon({{2, 17}, {18, 13}, {-4, 1}, {28, 8}, {44, 8}, {42, 1}, {56, 10},  // crest and horns
      {72, 14}, {84, 12}, {95, 18}, {96, 25}, {62, 27}, {48, 30},                                    // snout and upper jaw
      {64, 33}, {84, 32}, {89, 36}, {84, 41}, {60, 43}, {46, 41},                                    // lower jaw
      {36, 50}, {34, 40}, {18, 48}, {20, 38}, {-6, 46}, {4, 36}, {-20, 34}, {0, 28}, {-16, 20}});    // mane
  canvas.Outline(head, 3.4f, dragonOutline);
  canvas.Fill(head, Paint::Across(Ink(0x3E9AE0), Ink(0xE8FAFF), 0, 96));

  const Path cheek = Path::Polygon({{0, 30}, {34, 24}, {48, 30}, {46, 41}, {34, 40}, {20, 38}, {4, 36}});
  const Path upperLip = Path::Polygon({{62, 27}, {96, 25}, {84, 22}, {66, 22}});
  const Path lowerJaw = Path::Polygon({{64, 33}, {84, 41}, {60, 43}, {46, 41}});
  for (const Path& facet : {cheek, upperLip, lowerJaw}) canvas.Fill(facet, Ink(0x1A5CB0).TimesAlpha(.75f));
  const Path brow = Path::Polygon({{28, 8}, {44, 8}, {56, 10}, {50, 16}});
  const Path snout = Path::Polygon({{72, 14}, {84, 12}, {95, 18}, {78, 18}});
  const Path horn = Path::Polygon({{-4, 1}, {28, 8}, {18, 10}});
  for (const Path& facet : {brow, snout, horn}) canvas.Fill(facet, Ink(0xFFFFFF).TimesAlpha(.9f));

  for (Vector2 tooth : {Vector2(90, 25), {81, 25.5f}, {72, 26}})  // in the upper jaw
    canvas.Fill(Path::Polygon({tooth, tooth + Vector2(5, 0), tooth + Vector2(2, 7)}), inkWhite);
  for (Vector2 tooth : {Vector2(84, 33), {75, 33}})  // in the lower jaw
    canvas.Fill(Path::Polygon({tooth, tooth + Vector2(4.5f, 0), tooth + Vector2(2.5f, -5)}), inkWhite);

  const Path eyeSocket = Path::Polygon({{52, 15}, {66, 20}, {56, 21}});
  const Path eye = Path::Polygon({{55, 16.5f}, {63, 19.5f}, {57, 20}});
  const Path nostril = Path::Circle(90, 17.5f, 1.6f);
  canvas.Fill(eyeSocket, dragonOutline);
  canvas.Fill(eye, Ink(0xFFE24A));
  canvas.Fill(nostril, dragonOutline);
}

// Returns the area between two lines of points.
static Path Band(const std::vector<Vector2>& upper, const std::vector<Vector2>& lower) {
  Path path;
  path.Move(upper[0].x, upper[0].y);
  for (size_t i = 1; i < upper.size(); ++i) path.Line(upper[i].x, upper[i].y);
  for (size_t i = lower.size(); i-- > 0;) path.Line(lower[i].x, lower[i].y);
  return path;
}

// In m on the side of the car: from its tail to the middle.
void PaintDragonBody(const DecalFace& canvas) {
  constexpr int segments = 40;
  std::vector<Vector2> back, belly, plateTops;  // lines along the body, which has plates on its lower half
  for (int i = 0; i <= segments; ++i) {
    const float progress = float(i) / segments;
    const float x = .2f - 2.5f * progress;
    const float y = .32f + .15f * std::sin(progress * 9.5f);
    const float halfWidth = .15f * (1 - progress) + .012f;
    back.emplace_back(x, y - halfWidth);
    belly.emplace_back(x, y + halfWidth);
    plateTops.emplace_back(x, y + halfWidth * .25f);
  }

  for (size_t i = 1; i + 3 < back.size(); i += 2) {  // spikes, except at the tip of the tail
    const float size = .13f * (1 - float(i) / segments) + .02f;
    const Path spike = Path::Polygon({back[i - 1], back[i] + Vector2(-size * .6f, -size), back[i + 1]});
    canvas.Outline(spike, .02f, dragonOutline);
    canvas.Fill(spike, inkWhite);
  }

  canvas.Outline(Band(back, belly), .035f, dragonOutline);
  canvas.Fill(Band(back, belly), Paint::Across(Ink(0x2A7ACC), Ink(0xBCEBFF), -2.2f, .2f));
  canvas.Fill(Band(plateTops, belly), Paint::Across(Ink(0x8CC8F0), inkWhite, -2.2f, .2f));
  for (size_t i = 0; i < plateTops.size(); ++i)  // gaps between the plates
    canvas.Stroke(Path::Polygon({plateTops[i], belly[i]}), .012f, Ink(0x2A6CB8));
}

// ---- the samurai's mask

static constexpr Color maskRed = Ink(0xC01420), maskDarkRed = Ink(0x5E0810), maskBlack = Ink(0x101014), maskGold = Ink(0xFFE48A);

static void FillOutlined(const DecalFace& canvas, const Path& shape, const Paint& paint) {
  canvas.Outline(shape, 2, maskBlack);
  canvas.Fill(shape, paint);
}

// Paints a shape and its mirror image.
static void FillOutlinedPair(const DecalFace& canvas, const Path& right, const Paint& paint) {
  const Path left = Mirrored(right);
  for (const Path& shape : {right, left}) canvas.Outline(shape, 1.8f, maskBlack);
  for (const Path& shape : {right, left}) canvas.Fill(shape, paint);
}

static void PaintHelmet(const DecalFace& canvas) {
  const Color deepGold = Ink(0xB87A18);
  const Path horn = Path().Move(5, -20).Curve(34, -28, 34, -64).Curve(52, -26, 9, -8);
  FillOutlinedPair(canvas, horn, Paint::Down(maskGold, deepGold, -64, -8));

  for (int i = 2; i >= 0; --i) {  // the plates of the neck guard, the outermost first
    const float spread = float(i) * 7;
    const Path plate =
        Path::Polygon({{30, 0}, {40 + spread, 4 + spread}, {46 + spread, 22 + spread}, {30 + spread * .5f, 26 + spread}});
    FillOutlinedPair(canvas, plate, Paint::Down(i % 2 ? maskDarkRed : maskRed, maskDarkRed, 0, 44));
  }

  const Path bowl = Path().Move(-33, 0).Curve(-34, -38, 0, -40).Curve(34, -38, 33, 0);
  FillOutlined(canvas, bowl, Paint::Across(Ink(0x3A3C46), Ink(0x17181E), -20, 33));
  for (float x : {-22.f, -11.f, 0.f, 11.f, 22.f}) {
    const Path rib = Path().Move(x * .25f, -39).Curve(x * 1.2f, -26, x * 1.25f, -2);
    canvas.Stroke(rib, 1.3f, inkGold);
  }

  const Path earFlap = Path::Polygon({{30, -10}, {50, -20}, {47, 4}, {31, 3}});
  FillOutlinedPair(canvas, earFlap, Paint::Down(maskRed, maskDarkRed, -20, 4));
  canvas.Fill(Path::Circle(0, -17, 7.5f), maskBlack);  // the crest
  canvas.Fill(Path::Circle(0, -17, 6), Paint::Down(maskGold, deepGold, -23, -11));
}

static void PaintEyesAndMoustache(const DecalFace& canvas) {
  for (float side : {-1.f, 1.f}) {
    const auto point = [&](float x, float y) { return Vector2(x * side, y); };
    const Path eye = Path::Polygon({point(7, 11), point(23, 5), point(21, 11.5f)});
    const Path moustache = Path::Polygon({point(4, 21), point(12, 21), point(28, 33), point(14, 28), point(5, 25)});
    const Path cheekFold = Path::Polygon({point(11, 18), point(22, 22), point(24, 30)});
    const Path chinFold = Path::Polygon({point(8, 46), point(18, 38)});
    canvas.Fill(eye, Ink(0xFFF06A));
    canvas.Fill(moustache, inkWhite);
    canvas.Stroke(cheekFold, 1.2f, maskDarkRed);
    canvas.Stroke(chinFold, 1.2f, maskDarkRed);
  }
}

static void PaintMouth(const DecalFace& canvas) {
  canvas.Fill(Path::Polygon({{-14, 29}, {0, 26}, {14, 29}, {10, 40}, {-10, 40}}), maskBlack);
  constexpr float toothWidth = 3.6f;
  for (int i = -2; i <= 2; ++i) {  // teeth, with a fang at each end
    const bool isFang = std::abs(i) == 2;
    const float left = float(i) * 4.4f - toothWidth / 2;
    canvas.Fill(
        isFang ? Path::Rectangle(left, 29, toothWidth, 8, .8f) : Path::Rectangle(left, 28, toothWidth, 4.5f, .8f), inkWhite);
  }
}

void PaintSamuraiMask(const DecalFace& canvas) {
  PaintHelmet(canvas);
  const Path behindEyes = Path::Polygon({{-28, 0}, {28, 0}, {26, 20}, {-26, 20}});
  const Path cheeks =
      Path::Polygon({{-28, 12}, {-10, 17}, {-5, 6}, {5, 6}, {10, 17}, {28, 12}, {26, 34}, {13, 50}, {-13, 50}, {-26, 34}});
  const Path brim = Path::Polygon({{-37, -4}, {0, -9}, {37, -4}, {31, 4}, {0, 1}, {-31, 4}});
  canvas.Fill(behindEyes, maskBlack);
  FillOutlined(canvas, cheeks, Paint::Down(Ink(0xE0202C), maskDarkRed, 4, 52));
  FillOutlined(canvas, brim, Paint::Down(maskGold, Ink(0xC08420), -9, 4));
  PaintEyesAndMoustache(canvas);
  PaintMouth(canvas);
}

}  // namespace content::decals
