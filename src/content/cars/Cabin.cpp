// The greenhouse: windows, pillars and roof, with what lies on the glass. Only the right half is built (x from 0 up);
// SheetMetal::Mirror adds the left one. Lengths are in metres, and were chosen for the look of the cars.
#include <algorithm>
#include <array>
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

// What fills a cell of the cabin's wall. The wall is a grid: its columns follow each other round the cabin, its rows upwards.
enum class CabinCell : uint8_t {
  Pillar,
  Seal,
  Pane,
  Post  // the bar between two side windows
};

// The place of an upright line of the wall, as a fraction of the way along the windscreen, the flank or the rear glass.
struct ColumnPlace {
  float fraction;
  CabinCell next;  // what fills the space between this column and the following one
};

// An upright line of the wall.
struct CabinColumn {
  Vector3 foot, top;
  CabinCell next;  // see ColumnPlace
};

// The windscreen or the rear glass.
struct Screen {
  float footX, topX;  // half widths of the lower and the upper edge
  float footZ, topZ;  // z of the lower and the upper edge, in the car's middle
  float topY;
  float footBow, topBow;  // how far the corners lie ahead of the middle; negative: behind it
};

constexpr float roofEdgeDrop = .045f;  // how far the upper edge of the glass lies below the roof

class Cabin : public CarDetails {
 public:
  explicit Cabin(CarShell& shell) : CarDetails(shell), windscreen(MeasureWindscreen()), rearGlass(MeasureRearGlass()) {}
  void BuildWall();
  void AddLouvres();
  void AddWiper();

 private:
  // Number of points of a column between the cabin's foot and the roof. Row i of the grid lies between the points i and i + 1.
  static constexpr size_t wallPoints = 8;
  static constexpr size_t lowerSealRow = 1, upperSealRow = 5;

  Screen MeasureWindscreen() const;
  Screen MeasureRearGlass() const;
  Vector3 FootAt(float x, float z) const;
  CabinColumn ScreenColumn(const Screen& screen, const ColumnPlace& place) const;
  CabinColumn FlankColumn(const ColumnPlace& place) const;
  std::vector<CabinColumn> Columns() const;
  std::vector<Vector3> PointsOf(const CabinColumn& column, Vector3 outward) const;
  Finish FinishOf(CabinCell cell, size_t row) const;

  const Screen windscreen, rearGlass;
};

}  // namespace

// Returns a factor for the width of all window seals. Chrome seals are wide: from afar, narrow seals would look like dashed lines.
static float SealScale(const CarShape& shape) { return shape.chromeTrim ? 2.9f : 1.7f; }

// ---- places of the columns

// Returns the places along the windscreen, from the car's middle (0) to the screen's corner (1).
static std::vector<ColumnPlace> WindscreenPlaces(const CarShape& shape) {
  using enum CabinCell;
  constexpr float glassEnd = .925f;
  const float sealWidth = .025f * SealScale(shape);
  return {{0, Pane}, {.35f, Pane}, {.65f, Pane}, {glassEnd - sealWidth, Seal}, {glassEnd, Pillar}, {.975f, Pillar}};
}

// Returns the places along the flank, from the windscreen (0) to the rear glass (1): pillar, seal, pane, post, pane, seal, pillar.
// Additional columns within the panes and the rear pillar make them round.
static std::vector<ColumnPlace> FlankPlaces(const CarShape& shape) {
  using enum CabinCell;
  constexpr float firstPaneMiddle = .28f, postMiddle = .52f, postHalfWidth = .022f, sealWidth = .017f;
  const float rearPillar = 1 - shape.pillar;  // where the window ends
  std::vector<ColumnPlace> places{{.012f, Pillar}, {.045f, Seal}, {.062f, Pane}, {firstPaneMiddle, Pane}};

  const bool hasPost = shape.splitGlass && rearPillar > postMiddle + .12f;
  if (hasPost) places.insert(places.end(), {{postMiddle - postHalfWidth, Post}, {postMiddle + postHalfWidth, Pane}});
  const bool isLong = rearPillar > postMiddle + .05f;  // whether the window continues beyond the place of a post
  if (isLong) places.push_back({LerpUnclamped(postMiddle, rearPillar, .55f), Pane});
  else places.push_back({LerpUnclamped(firstPaneMiddle, rearPillar, .5f), Pane});

  places.insert(places.end(), {{rearPillar - sealWidth, Seal}, {rearPillar, Pillar}});
  const bool isPillarWide = shape.pillar > .12f;
  if (isPillarWide) places.push_back({LerpUnclamped(rearPillar, 1.0f, .5f), Pillar});
  places.push_back({.985f, Pillar});
  return places;
}

// Returns the places along the rear glass, from its corner (1) to the car's middle (0).
static std::vector<ColumnPlace> RearGlassPlaces(const CarShape& shape) {
  using enum CabinCell;
  constexpr float glassEnd = .90f;
  const float sealWidth = .025f * SealScale(shape);
  std::vector<ColumnPlace> places{{.96f, Pillar}, {glassEnd, Seal}, {glassEnd - sealWidth, Pane}, {.6f, Pane}, {.3f, Pane}};
  if (shape.splitRearGlass) places.push_back({.1f, Pillar});
  places.push_back({0, Pane});
  return places;
}

// ---- columns

Screen Cabin::MeasureWindscreen() const {
  return {.footX = shell.HalfWidth(shape.cowl) - shape.glassInset - .015f,
      .topX = shape.roofHalfWidth - .02f,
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
  constexpr float depth = .028f;  // how far the cabin's foot lies below the deck, so that no gap shows
  return {x, shell.DeckHeight(x, z) - depth, z};
}

CabinColumn Cabin::ScreenColumn(const Screen& screen, const ColumnPlace& place) const {
  const float fraction = place.fraction, bow = fraction * fraction;
  const Vector3 foot = FootAt(screen.footX * fraction, screen.footZ + screen.footBow * bow);
  const Vector3 top(screen.topX * fraction, screen.topY, screen.topZ + screen.topBow * bow);
  return {foot, top, place.next};
}

CabinColumn Cabin::FlankColumn(const ColumnPlace& place) const {
  const float fraction = place.fraction;
  const auto between = [&](float front, float rear) { return LerpUnclamped(front, rear, fraction); };
  const float bulge = .035f * 4 * fraction * (1 - fraction);  // m outwards and upwards; greatest in the middle of the flank

  const float footX = between(windscreen.footX, rearGlass.footX) + bulge;
  const float footZ = between(windscreen.footZ + windscreen.footBow, rearGlass.footZ + rearGlass.footBow);
  const float topX = between(windscreen.topX, rearGlass.topX) + bulge;
  const float topZ = between(windscreen.topZ + windscreen.topBow, rearGlass.topZ + rearGlass.topBow);
  const float topDrop = between(roofEdgeDrop, roofEdgeDrop + shape.roofDrop) - bulge;  // below the roof
  return {FootAt(footX, footZ), Vector3(topX, shape.height - topDrop, topZ), place.next};
}

// Returns all columns, from the middle of the windscreen over the flank to the middle of the rear glass.
std::vector<CabinColumn> Cabin::Columns() const {
  std::vector<CabinColumn> columns;
  for (const ColumnPlace& place : WindscreenPlaces(shape)) columns.push_back(ScreenColumn(windscreen, place));
  for (const ColumnPlace& place : FlankPlaces(shape)) columns.push_back(FlankColumn(place));
  for (const ColumnPlace& place : RearGlassPlaces(shape)) columns.push_back(ScreenColumn(rearGlass, place));
  return columns;
}

// ---- the wall and the roof

// Returns the horizontal direction in which the glass bulges at a column: at right angles to the wall.
static Vector3 OutwardAt(const std::vector<CabinColumn>& columns, size_t i) {
  const bool isFirst = i == 0, isLast = i + 1 == columns.size();
  const Vector3 previous = columns[isFirst ? i : i - 1].foot, next = columns[isLast ? i : i + 1].foot;
  const Vector3 outward = Normalized(Vector3(previous.z - next.z, 0, next.x - previous.x));
  return isFirst || isLast ? Vector3(0, 0, outward.z) : outward;  // straight ahead or back in the car's middle
}

// Returns the points of a column, from the cabin's foot up to the roof and on to the roof's middle. outward: see OutwardAt
std::vector<Vector3> Cabin::PointsOf(const CabinColumn& column, Vector3 outward) const {
  constexpr float wallBulge = .042f, roofBulge = .035f;
  constexpr float bulgeOutwards = .9f, bulgeUpwards = .45f;  // shares of the wall's bulge in these directions
  // Heights of the seals' edges, as fractions of the way from the column's foot to its top
  const float lowerSeal = .05f, lowerSealEnd = lowerSeal + .035f * SealScale(shape);
  const float upperSealEnd = .93f, upperSeal = upperSealEnd - .03f * SealScale(shape);
  const std::array<float, wallPoints> fractions{0, lowerSeal, lowerSealEnd, .36f, .64f, upperSeal, upperSealEnd, 1};

  std::vector<Vector3> points;
  for (float fraction : fractions) {
    const float bulge = wallBulge * 4 * fraction * (1 - fraction);  // largest halfway
    const Vector3 bulgeDirection = outward * bulgeOutwards + Vector3(0, bulgeUpwards, 0);
    points.push_back(LerpUnclamped(column.foot, column.top, fraction) + bulgeDirection * bulge);
  }

  const Vector3 top = column.top;  // the roof rounds off at its edge, then runs flat to the middle
  for (float fraction : {.06f, .16f, .36f, .66f, 1.0f}) {
    const float rise = roofBulge * (1 - std::pow(1 - fraction, 2.6f)) * top.x / shape.roofHalfWidth;
    points.push_back({top.x * (1 - fraction), top.y + rise, top.z});
  }
  return points;
}

Finish Cabin::FinishOf(CabinCell cell, size_t row) const {
  const bool isBesideWindow = row >= lowerSealRow && row <= upperSealRow;  // lower rows are the cabin's foot, higher ones the roof
  if (!isBesideWindow || cell == CabinCell::Pillar) return shape.roof;
  if (cell == CabinCell::Post) return Finish::Plastic;
  const bool isSeal = cell == CabinCell::Seal || row == lowerSealRow || row == upperSealRow;
  if (!isSeal) return Finish::Glass;
  return shape.chromeTrim ? Finish::Chrome : Finish::Frit;
}

void Cabin::BuildWall() {
  const std::vector<CabinColumn> columns = Columns();
  std::vector<std::vector<Vector3>> points;
  for (size_t i = 0; i < columns.size(); i++) points.push_back(PointsOf(columns[i], OutwardAt(columns, i)));

  const size_t first = sheet.triangles.size();
  for (size_t i = 0; i + 1 < points.size(); i++)
    for (size_t row = 0; row + 1 < points[i].size(); row++)
      sheet.AddQuad(points[i][row], points[i + 1][row], points[i + 1][row + 1], points[i][row + 1],
          {.finish = FinishOf(columns[i].next, row), .layer = cabinLayer});
  sheet.Smooth(Crease{38}, first);
}

// ---- on the glass

// Adds stepped slats over the rear glass.
void Cabin::AddLouvres() {
  constexpr int count = 6;
  constexpr float endOffset = .10f;                              // the slats' ends follow the curve of the glass
  const float lowerEdge = shell.DeckHeight(0, shape.deckStart);  // height of the glass in the car's middle
  const Vector3 low(0, lowerEdge, rearGlass.footZ), high(0, rearGlass.topY, rearGlass.topZ);
  const float step = (high.z - low.z) / float(count + 1);
  for (int i = 0; i < count; i++) {
    const float fraction = (float(i) + .9f) / (count + .6f);  // the slats begin and end a little inside the glass
    const float halfWidth = LerpUnclamped(rearGlass.footX, rearGlass.topX, fraction) * .93f;
    const float aboveGlass = .045f + .12f * fraction * (1 - fraction);
    const Vector3 center = LerpUnclamped(low, high, fraction) + Vector3(0, aboveGlass, 0);

    // Each slat is a flat face and a lower edge at its back. It slopes down from the car's middle to its end.
    const float back = center.z - step * .35f, front = center.z + step * .55f;
    const Vector3 middleBack(0, center.y + .012f, back), endBack(halfWidth, center.y - .004f, back + endOffset);
    const Vector3 middleFront(0, center.y + .012f, front), endFront(halfWidth, center.y - .004f, front + endOffset);
    const Vector3 middleLower(0, center.y - .014f, back + .01f), endLower(halfWidth, center.y - .03f, back + endOffset + .01f);
    sheet.AddPlate({middleBack, endBack, endFront, middleFront}, Vector3Up, Finish::Plastic);
    sheet.AddPlate({middleBack, endBack, endLower, middleLower}, -Vector3Forward, Finish::Plastic);
  }
}

// Adds the wiper: a dark line along the windscreen's lower edge.
void Cabin::AddWiper() {
  const float y = shell.DeckHeight(.2f, shape.cowl) + .035f;
  sheet.Groove({0, 0, 1}, {{.10f, y}, {.30f, y + .012f}, {windscreen.footX * .80f, y + .002f}}, .010f, cabinLayer, Finish::Plastic);
}

void AddCabin(CarShell& shell) { Cabin(shell).BuildWall(); }

void AddGlassTrim(CarShell& shell) {
  Cabin cabin(shell);
  if (shell.shape.louvres) cabin.AddLouvres();
  cabin.AddWiper();
}

}  // namespace content
