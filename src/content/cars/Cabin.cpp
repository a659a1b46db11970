// The greenhouse, what sits on it, and the interior.
#include <algorithm>
#include <array>
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

enum class CabinCell : uint8_t { Pillar, Rubber, Pane, Post };
struct CabinColumn {
  Vector3 base, top;
  CabinCell next;  // material between this column and the following one
};

// How much nearer to the cabin's middle the corners of a screen are than its centre, m.
struct Bow {
  float foot;
  float top;
};
constexpr Bow frontBow{0.17f, 0.09f}, rearBow{0.14f, 0.06f};
constexpr float roofEdgeDrop = 0.045f;  // m by which the upper edge of the glass lies below the roof

class Cabin : public CarDetails {
 public:
  using CarDetails::CarDetails;
  void BuildCabin();
  void BuildInterior();
  void BuildMirrors();

 private:
  static constexpr size_t wallPoints = 8;  // points of a column from the cabin's foot to the roof

  float WindscreenFootX() const;  // half width of the windscreen's lower edge
  float RearGlassFootX() const;
  float RearGlassTopX() const;
  Vector3 FootAt(float x, float z) const;  // slightly below the deck
  CabinColumn WindscreenColumn(float fraction, CabinCell next) const;
  CabinColumn FlankColumn(float fraction, CabinCell next) const;
  CabinColumn RearGlassColumn(float fraction, CabinCell next) const;
  std::vector<CabinColumn> CabinRing() const;
  std::vector<Vector3> PointsOf(const CabinColumn& column, Vector3 outward) const;
  Finish FinishOf(CabinCell cell, size_t row) const;
  void BuildRoofScoop();
  void BuildFin();
  void BuildButtresses();
  void BuildLouvres();
};

}  // namespace

// Relative width of the window seals. Polished ones are wide, since narrow ones break up into dashes from afar.
static float SealWidth(const CarShape& shape) { return shape.chromeTrim ? 2.9f : 1.7f; }

float Cabin::WindscreenFootX() const { return shell.HalfWidth(shape.cowl) - shape.glassInset - 0.015f; }
float Cabin::RearGlassFootX() const { return shell.HalfWidth(shape.deckStart) - shape.glassInset - 0.05f - shape.cabinTaper; }
float Cabin::RearGlassTopX() const { return shape.roofHalfWidth - 0.045f - shape.cabinTaper * .5f; }
Vector3 Cabin::FootAt(float x, float z) const { return {x, shell.DeckHeight(x, z) - 0.028f, z}; }

// Each of these three returns a column of the cabin. fraction: 0 in the car's middle, 1 at its corner
CabinColumn Cabin::WindscreenColumn(float fraction, CabinCell next) const {
  const float bow = fraction * fraction;
  return {FootAt(WindscreenFootX() * fraction, shape.cowl - frontBow.foot * bow),
      Vector3((shape.roofHalfWidth - 0.02f) * fraction, shape.height - roofEdgeDrop, shape.header - frontBow.top * bow), next};
}
CabinColumn Cabin::RearGlassColumn(float fraction, CabinCell next) const {
  const float bow = fraction * fraction;
  return {FootAt(RearGlassFootX() * fraction, shape.deckStart + rearBow.foot * bow),
      Vector3(RearGlassTopX() * fraction, shape.height - roofEdgeDrop - shape.roofDrop, shape.roofEnd + rearBow.top * bow), next};
}
// fraction: 0 at the windscreen, 1 at the rear glass
CabinColumn Cabin::FlankColumn(float fraction, CabinCell next) const {
  const float footZ = LerpUnclamped(shape.cowl - frontBow.foot, shape.deckStart + rearBow.foot, fraction);
  const float topZ = LerpUnclamped(shape.header - frontBow.top, shape.roofEnd + rearBow.top, fraction);
  const float bulge = 0.035f * 4 * fraction * (1 - fraction);  // m outwards and upwards; largest halfway
  const float drop = LerpUnclamped(roofEdgeDrop, roofEdgeDrop + shape.roofDrop, fraction) - bulge;
  return {FootAt(LerpUnclamped(WindscreenFootX(), RearGlassFootX(), fraction) + bulge, footZ),
      Vector3(LerpUnclamped(shape.roofHalfWidth - 0.02f, RearGlassTopX(), fraction) + bulge, shape.height - drop, topZ), next};
}

// The greenhouse seen from above, from the middle of the windscreen to the middle of the rear glass.
std::vector<CabinColumn> Cabin::CabinRing() const {
  using enum CabinCell;
  std::vector<CabinColumn> ring;
  const auto windscreen = [&](float fraction, CabinCell next) { ring.push_back(WindscreenColumn(fraction, next)); };
  const auto flank = [&](float fraction, CabinCell next) { ring.push_back(FlankColumn(fraction, next)); };
  const auto rearGlass = [&](float fraction, CabinCell next) { ring.push_back(RearGlassColumn(fraction, next)); };
  const float seal = SealWidth(shape);
  // Along the flank: the post between the side windows, and the start of the rear pillar.
  const float post = 0.52f, end = 1 - shape.pillar;
  windscreen(0, Pane);
  windscreen(.35f, Pane);
  windscreen(.65f, Pane);
  windscreen(.925f - .025f * seal, Rubber);
  windscreen(.925f, Pillar);
  windscreen(.975f, Pillar);
  flank(0.012f, Pillar);
  flank(.045f, Rubber);
  flank(.062f, Pane);
  flank(.28f, Pane);
  if (shape.splitGlass && end > post + 0.12f) {
    flank(post - 0.022f, Post);
    flank(post + 0.022f, Pane);
  }
  flank(end > post + 0.05f ? LerpUnclamped(post, end, .55f) : LerpUnclamped(.28f, end, .5f), Pane);
  flank(end - 0.017f, Rubber);
  flank(end, Pillar);
  if (shape.pillar > 0.12f) flank(LerpUnclamped(end, 1.0f, .5f), Pillar);
  flank(0.985f, Pillar);
  rearGlass(.96f, Pillar);
  rearGlass(.90f, Rubber);
  rearGlass(.90f - .025f * seal, Pane);
  rearGlass(.6f, Pane);
  rearGlass(.3f, Pane);
  if (shape.splitRearGlass) rearGlass(.1f, Pillar);
  rearGlass(0, Pane);
  return ring;
}

// Returns the points of a column, from the cabin's foot up to the roof and on to the roof's middle. outward: horizontal direction
// in which the glass bulges
std::vector<Vector3> Cabin::PointsOf(const CabinColumn& column, Vector3 outward) const {
  const float sealWidth = SealWidth(shape);
  const std::array<float, wallPoints> fractions{
      0, .05f, .05f + .035f * sealWidth, .36f, .64f, .93f - .03f * sealWidth, .93f, 1};  // of the height
  std::vector<Vector3> points;
  for (float t : fractions)
    points.push_back(
        LerpUnclamped(column.base, column.top, t) + (outward * 0.9f + Vector3(0, 0.45f, 0)) * (0.042f * 4 * t * (1 - t)));
  const Vector3 top = column.top;  // the roof rounds off at its edge, then runs flat to the middle
  for (float fraction : {.06f, .16f, .36f, .66f, 1.0f})
    points.push_back(
        {top.x * (1 - fraction), top.y + 0.035f * (1 - std::pow(1 - fraction, 2.6f)) * top.x / shape.roofHalfWidth, top.z});
  return points;
}

// row: index of the point at the cell's lower edge
Finish Cabin::FinishOf(CabinCell cell, size_t row) const {
  const Finish seal = shape.chromeTrim ? Finish::Chrome : Finish::Frit;
  const bool isWall = row >= 1 && row < wallPoints - 2;  // between the cabin's foot and its roof
  if (!isWall || cell == CabinCell::Pillar) return shape.roof;
  if (cell == CabinCell::Rubber) return seal;
  if (cell == CabinCell::Post) return Finish::Plastic;
  const bool isRim = row == 1 || row == wallPoints - 3;
  return isRim ? seal : Finish::Glass;
}

// Joins a ring of points at the cabin's foot to a smaller one at the roof, with glass between the pillars.
void Cabin::BuildCabin() {
  const std::vector<CabinColumn> ring = CabinRing();
  const size_t first = sheet.triangles.size();
  std::vector<std::vector<Vector3>> columns;
  for (size_t i = 0; i < ring.size(); i++) {
    const Vector3 a = ring[i ? i - 1 : 0].base, b = ring[std::min(i + 1, ring.size() - 1)].base;
    Vector3 outward = Normalized(Vector3(a.z - b.z, 0, b.x - a.x));
    if (i == 0 || i + 1 == ring.size()) outward.x = 0;
    columns.push_back(PointsOf(ring[i], outward));
  }
  for (size_t i = 0; i + 1 < columns.size(); i++)
    for (size_t row = 0; row + 1 < columns[i].size(); row++)
      sheet.AddQuad(columns[i][row], columns[i + 1][row], columns[i + 1][row + 1], columns[i][row + 1], FinishOf(ring[i].next, row),
          cabinLayer);
  sheet.Smooth(Crease{38}, first);
  if (shape.roofScoop) BuildRoofScoop();
  if (shape.fin) BuildFin();
  if (shape.buttressLength > 0) BuildButtresses();
  if (shape.louvres) BuildLouvres();
  float wiperHeight = shell.DeckHeight(0.2f, shape.cowl) + 0.035f;
  sheet.Groove({0, 0, 1}, {{0.10f, wiperHeight}, {0.30f, wiperHeight + 0.012f}, {WindscreenFootX() * 0.80f, wiperHeight + 0.002f}},
      0.010f, cabinLayer, Finish::Plastic);
}

// The interior, which shows in wrecks with burst windows and swinging doors: walls that face inwards, and seats.
void Cabin::BuildInterior() {
  std::vector<std::vector<Vector3>> rings;
  for (float fraction : {0.f, .33f, .66f, 1.f}) {
    const float back = std::max(shape.deckStart + .10f, shell.tail + .28f);  // ahead of the bumper's foot
    const float lowerZ = LerpUnclamped(shape.cowl - .06f, back, fraction),
                upperZ = LerpUnclamped(shape.header - .05f, shape.roofEnd + .05f, fraction);
    const float bottom = shell.BottomHeight(lowerZ) + .05f, top = shape.height - .09f - shape.roofDrop * fraction,
                side = shell.HalfWidth(lowerZ) - .17f - shape.cabinTaper * fraction;
    rings.push_back({{0, bottom, lowerZ}, {side, bottom, lowerZ}, {side, shell.shoulderHeight(lowerZ) - .04f, lowerZ},
        {shape.roofHalfWidth - .06f - shape.cabinTaper * fraction, top, upperZ}, {0, top, upperZ}});
  }
  sheet.AddLoft(rings, Finish::Plastic);
  sheet.AddPlate(rings.front(), {0, 0, -1}, Finish::Plastic);
  sheet.AddPlate(rings.back(), {0, 0, 1}, Finish::Plastic);
  const float seat = LerpUnclamped(shape.header, shape.roofEnd, .45f);
  sheet.AddBlock({.37f, shell.BottomHeight(seat) + .42f, seat}, {.46f, .66f, .15f}, .04f, Finish::Grille);
}

// An air intake above the windscreen that slopes into the roof behind it.
void Cabin::BuildRoofScoop() {
  float front = shape.header - 0.16f, back = shape.roofEnd - 0.10f, roof = shape.height - 0.03f;
  std::vector<std::vector<Vector3>> rings;
  for (float t : {0.0f, .10f, .35f, .70f, 1.0f}) {
    float z = LerpUnclamped(front, back, t);
    float height = 0.095f * (1 - t * t) * (t == 0 ? 0.86f : 1);
    float width = LerpUnclamped(0.17f, 0.07f, t);
    float y = roof - shape.roofDrop * t * t;
    rings.push_back(
        {{0, y + height, z}, {width * .7f, y + height, z}, {width * .95f, y + height * .72f, z}, {width + 0.03f, y - 0.02f, z}});
  }
  sheet.AddLoft(rings, shape.roof);
  auto& mouth = rings[0];
  for (int i = 1; i < 3; i++) sheet.Add(Vector3(0, roof - 0.02f, front), mouth[i + 1], mouth[i], Finish::Gap);
  sheet.Add(Vector3(0, roof - 0.02f, front), mouth[1], mouth[0], Finish::Gap);
}

// The stabilising fin of long cars, from the roof's end to the tail.
void Cabin::BuildFin() {
  float from = shape.roofEnd + 0.04f, to = shell.tail + 0.12f, halfThickness = 0.011f;
  Vector3 a(halfThickness, shape.height - shape.roofDrop, from);
  Vector3 b(halfThickness, shell.DeckHeight(0, to) + 0.15f, to + 0.10f);
  Vector3 c(halfThickness, shell.DeckHeight(0, to) - 0.02f, to);
  Vector3 d(halfThickness, shell.DeckHeight(0, shape.deckStart) - 0.25f, from);
  Vector3 inward(-halfThickness, 0, 0);
  const Finish finish = shape.roof;
  sheet.AddQuad(a, d, c, b, finish);
  sheet.AddQuad(a, b, b + inward, a + inward, finish);
  sheet.AddQuad(b, c, c + inward, b + inward, finish);
}

// Flying buttresses: blades from the roof's sides down to the tail, with the rear glass between them.
void Cabin::BuildButtresses() {
  constexpr int steps = 6;
  constexpr float thickness = .07f;
  const float from = shape.roofEnd + .12f, to = std::max(shape.deckStart - shape.buttressLength, shell.tail + .2f);
  std::vector<std::vector<Vector3>> rings;
  for (int i = 0; i <= steps; i++) {
    const float t = float(i) / steps, z = LerpUnclamped(from, to, t);
    const float baseX = shell.HalfWidth(z) - shape.glassInset - .01f, bottom = shell.DeckHeight(baseX, z) - .02f;
    const float top =
        LerpUnclamped(shape.height - .05f - shape.roofDrop, shell.DeckHeight(baseX, to) + .004f, t + .12f * t * (1 - t));
    const float heightFraction = (top - bottom) / (shape.height - bottom),
                x = LerpUnclamped(baseX, shape.roofHalfWidth + .005f, Clamp01(heightFraction));
    rings.push_back({{baseX, bottom, z}, {x + .012f, std::max(top - .03f, bottom), z}, {x - .01f, top, z},
        {x - thickness, top - .012f, z}, {baseX - thickness - .03f, bottom, z}});
  }
  sheet.AddLoft(rings, shape.roof, CarPart::Body, Crease{50});
}

// Stepped slats over the rear glass.
void Cabin::BuildLouvres() {
  constexpr int count = 6;
  const Vector2 low(shape.deckStart, shell.DeckHeight(0, shape.deckStart)),
      high(shape.roofEnd, shape.height - roofEdgeDrop - shape.roofDrop);  // z, y
  for (int i = 0; i < count; i++) {
    const float t = (float(i) + .9f) / (count + .6f), width = LerpUnclamped(RearGlassFootX(), RearGlassTopX(), t) * .93f;
    const Vector2 centre = LerpUnclamped(low, high, t) + Vector2(0, .045f + .12f * t * (1 - t)),
                  step = (high - low) / float(count + 1);
    const float back = centre.x - step.x * .35f, front = centre.x + step.x * .55f;
    const float endOffset = .10f;  // the slats' ends follow the curve of the glass
    sheet.AddPlate({{0, centre.y + .012f, back}, {width, centre.y - .004f, back + endOffset},
                       {width, centre.y - .004f, front + endOffset}, {0, centre.y + .012f, front}},
        Vector3Up, Finish::Plastic);
    sheet.AddPlate({{0, centre.y + .012f, back}, {width, centre.y - .004f, back + endOffset},
                       {width, centre.y - .03f, back + endOffset + .01f}, {0, centre.y - .014f, back + .01f}},
        -Vector3Forward, Finish::Plastic);
  }
}

void Cabin::BuildMirrors() {
  float z = shape.cowl - 0.34f, x = shell.HalfWidth(z) - 0.09f, y = shell.shoulderHeight(z) + 0.075f;
  std::vector<std::vector<Vector3>> rings;
  const float along[] = {0.09f, 0.08f, 0.025f, -0.045f, -0.065f}, size[] = {0.3f, 0.72f, 1, 1, 0.9f};
  for (int k = 0; k < 5; k++) {
    std::vector<Vector3> ring;
    for (int i = 0; i < 10; i++) {
      float angle = i * 2 * Pi / 10, cosine = std::cos(angle), sine = std::sin(angle);
      auto power = [](float v) { return std::copysign(std::pow(std::abs(v), 0.7f), v); };
      const float height = sine < 0 ? .036f : .046f;  // flatter below
      ring.push_back({x + 0.10f + power(cosine) * 0.08f * size[k], y + power(sine) * height * size[k], z + along[k]});
    }
    rings.insert(rings.begin(), ring);
  }
  sheet.AddTube(rings, Finish::Paint, CarPart::Body, Crease{70});
  std::reverse(rings.begin(), rings.end());
  for (int i = 1; i < 9; i++) sheet.Add(rings[4][0], rings[4][i + 1], rings[4][i], Finish::Glass);
  for (int i = 1; i < 9; i++) sheet.Add(rings[0][0], rings[0][i], rings[0][i + 1], Finish::Paint);
  sheet.AddBlock({x, y - 0.045f, z}, {0.14f, 0.03f, 0.05f}, 0.008f, Finish::Plastic);
  sheet.AddBlock({x - 0.02f, y - 0.085f, z}, {0.08f, 0.11f, 0.06f}, 0.008f, Finish::Plastic);  // mounting foot on the door
}

void AddCabin(CarShell& shell) {
  Cabin cabin(shell);
  cabin.BuildCabin();
  cabin.BuildInterior();
  cabin.BuildMirrors();
}

}  // namespace content
