// The greenhouse (windows, pillars and roof), and the parts on the roof. Only the car's right half is built, up to its middle (x =
// 0); the left half is a mirror image.
#include <algorithm>
#include <array>
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

// What fills a cell of the cabin's wall. The wall is a grid, whose columns go round the cabin and whose rows go upwards. Post: the
// bar between two side windows
enum class CabinCell : uint8_t { Pillar, Seal, Pane, Post };

// An upright line of the cabin's wall.
struct CabinColumn {
  Vector3 foot, top;
  CabinCell next;  // what fills the space between this column and the following one
};

// The windscreen or the rear glass.
struct Screen {
  float footX, topX;  // half widths of the lower and the upper edge
  float footZ, topZ;  // z of the lower and the upper edge, in the car's middle
  float topY;
  float footBow, topBow;  // how far the corners lie ahead of the middle; negative: behind it
};

constexpr float roofEdgeDrop = .045f;    // how far the upper edge of the glass lies below the roof, in m
constexpr float glassInsetAtTop = .02f;  // m from the roof's sides

class Cabin : public CarDetails {
 public:
  explicit Cabin(CarShell& shell) : CarDetails(shell), windscreen(MeasureWindscreen()), rearGlass(MeasureRearGlass()) {}
  void BuildCabin();

 private:
  // Number of points of a column between the cabin's foot and the roof. Row i of the grid lies between the points i and i + 1.
  static constexpr size_t wallPoints = 8;
  static constexpr size_t lowerSealRow = 1, upperSealRow = 5;

  Screen MeasureWindscreen() const;
  Screen MeasureRearGlass() const;
  Vector3 FootAt(float x, float z) const;
  CabinColumn ScreenColumn(const Screen& screen, float fraction, CabinCell next) const;
  CabinColumn FlankColumn(float fraction, CabinCell next) const;
  std::vector<CabinColumn> CabinRing() const;
  std::vector<Vector3> PointsOf(const CabinColumn& column, Vector3 outward) const;
  Finish FinishOf(CabinCell cell, size_t row) const;
  void AddWiper();
  void BuildRoofScoop();
  void BuildFin();
  void BuildButtresses();
  void BuildLouvres();

  const Screen windscreen, rearGlass;
};

}  // namespace

// Returns a factor for the width of all window seals. Polished ones are wide, since narrow ones break up into dashes from afar.
static float SealWidth(const CarShape& shape) { return shape.chromeTrim ? 2.9f : 1.7f; }

// ---- columns

Screen Cabin::MeasureWindscreen() const {
  return {.footX = shell.HalfWidth(shape.cowl) - shape.glassInset - .015f,
      .topX = shape.roofHalfWidth - glassInsetAtTop,
      .footZ = shape.cowl,
      .topZ = shape.header,
      .topY = shape.height - roofEdgeDrop,
      .footBow = -.17f,
      .topBow = -.09f};
}

Screen Cabin::MeasureRearGlass() const {  // the rear glass is narrower than the windscreen
  return {.footX = shell.HalfWidth(shape.deckStart) - shape.glassInset - .05f - shape.cabinTaper,
      .topX = shape.roofHalfWidth - .045f - shape.cabinTaper * .5f,
      .footZ = shape.deckStart,
      .topZ = shape.roofEnd,
      .topY = shape.height - roofEdgeDrop - shape.roofDrop,
      .footBow = .14f,
      .topBow = .06f};
}

Vector3 Cabin::FootAt(float x, float z) const {
  constexpr float depth = .028f;  // how far the cabin's foot lies below the deck, in m, so that no gap shows
  return {x, shell.DeckHeight(x, z) - depth, z};
}

// Returns a column of the windscreen or the rear glass. fraction: 0 in the car's middle, 1 at the screen's corner
CabinColumn Cabin::ScreenColumn(const Screen& screen, float fraction, CabinCell next) const {
  const float bow = fraction * fraction;
  const Vector3 foot = FootAt(screen.footX * fraction, screen.footZ + screen.footBow * bow);
  const Vector3 top(screen.topX * fraction, screen.topY, screen.topZ + screen.topBow * bow);
  return {foot, top, next};
}

// Returns a column between the windscreen and the rear glass. fraction: 0 at the windscreen, 1 at the rear glass
CabinColumn Cabin::FlankColumn(float fraction, CabinCell next) const {
  const auto between = [&](float front, float rear) { return LerpUnclamped(front, rear, fraction); };
  const float footZ = between(windscreen.footZ + windscreen.footBow, rearGlass.footZ + rearGlass.footBow);
  const float topZ = between(windscreen.topZ + windscreen.topBow, rearGlass.topZ + rearGlass.topBow);
  const float bulge = .035f * 4 * fraction * (1 - fraction);  // m outwards and upwards, most at half the side's length
  const float drop = between(roofEdgeDrop, roofEdgeDrop + shape.roofDrop) - bulge;
  const float footX = between(windscreen.footX, rearGlass.footX) + bulge, topX = between(windscreen.topX, rearGlass.topX) + bulge;
  return {FootAt(footX, footZ), Vector3(topX, shape.height - drop, topZ), next};
}

// Returns the greenhouse's columns, from the middle of the windscreen over the flank to the middle of the rear glass.
std::vector<CabinColumn> Cabin::CabinRing() const {
  using enum CabinCell;
  struct Stop {
    float fraction;
    CabinCell next;
  };
  std::vector<CabinColumn> ring;
  const float screenSeal = .025f * SealWidth(shape);  // width of the seals beside windscreen and rear glass

  constexpr float windscreenEnd = .925f, rearGlassEnd = .90f;  // where the pillars begin; 0 is the car's middle, 1 the corner

  // The windscreen, from the car's middle to the screen's corner
  for (const Stop& stop :
      {Stop{0, Pane}, {.35f, Pane}, {.65f, Pane}, {windscreenEnd - screenSeal, Seal}, {windscreenEnd, Pillar}, {.975f, Pillar}})
    ring.push_back(ScreenColumn(windscreen, stop.fraction, stop.next));

  // The flank, from the windscreen (0) to the rear glass (1): pillar, seal, pane, post, pane, seal, pillar. Short windows have no
  // post. Additional columns within the panes and the rear pillar make them round.
  constexpr float frontPillarStart = .012f, frontSealStart = .045f, paneStart = .062f, paneColumn = .28f;
  constexpr float postMiddle = .52f, postHalfWidth = .022f, rearSealWidth = .017f;
  const float rearPillarStart = 1 - shape.pillar;
  const bool hasPost = shape.splitGlass && rearPillarStart > postMiddle + .12f;
  const bool reachesPost = rearPillarStart > postMiddle + .05f;  // whether the window ends behind the post's place
  const bool isPillarWide = shape.pillar > .12f;
  std::vector<Stop> flank{{frontPillarStart, Pillar}, {frontSealStart, Seal}, {paneStart, Pane}, {paneColumn, Pane}};
  if (hasPost) flank.insert(flank.end(), {{postMiddle - postHalfWidth, Post}, {postMiddle + postHalfWidth, Pane}});
  if (reachesPost) flank.push_back({LerpUnclamped(postMiddle, rearPillarStart, .55f), Pane});
  else flank.push_back({LerpUnclamped(paneColumn, rearPillarStart, .5f), Pane});
  flank.insert(flank.end(), {{rearPillarStart - rearSealWidth, Seal}, {rearPillarStart, Pillar}});
  if (isPillarWide) flank.push_back({LerpUnclamped(rearPillarStart, 1.0f, .5f), Pillar});
  flank.push_back({.985f, Pillar});
  for (const Stop& stop : flank) ring.push_back(FlankColumn(stop.fraction, stop.next));

  // The rear glass, from its corner to the car's middle
  std::vector<Stop> rear{{.96f, Pillar}, {rearGlassEnd, Seal}, {rearGlassEnd - screenSeal, Pane}, {.6f, Pane}, {.3f, Pane}};
  if (shape.splitRearGlass) rear.push_back({.1f, Pillar});
  rear.push_back({0, Pane});
  for (const Stop& stop : rear) ring.push_back(ScreenColumn(rearGlass, stop.fraction, stop.next));
  return ring;
}

// Returns the points of a column, from the cabin's foot up to the roof and on to the roof's middle. outward: horizontal direction
// in which the glass bulges
std::vector<Vector3> Cabin::PointsOf(const CabinColumn& column, Vector3 outward) const {
  constexpr float wallBulge = .042f, roofBulge = .035f;      // m
  constexpr float bulgeOutwards = .9f, bulgeUpwards = .45f;  // shares of the wall's bulge in these directions
  const float sealWidth = SealWidth(shape);
  // Heights of the seals' edges, as fractions of the way from the column's foot to its top
  const float lowerSeal = .05f, lowerSealEnd = lowerSeal + .035f * sealWidth;
  const float upperSealEnd = .93f, upperSeal = upperSealEnd - .03f * sealWidth;
  const std::array<float, wallPoints> fractions{0, lowerSeal, lowerSealEnd, .36f, .64f, upperSeal, upperSealEnd, 1};
  std::vector<Vector3> points;
  for (float t : fractions) {
    const float bulge = wallBulge * 4 * t * (1 - t);  // largest halfway
    points.push_back(LerpUnclamped(column.foot, column.top, t) + (outward * bulgeOutwards + Vector3(0, bulgeUpwards, 0)) * bulge);
  }
  const Vector3 top = column.top;  // the roof rounds off at its edge, then runs flat to the middle
  for (float fraction : {.06f, .16f, .36f, .66f, 1.0f}) {
    const float rise = roofBulge * (1 - std::pow(1 - fraction, 2.6f)) * top.x / shape.roofHalfWidth;
    points.push_back({top.x * (1 - fraction), top.y + rise, top.z});
  }
  return points;
}

Finish Cabin::FinishOf(CabinCell cell, size_t row) const {
  const Finish seal = shape.chromeTrim ? Finish::Chrome : Finish::Frit;
  const bool isWindow = row >= lowerSealRow && row <= upperSealRow;  // whether the row lies between the cabin's foot and its roof
  if (!isWindow || cell == CabinCell::Pillar) return shape.roof;
  if (cell == CabinCell::Seal) return seal;
  if (cell == CabinCell::Post) return Finish::Plastic;
  const bool isSealed = row == lowerSealRow || row == upperSealRow;
  return isSealed ? seal : Finish::Glass;
}

// Joins a ring of points at the cabin's foot to a smaller one at the roof, with glass between the pillars.
void Cabin::BuildCabin() {
  const std::vector<CabinColumn> ring = CabinRing();
  const size_t first = sheet.triangles.size();
  std::vector<std::vector<Vector3>> columns;
  for (size_t i = 0; i < ring.size(); i++) {
    // The glass bulges at right angles to the ring; in the car's middle, straight ahead or behind.
    const Vector3 previous = ring[i ? i - 1 : 0].foot, next = ring[std::min(i + 1, ring.size() - 1)].foot;
    Vector3 outward = Normalized(Vector3(previous.z - next.z, 0, next.x - previous.x));
    const bool isInMiddle = i == 0 || i + 1 == ring.size();
    if (isInMiddle) outward.x = 0;
    columns.push_back(PointsOf(ring[i], outward));
  }
  for (size_t i = 0; i + 1 < columns.size(); i++)
    for (size_t row = 0; row + 1 < columns[i].size(); row++)
      sheet.AddQuad(columns[i][row], columns[i + 1][row], columns[i + 1][row + 1], columns[i][row + 1],
          {.finish = FinishOf(ring[i].next, row), .layer = cabinLayer});
  sheet.Smooth(Crease{38}, first);

  if (shape.roofScoop) BuildRoofScoop();
  if (shape.fin) BuildFin();
  if (shape.buttressLength > 0) BuildButtresses();
  if (shape.louvres) BuildLouvres();
  AddWiper();
}

// Adds the wiper: a dark line along the windscreen's lower edge.
void Cabin::AddWiper() {
  const float y = shell.DeckHeight(.2f, shape.cowl) + .035f;
  sheet.Groove({0, 0, 1}, {{.10f, y}, {.30f, y + .012f}, {windscreen.footX * .80f, y + .002f}}, .010f, cabinLayer, Finish::Plastic);
}

// ---- on the roof and behind it

// Builds an air intake above the windscreen that slopes into the roof behind it.
void Cabin::BuildRoofScoop() {
  constexpr float sunkIn = .02f;  // how far its foot lies below the roof's surface, in m
  constexpr float frontHalfWidth = .17f, rearHalfWidth = .07f, maxHeight = .095f;  // m
  const float front = shape.header - .16f, back = shape.roofEnd - .10f, roof = shape.height - .03f;
  std::vector<std::vector<Vector3>> rings;
  for (float t : {.0f, .10f, .35f, .70f, 1.0f}) {
    const float z = LerpUnclamped(front, back, t);
    const bool isMouth = t == 0;
    const float height = maxHeight * (1 - t * t) * (isMouth ? .86f : 1);  // the mouth is slightly lower
    const float halfWidth = LerpUnclamped(frontHalfWidth, rearHalfWidth, t);
    const float y = roof - shape.roofDrop * t * t;
    const Vector3 middle(0, y + height, z), topEdge(halfWidth * .7f, y + height, z);
    const Vector3 side(halfWidth * .95f, y + height * .72f, z), foot(halfWidth + .03f, y - sunkIn, z);
    rings.push_back({middle, topEdge, side, foot});
  }
  sheet.AddLoft(rings, shape.roof);
  const std::vector<Vector3>& mouth = rings[0];
  const Vector3 mouthFoot(0, roof - sunkIn, front);
  // SheetMetal::Simplify merges corners in the order of their faces, so another order would change the car.
  for (int i : {1, 2, 0}) sheet.AddTriangle(mouthFoot, mouth[i + 1], mouth[i], {Finish::Gap});
}

// Builds the stabilising fin of long cars, from the roof's end to the tail.
void Cabin::BuildFin() {
  constexpr float halfThickness = .011f;
  const float front = shape.roofEnd + .04f, back = shell.tail + .12f;
  const Vector3 frontTop(halfThickness, shape.height - shape.roofDrop, front);
  const Vector3 backTop(halfThickness, shell.DeckHeight(0, back) + .15f, back + .10f);
  const Vector3 backFoot(halfThickness, shell.DeckHeight(0, back) - .02f, back);
  const Vector3 frontFoot(halfThickness, shell.DeckHeight(0, shape.deckStart) - .25f, front);
  const Vector3 toCenterLine(-halfThickness, 0, 0);  // from the fin's right side to its middle; only the right half is built here
  sheet.AddQuad(frontTop, frontFoot, backFoot, backTop, {shape.roof});
  sheet.AddQuad(frontTop, backTop, backTop + toCenterLine, frontTop + toCenterLine, {shape.roof});
  sheet.AddQuad(backTop, backFoot, backFoot + toCenterLine, backTop + toCenterLine, {shape.roof});
}

// Builds flying buttresses: blades from the roof's sides down to the tail, with the rear glass between them.
void Cabin::BuildButtresses() {
  constexpr int steps = 6;
  constexpr float thickness = .07f, sunkIn = .02f;  // m
  const float from = shape.roofEnd + .12f, to = std::max(shape.deckStart - shape.buttressLength, shell.tail + .2f);
  std::vector<std::vector<Vector3>> rings;
  for (int i = 0; i <= steps; i++) {
    const float t = float(i) / steps, z = LerpUnclamped(from, to, t);
    const float footX = shell.HalfWidth(z) - shape.glassInset - .01f, bottom = shell.DeckHeight(footX, z) - sunkIn;
    const float bulge = .12f * t * (1 - t);  // the upper edge is slightly round
    const float top = LerpUnclamped(shape.height - .05f - shape.roofDrop, shell.DeckHeight(footX, to) + .004f, t + bulge);
    const float heightFraction = (top - bottom) / (shape.height - bottom);
    const float topX = LerpUnclamped(footX, shape.roofHalfWidth + .005f, Clamp01(heightFraction));
    const Vector3 outerFoot(footX, bottom, z), outerEdge(topX + .012f, std::max(top - .03f, bottom), z), ridge(topX - .01f, top, z),
        innerEdge(topX - thickness, top - .012f, z), innerFoot(footX - thickness - .03f, bottom, z);
    rings.push_back({outerFoot, outerEdge, ridge, innerEdge, innerFoot});
  }
  sheet.AddLoft(rings, shape.roof, CarPart::Body, Crease{50});
}

// Builds stepped slats over the rear glass.
void Cabin::BuildLouvres() {
  constexpr int count = 6;
  constexpr float endOffset = .10f;                                             // m; the slats' ends follow the curve of the glass
  const Vector3 low(0, shell.DeckHeight(0, shape.deckStart), shape.deckStart);  // the glass's edges in the car's middle
  const Vector3 high(0, rearGlass.topY, shape.roofEnd);
  const float step = (high.z - low.z) / float(count + 1);
  for (int i = 0; i < count; i++) {
    const float t = (float(i) + .9f) / (count + .6f);  // the slats begin and end a little inside the glass
    const float width = LerpUnclamped(rearGlass.footX, rearGlass.topX, t) * .93f;
    const float aboveGlass = .045f + .12f * t * (1 - t);  // m
    const Vector3 center = LerpUnclamped(low, high, t) + Vector3(0, aboveGlass, 0);
    const float back = center.z - step * .35f, front = center.z + step * .55f;
    const Vector3 middleBack(0, center.y + .012f, back), endBack(width, center.y - .004f, back + endOffset);
    const Vector3 middleFront(0, center.y + .012f, front), endFront(width, center.y - .004f, front + endOffset);
    const Vector3 middleLower(0, center.y - .014f, back + .01f), endLower(width, center.y - .03f, back + endOffset + .01f);
    sheet.AddPlate({middleBack, endBack, endFront, middleFront}, Vector3Up, Finish::Plastic);
    sheet.AddPlate({middleBack, endBack, endLower, middleLower}, -Vector3Forward, Finish::Plastic);
  }
}

void AddCabin(CarShell& shell) { Cabin(shell).BuildCabin(); }

}  // namespace content
