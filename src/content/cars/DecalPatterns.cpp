// Full wraps with patterns, which fit any car. Lengths are in metres on the car, see DecalPainting.h; they are chosen by their
// look. Areas are given by two opposite corners, and reach beyond the car's ends.
#include <cmath>
#include <utility>
#include "content/cars/DecalShapes.h"
#include "content/tracks/Dice.h"

namespace content::decals {

// Returns how densely a pattern covers a point of a face, from 0 to 1.
using Density = float (*)(Vector2 point);

// ---- triangles. Some are silver, to stay visible on dark paint.

static constexpr float triangleWidth = .26f, triangleHeight = triangleWidth * .866f;  // all sides are equally long

enum class TriangleKind { PointsDown, PointsUp };

// Returns a triangle of a grid. corner: of its field, on the upper left; inset: how much smaller it is on all sides
static Path GridTriangle(Vector2 corner, TriangleKind kind, float inset) {
  const float top = corner.y, bottom = corner.y + triangleHeight;
  // While its sides move in by the inset, the triangle's tip moves in by twice as much, and the ends of its base by √3 times.
  const bool pointsUp = kind == TriangleKind::PointsUp;
  const float baseY = pointsUp ? bottom - inset : top + inset;
  const float tipY = pointsUp ? top + inset * 2 : bottom - inset * 2;
  const float baseInset = inset * 1.7f;
  return Path::Polygon(
      {{corner.x + baseInset, baseY}, {corner.x + triangleWidth - baseInset, baseY}, {corner.x + triangleWidth / 2, tipY}});
}

static Color PickTriangleInk(Dice& dice) {
  if (dice.Chance(.16f)) return inkSilver;
  return dice.Chance(.35f) ? Ink(0x3A3D44) : inkBlack;
}

static void CoverWithTriangles(const DecalFace& face, Vector2 low, Vector2 high, Density density, Dice& dice) {
  const auto paint = [&](Vector2 corner, TriangleKind kind) {
    const float localDensity = density(corner);
    if (!dice.Chance(localDensity)) return;
    const float inset = .012f + .06f * (1 - localDensity) * dice.Value();  // triangles are smaller where the pattern is sparse
    const Color ink = PickTriangleInk(dice);
    face.Fill(GridTriangle(corner, kind, inset), ink);
  };
  int row = 0;
  for (float y = low.y; y < high.y; y += triangleHeight, ++row) {
    const float indent = row % 2 ? triangleWidth / 2 : 0;
    for (float x = low.x; x < high.x; x += triangleWidth) {
      paint({x + indent, y}, TriangleKind::PointsDown);
      paint({x + indent + triangleWidth / 2, y}, TriangleKind::PointsUp);
    }
  }
}

static void PaintTriangles(DecalPainting& decal) {
  Dice dice(11);
  for (const DecalFace& flank : decal.flanks)
    CoverWithTriangles(
        flank, {-2.7f, -.3f}, {2.7f, 1}, [](Vector2 point) { return Clamp01(.62f - point.x * .34f); }, dice);
  CoverWithTriangles(
      decal.top, {-1.1f, -2.8f}, {1.1f, 2.8f}, [](Vector2 point) { return Clamp01(.58f - point.y * .34f); }, dice);
}

// ---- dots

static void CoverWithDots(const DecalFace& face, Vector2 low, Vector2 high, Density density) {
  constexpr float step = .088f;
  int row = 0;
  for (float y = low.y; y < high.y; y += step / 2, ++row) {
    const float indent = row % 2 ? step / 2 : 0;
    Path dots, middles;  // the middles of large dots are silver, to stay visible on dark paint
    for (float x = low.x + indent; x < high.x; x += step) {
      const float localDensity = density({x, y});
      if (localDensity > .05f) dots.Append(Path::Circle(x, y, step * .56f * localDensity));
      if (localDensity > .5f) middles.Append(Path::Circle(x, y, step * .5f * (localDensity - .45f)));
    }
    if (!dots.points.empty()) face.Fill(dots, inkBlack);
    if (!middles.points.empty()) face.Fill(middles, inkSilver);
  }
}

static void PaintHalftone(DecalPainting& decal) {
  for (const DecalFace& flank : decal.flanks)
    CoverWithDots(flank, {-2.7f, -.4f}, {2.7f, 1.3f}, [](Vector2 point) { return Clamp01(.5f - point.x * .2f); });
  CoverWithDots(decal.top, {-1, -2.8f}, {1, 2.8f}, [](Vector2 point) { return Clamp01(.5f - point.y * .2f); });
}

// ---- targets and scales, as on cars for crash tests

// Returns the lower right quarter of a disc. With a negative radius, it is the upper left one.
static Path QuarterDisc(Vector2 center, float radius) {
  // Two curves approximate the arc. They meet at 45 degrees.
  constexpr float cosineOf45 = .707f, firstControl = .57f, secondControl = .75f;
  const Vector2 middle(center.x + radius * cosineOf45, center.y + radius * cosineOf45);
  return Path()
      .Move(center.x, center.y)
      .Line(center.x + radius, center.y)
      .Curve(center.x + radius, center.y + radius * firstControl, middle.x, middle.y)
      .Curve(center.x + radius * firstControl * secondControl, center.y + radius, center.x, center.y + radius);
}

// Paints a yellow disc with two black quarters.
static void PaintTarget(const DecalFace& face, Vector2 center, float radius) {
  face.Fill(Path::Circle(center.x, center.y, radius * 1.12f), inkBlack);
  face.Fill(Path::Circle(center.x, center.y, radius), Ink(0xFFC40A));
  face.Fill(QuarterDisc(center, radius), inkBlack);
  face.Fill(QuarterDisc(center, -radius), inkBlack);
}

static constexpr int scaleMarks = 60;
static constexpr float scaleStart = -3, markDistance = .1f;

// Returns the length of a mark on the scale. Marks at half and whole metres are longer.
static float MarkLength(int mark) {
  if (mark % 10 == 0) return .13f;
  return mark % 5 == 0 ? .09f : .05f;
}

static void PaintCalibratedFlank(const DecalFace& flank) {
  // A scale along the sill, like on a ruler
  flank.Fill(Path::Rectangle(scaleStart, .6f, 6, .2f), inkBlack);
  for (int i = 0; i < scaleMarks; ++i)
    flank.Fill(Path::Rectangle(scaleStart + markDistance * float(i), .6f, .016f, MarkLength(i)), inkWhite);

  for (float x : {-.62f, .55f}) PaintTarget(flank, {x, .3f}, .17f);    // on the door
  for (float x : {-2.1f, 2.06f}) PaintTarget(flank, {x, .34f}, .12f);  // at the ends

  // A dimension line between the targets on the door. It has no number, which would be mirrored on one side.
  flank.Fill(Path::Rectangle(-.36f, .29f, .66f, .02f), inkBlack);
  for (auto [tip, length] : {std::pair(-.4f, .09f), {.34f, -.09f}})
    flank.Fill(Path::Polygon({{tip, .3f}, {tip + length, .26f}, {tip + length, .34f}}), inkBlack);

  flank.Fill(Path::Rectangle(-3, .03f, 6, .02f), inkBlack);  // a line along the shoulder

  // The picture reaches further down than the car. These targets only show in lists of decals.
  PaintTarget(flank, {1.24f, 1.5f}, .5f);
  for (float x : {.4f, 2.08f}) PaintTarget(flank, {x, 1.5f}, .16f);
}

static void PaintCalibrate(DecalPainting& decal) {
  for (const DecalFace& flank : decal.flanks) PaintCalibratedFlank(flank);
  const DecalFace& top = decal.top;
  PaintTarget(top, {0, 1.62f}, .34f);  // on the bonnet
  for (float x : {-.62f, .62f}) PaintTarget(top, {x, 1.95f}, .1f);

  for (float x : {-.74f, .72f}) top.Fill(Path::Rectangle(x, -3, .02f, 6), inkBlack);  // scales along both sides
  constexpr float longMark = .08f, shortMark = .04f;                                  // aligned at their left ends
  for (int i = 0; i < scaleMarks; ++i)
    for (float left : {-.72f, .72f - longMark})
      top.Fill(Path::Rectangle(left, scaleStart + markDistance * float(i), i % 5 ? shortMark : longMark, .014f), inkBlack);

  for (float y : {-.4f, -1.95f}) PaintTarget(top, {0, y}, .2f);  // on roof and boot
}

// ---- arrows

// Paints a black centre stripe with gaps in the shape of arrows, through which the paint shows.
static void PaintCenterReverse(DecalPainting& decal) {
  decal.top.Fill(Path::Rectangle(-.47f, -4, .94f, 8), inkSilver);
  decal.top.Fill(Path::Rectangle(-.455f, -4, .91f, 8), inkBlack);

  const DecalPainting gaps = decal.EmptyCopy();  // a picture of the gaps
  for (float x : {-.4f, .36f}) gaps.top.Fill(Path::Rectangle(x, -4, .04f, 8), inkBlack);
  for (int i = 0; i < 13; ++i) {
    const float y = -2.9f + .46f * float(i);
    gaps.top.Fill(Path::Polygon({{0, y + .34f}, {.3f, y}, {.3f, y + .2f}, {0, y + .54f}, {-.3f, y + .2f}, {-.3f, y}}), inkBlack);
  }

  std::vector<Vector4>& pixels = decal.drawing.pixels;
  for (size_t i = 0; i < pixels.size(); ++i) pixels[i] *= 1 - gaps.drawing.pixels[i].a;
}

// ---- drips: the nose is dipped in paint, which runs back from there

struct Drip {
  float across;  // see DripShapes
  float end;     // position of the drip's tip along the car: m ahead of its middle
  float width;
};

enum class DrippingFace { Flank, Top };

// Makes shapes in coordinates that both kinds of faces share: `along` grows towards the nose, which is down on the car's top and to
// the right on a flank; `across` is the other direction.
struct DripShapes {
  DrippingFace face;

  Path Rectangle(float across, float along, float width, float length, float radius = 0) const {
    if (face == DrippingFace::Top) return Path::Rectangle(across, along, width, length, radius);
    return Path::Rectangle(along, across, length, width, radius);
  }

  Path Ellipse(float across, float along, float halfWidth, float halfLength) const {
    if (face == DrippingFace::Top) return Path::Ellipse(across, along, halfWidth, halfLength);
    return Path::Ellipse(along, across, halfLength, halfWidth);
  }
};

// Returns drips side by side. from, to: range of their positions across the car
static std::vector<Drip> MakeDrips(float from, float to, Dice& dice) {
  std::vector<Drip> drips;
  for (float position = from; position < to; position += .15f) {
    const float end = dice.Between(-.62f, .55f), shift = dice.Between(0, .04f), width = dice.Between(.07f, .115f);
    drips.push_back({.across = position + shift, .end = end, .width = width});
  }
  return drips;
}

static void PaintDrips(const DecalFace& face, DrippingFace kind, Dice& dice, Color ink, Color edge) {
  // On the flanks, the drips also cover an area that is only visible in lists of decals.
  const std::vector<Drip> drips = kind == DrippingFace::Top ? MakeDrips(-1.2f, 1.2f, dice) : MakeDrips(-4, 2.6f, dice);

  // m ahead of the car's middle: the nose is covered up to `dipped`, and the drips begin within that area, at `start`
  constexpr float dipped = .72f, start = 1.2f;
  const DripShapes shapes{kind};
  for (float outset : {.014f, 0.f}) {  // the edge first
    const Color color = outset > 0 ? edge : ink;
    face.Fill(shapes.Rectangle(-3, dipped - outset, 6, 4), color);
    for (const Drip& drip : drips) {
      const float width = drip.width + outset * 2, end = drip.end - outset;
      face.Fill(shapes.Rectangle(drip.across - width / 2, end, width, start - end, width / 2), color);
      const float dropRadius = drip.width * .72f + outset;
      face.Fill(shapes.Ellipse(drip.across, drip.end + .05f, dropRadius, dropRadius * 1.5f), color);
    }
  }
}

static void PaintBlackDrips(DecalPainting& decal) {
  Dice dice(5);
  for (const DecalFace& flank : decal.flanks) PaintDrips(flank, DrippingFace::Flank, dice, inkBlack, inkSilver);
  PaintDrips(decal.top, DrippingFace::Top, dice, inkBlack, inkSilver);
}

// Paints white drips, which are only on the flanks.
static void PaintWhiteDrips(DecalPainting& decal) {
  Dice dice(5);
  for (const DecalFace& flank : decal.flanks) PaintDrips(flank, DrippingFace::Flank, dice, inkWhite, Ink(0x3A3D44));
  // The dipped areas of the flanks reach over the bonnet and the roof, so this clears everything between the shoulders.
  Drawing& drawing = decal.drawing;
  const float middle = decal.top.toPixels.origin.x, shoulder = decal.PixelsAcross() * .96f;
  for (int y = 0; y < drawing.pixelHeight; ++y)
    for (int x = 0; x < drawing.pixelWidth; ++x)
      if (std::abs(float(x) - middle) < shoulder) drawing.pixels[size_t(y * drawing.pixelWidth + x)] = Vector4(0);
}

// ---- a chessboard

// Covers an area with black and white squares. scale: returns how much of its field the square at a position fills, from 0 to 1
template <class F> static void CoverWithSquares(const DecalFace& face, Vector2 low, Vector2 high, F scale) {
  constexpr float step = .155f;
  constexpr float minSize = .015f;
  Path black, white;
  for (int row = 0; low.y + step * float(row) < high.y; ++row)
    for (int i = 0; low.x + step * float(i) < high.x; ++i) {
      const Vector2 center = low + step * Vector2(float(i) + .5f, float(row) + .5f);
      const float size = step * scale(center);
      if (size <= minSize) continue;
      Path& squares = (row + i) % 2 ? white : black;
      squares.Append(Path::Rectangle(center.x - size / 2, center.y - size / 2, size, size));
    }
  face.Fill(black, inkBlack);
  face.Fill(white, inkWhite);
}

// Covers the car with squares that shrink towards the nose. This decal has a picture of each flank, unlike the others here.
static void PaintCheckerboard(DecalPainting& decal) {
  for (const DecalFace& flank : decal.flanks)
    CoverWithSquares(flank, {-2.79f, -.155f}, {2.79f, 2.6f},
        [&](Vector2 center) { return Clamp01(.62f - center.x * flank.noseDirection * .42f); });
  CoverWithSquares(decal.top, {-.93f, -2.79f}, {.93f, 2.79f}, [](Vector2 center) { return Clamp01(.62f - center.y * .42f); });
}

static const DecalArt patternWraps[] = {
    {"decal_black_wrapFull_triangles", 768, 768, PaintTriangles},
    {"decal_black_wrapFull_halftone", 768, 768, PaintHalftone},
    {"decal_black_wrapFull_calibrate", 768, 768, PaintCalibrate},
    {"decal_black_wrapFull_centreReverse", 256, 768, PaintCenterReverse},
    {"decal_black_wrapFull_horizontalDrips", 768, 384, PaintBlackDrips},
    {"decal_white_wrapSide_horizontalDrips", 768, 384, PaintWhiteDrips},
    {"decal_checkerboard_gradient", 768, 768, PaintCheckerboard},
};
std::span<const DecalArt> PatternWraps() { return patternWraps; }

}  // namespace content::decals
