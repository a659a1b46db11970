// The greenhouse, and what sits on it.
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

// ---- columns

float Cabin::WindscreenFootX() const { return shell.HalfWidth(shape.cowl) - shape.glassInset - 0.015f; }
float Cabin::RearGlassFootX() const { return shell.HalfWidth(shape.deckStart) - shape.glassInset - 0.05f - shape.cabinTaper; }
float Cabin::RearGlassTopX() const { return shape.roofHalfWidth - 0.045f - shape.cabinTaper * .5f; }
Vector3 Cabin::FootAt(float x, float z) const { return {x, shell.DeckHeight(x, z) - 0.028f, z}; }

// fraction: 0 in the car's middle, 1 at the windscreen's corner
CabinColumn Cabin::WindscreenColumn(float fraction, CabinCell next) const {
  const float bow = fraction * fraction;
  const Vector3 foot = FootAt(WindscreenFootX() * fraction, shape.cowl - frontBow.foot * bow);
  const Vector3 top((shape.roofHalfWidth - 0.02f) * fraction, shape.height - roofEdgeDrop, shape.header - frontBow.top * bow);
  return {foot, top, next};
}

// fraction: 0 in the car's middle, 1 at the rear glass's corner
CabinColumn Cabin::RearGlassColumn(float fraction, CabinCell next) const {
  const float bow = fraction * fraction;
  const Vector3 foot = FootAt(RearGlassFootX() * fraction, shape.deckStart + rearBow.foot * bow);
  const Vector3 top(RearGlassTopX() * fraction, shape.height - roofEdgeDrop - shape.roofDrop, shape.roofEnd + rearBow.top * bow);
  return {foot, top, next};
}

// fraction: 0 at the windscreen, 1 at the rear glass
CabinColumn Cabin::FlankColumn(float fraction, CabinCell next) const {
  const float footZ = LerpUnclamped(shape.cowl - frontBow.foot, shape.deckStart + rearBow.foot, fraction);
  const float topZ = LerpUnclamped(shape.header - frontBow.top, shape.roofEnd + rearBow.top, fraction);
  const float bulge = 0.035f * 4 * fraction * (1 - fraction);  // m outwards and upwards; largest halfway
  const float drop = LerpUnclamped(roofEdgeDrop, roofEdgeDrop + shape.roofDrop, fraction) - bulge;
  const float footX = LerpUnclamped(WindscreenFootX(), RearGlassFootX(), fraction) + bulge;
  const float topX = LerpUnclamped(shape.roofHalfWidth - 0.02f, RearGlassTopX(), fraction) + bulge;
  return {FootAt(footX, footZ), Vector3(topX, shape.height - drop, topZ), next};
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
  for (float t : fractions) {
    const float bulge = 0.042f * 4 * t * (1 - t);  // m; largest halfway
    points.push_back(LerpUnclamped(column.base, column.top, t) + (outward * 0.9f + Vector3(0, 0.45f, 0)) * bulge);
  }
  const Vector3 top = column.top;  // the roof rounds off at its edge, then runs flat to the middle
  for (float fraction : {.06f, .16f, .36f, .66f, 1.0f}) {
    const float rise = 0.035f * (1 - std::pow(1 - fraction, 2.6f)) * top.x / shape.roofHalfWidth;
    points.push_back({top.x * (1 - fraction), top.y + rise, top.z});
  }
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

  const float wiperHeight = shell.DeckHeight(0.2f, shape.cowl) + 0.035f;
  sheet.Groove({0, 0, 1}, {{0.10f, wiperHeight}, {0.30f, wiperHeight + 0.012f}, {WindscreenFootX() * 0.80f, wiperHeight + 0.002f}},
      0.010f, cabinLayer, Finish::Plastic);
}

// ---- on the roof and behind it

// An air intake above the windscreen that slopes into the roof behind it.
void Cabin::BuildRoofScoop() {
  const float front = shape.header - 0.16f, back = shape.roofEnd - 0.10f, roof = shape.height - 0.03f;
  std::vector<std::vector<Vector3>> rings;
  for (float t : {0.0f, .10f, .35f, .70f, 1.0f}) {
    const float z = LerpUnclamped(front, back, t);
    const float height = 0.095f * (1 - t * t) * (t == 0 ? 0.86f : 1);  // the mouth is slightly lower
    const float width = LerpUnclamped(0.17f, 0.07f, t);
    const float y = roof - shape.roofDrop * t * t;
    rings.push_back(
        {{0, y + height, z}, {width * .7f, y + height, z}, {width * .95f, y + height * .72f, z}, {width + 0.03f, y - 0.02f, z}});
  }
  sheet.AddLoft(rings, shape.roof);
  const std::vector<Vector3>& mouth = rings[0];
  const Vector3 mouthFoot(0, roof - 0.02f, front);
  for (int i = 1; i < 3; i++) sheet.Add(mouthFoot, mouth[i + 1], mouth[i], Finish::Gap);
  sheet.Add(mouthFoot, mouth[1], mouth[0], Finish::Gap);
}

// The stabilising fin of long cars, from the roof's end to the tail.
void Cabin::BuildFin() {
  constexpr float halfThickness = 0.011f;
  const float front = shape.roofEnd + 0.04f, back = shell.tail + 0.12f;
  const Vector3 frontTop(halfThickness, shape.height - shape.roofDrop, front);
  const Vector3 backTop(halfThickness, shell.DeckHeight(0, back) + 0.15f, back + 0.10f);
  const Vector3 backFoot(halfThickness, shell.DeckHeight(0, back) - 0.02f, back);
  const Vector3 frontFoot(halfThickness, shell.DeckHeight(0, shape.deckStart) - 0.25f, front);
  const Vector3 inward(-halfThickness, 0, 0);
  sheet.AddQuad(frontTop, frontFoot, backFoot, backTop, shape.roof);
  sheet.AddQuad(frontTop, backTop, backTop + inward, frontTop + inward, shape.roof);
  sheet.AddQuad(backTop, backFoot, backFoot + inward, backTop + inward, shape.roof);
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
    const float heightFraction = (top - bottom) / (shape.height - bottom);
    const float x = LerpUnclamped(baseX, shape.roofHalfWidth + .005f, Clamp01(heightFraction));
    rings.push_back({{baseX, bottom, z}, {x + .012f, std::max(top - .03f, bottom), z}, {x - .01f, top, z},
        {x - thickness, top - .012f, z}, {baseX - thickness - .03f, bottom, z}});
  }
  sheet.AddLoft(rings, shape.roof, CarPart::Body, Crease{50});
}

// Stepped slats over the rear glass.
void Cabin::BuildLouvres() {
  constexpr int count = 6;
  constexpr float endOffset = .10f;  // m; the slats' ends follow the curve of the glass
  // The glass's lower and upper edge: z, y
  const Vector2 low(shape.deckStart, shell.DeckHeight(0, shape.deckStart));
  const Vector2 high(shape.roofEnd, shape.height - roofEdgeDrop - shape.roofDrop);
  const Vector2 step = (high - low) / float(count + 1);
  for (int i = 0; i < count; i++) {
    const float t = (float(i) + .9f) / (count + .6f);
    const float width = LerpUnclamped(RearGlassFootX(), RearGlassTopX(), t) * .93f;
    const Vector2 centre = LerpUnclamped(low, high, t) + Vector2(0, .045f + .12f * t * (1 - t));
    const float back = centre.x - step.x * .35f, front = centre.x + step.x * .55f;
    const Vector3 middleBack(0, centre.y + .012f, back), endBack(width, centre.y - .004f, back + endOffset);
    const Vector3 middleFront(0, centre.y + .012f, front), endFront(width, centre.y - .004f, front + endOffset);
    sheet.AddPlate({middleBack, endBack, endFront, middleFront}, Vector3Up, Finish::Plastic);
    sheet.AddPlate({middleBack, endBack, {width, centre.y - .03f, back + endOffset + .01f}, {0, centre.y - .014f, back + .01f}},
        -Vector3Forward, Finish::Plastic);
  }
}

void AddCabin(CarShell& shell) { Cabin(shell).BuildCabin(); }

}  // namespace content
