// The columns of points from which the painted skin is made. They follow the cross-sections of nose, flank and tail. Points and
// normals seen from above are (x, z), so their y is the direction along the car.
#include <algorithm>
#include <cmath>
#include "content/cars/CarMeasures.h"

namespace content {
namespace {

// A cross-section of the body, from the sill up to the shoulder: a value for each row of points.
struct Profile {
  std::array<float, CarMeasures::wallRows> heights;  // fractions of the way from sill to shoulder
  std::array<float, CarMeasures::wallRows> insets;   // m inwards from the car's outline
};

// Cross-sections of the flank, in the order of SideLine. Row 5, where some of them have their edge, is CarMeasures::foldRow.
const Profile sideProfiles[] = {
    // Round: a full belly, a soft shoulder
    {.heights = {0, .06f, .18f, .36f, .52f, .66f, .79f, .89f, .96f, 1},
        .insets = {.100f, .062f, .028f, .006f, 0, .006f, .024f, .050f, .085f, .130f}},
    // Crisp: flat flank under one hard edge
    {.heights = {0, .06f, .20f, .38f, .56f, .72f, .80f, .89f, .96f, 1},
        .insets = {.090f, .058f, .040f, .032f, .020f, 0, .024f, .042f, .060f, .085f}},
    // Modern: the sill kicks out, the door is hollow, the shoulder catches the light
    {.heights = {0, .08f, .16f, .34f, .54f, .70f, .79f, .89f, .96f, 1},
        .insets = {.060f, .008f, .048f, .062f, .044f, 0, .022f, .038f, .062f, .100f}},
    // Wasp: deep hollow for the side intakes
    {.heights = {0, .07f, .16f, .34f, .54f, .74f, .84f, .91f, .97f, 1},
        .insets = {.050f, .004f, .030f, .075f, .060f, 0, .014f, .032f, .062f, .110f}},
    // Keel: one sharp edge all round, below which the body draws in
    {.heights = {0, .07f, .20f, .36f, .50f, .63f, .76f, .87f, .95f, 1},
        .insets = {.135f, .098f, .062f, .034f, .014f, 0, .030f, .058f, .088f, .125f}},
};
static_assert(std::size(sideProfiles) == size_t(SideLine::Keel) + 1);

// The nose bulges over the front lip, then leans back to the bonnet.
const Profile noseProfile = {.heights = {0, .07f, .18f, .34f, .50f, .66f, .79f, .89f, .96f, 1},
    .insets = {.085f, .020f, 0, .004f, .016f, .034f, .060f, .095f, .145f, .215f}};

// The rear bumper ends in a ledge, which catches the light; lamps and plate stand above it. The ledge is row 3, ledgeRow.
const Profile tailProfile = {.heights = {0, .07f, .18f, .39f, .435f, .66f, .79f, .89f, .96f, 1},
    .insets = {.200f, .140f, .066f, 0, .038f, .045f, .052f, .059f, .069f, .093f}};

// Makes one column. Its cross-section is a mixture of those of nose, flank and tail.
class SkinColumn {
 public:
  SkinColumn(const CarMeasures& car, size_t index);
  CarMeasures::Column Make() const;

 private:
  float HeightFraction(int row) const;  // of the way from sill to shoulder
  Vector2 PointAt(int row) const;       // seen from above
  float FlankInset(int row) const;
  float FlaredX(Vector3 point, float heightFraction) const;
  float BumperCut(float wallHeight) const;
  void AddDeck(CarMeasures::Column& column) const;

  const CarMeasures& car;
  const size_t index;  // of the column
  const float z;
  const Profile& side;
  // Weights of the cross-sections of nose, flank and tail in this column; their sum is 1.
  float noseWeight;
  float flankWeight;
  float tailWeight;
};

SkinColumn::SkinColumn(const CarMeasures& car, size_t index)
    : car(car), index(index), z(car.outline[index].y), side(sideProfiles[int(car.shape.side)]) {
  constexpr float flankReach = 1.3f;                   // above 1, the flank's cross-section reaches further round the corners
  const float forwards = car.outlineNormals[index].y;  // 1 at the nose, 0 at the flank, -1 at the tail
  noseWeight = std::pow(std::max(forwards, .0f), flankReach);
  tailWeight = std::pow(std::max(-forwards, .0f), flankReach);
  flankWeight = std::max(.0f, 1 - noseWeight - tailWeight);
}

CarMeasures::Column SkinColumn::Make() const {
  constexpr int ledgeRow = CarMeasures::ledgeRow;
  const Vector2 shoulder = PointAt(CarMeasures::wallRows - 1);
  const float bottom = car.BottomHeight(z);
  const float top = car.DeckHeight(shoulder.x, shoulder.y);
  const float cut = BumperCut(top - bottom);

  CarMeasures::Column column;
  for (int row = 0; row < CarMeasures::wallRows; row++) {
    const Vector2 point = PointAt(row);
    const float heightFraction = HeightFraction(row);
    float y = LerpUnclamped(bottom, top, heightFraction);
    // Where the rear bumper is cut away, the rows below its ledge move up: the lowest by the whole cut, the ledge not at all.
    if (row < ledgeRow) y += cut * (1 - heightFraction / HeightFraction(ledgeRow));
    const float x = LerpUnclamped(point.x, FlaredX({point.x, y, point.y}, heightFraction), flankWeight);
    column.push_back({x, y, point.y});
  }
  AddDeck(column);
  return column;
}

float SkinColumn::HeightFraction(int row) const {
  return side.heights[row] * flankWeight + noseProfile.heights[row] * noseWeight + tailProfile.heights[row] * tailWeight;
}

Vector2 SkinColumn::PointAt(int row) const {
  return car.InsetOutline(index,
      {.side = FlankInset(row),
          .front = noseProfile.insets[row] * car.shape.noseLean,
          .rear = tailProfile.insets[row] * car.shape.tailLean});
}

// Returns how far a row of the flank lies inside the car's outline. Only doors may be hollow: beyond the wheels, the flank is plain
// below the fold.
float SkinColumn::FlankInset(int row) const {
  constexpr std::array<float, CarMeasures::foldRow> plainInsets{.050f, .014f, .004f, .0f, .0f};  // m
  if (row >= CarMeasures::foldRow) return side.insets[row];
  const float aheadOfRearWheel = glm::smoothstep(car.rearAxle - .1f, car.rearAxle + .15f, z);
  const float behindFrontWheel = 1 - glm::smoothstep(car.frontAxle - .15f, car.frontAxle + .1f, z);
  return LerpUnclamped(plainInsets[row], side.insets[row], aheadOfRearWheel * behindFrontWheel);
}

// Returns the x of a point of the flank. Near a wheel the flank is widened to one upright plane, so that the arch has an even edge.
float SkinColumn::FlaredX(Vector3 point, float heightFraction) const {
  constexpr float fullWidthTo = 1.10f;  // distance from the hub up to which the flank has its full width, in wheel radii
  constexpr float fadeLength = .17f;    // m over which the flank then gets narrower
  float result = point.x;
  for (auto [axle, radius] : car.axles) {
    const float hubHeight = radius;  // the wheel stands on the ground
    const float distance = Magnitude(Vector2(point.z - axle, point.y - hubHeight));
    const float nearArch = 1 - glm::smoothstep(radius * fullWidthTo, radius * fullWidthTo + fadeLength, distance);
    const float belowShoulder = 1 - glm::smoothstep(.80f, 1.0f, heightFraction);
    const float weight = nearArch * belowShoulder;
    result = std::max(result, LerpUnclamped(point.x, car.HalfWidth(axle) + car.shape.flare, weight));
  }
  return result;
}

// Returns the height in m by which the rear bumper is cut away here. wallHeight: from sill to shoulder
float SkinColumn::BumperCut(float wallHeight) const {
  constexpr float minBumper = .05f;  // m that remain below the ledge
  const float ledgeHeight = wallHeight * HeightFraction(CarMeasures::ledgeRow);
  return std::min(car.BumperCutHeight(car.outline[index]), ledgeHeight - minBumper);
}

// Continues the column from the shoulder to the car's middle.
void SkinColumn::AddDeck(CarMeasures::Column& column) const {
  const Vector3 edge = column.back();
  // Height by which the wall ends above the deck's ideal surface. The deck makes up for it towards the middle.
  const float edgeError = edge.y - car.DeckHeight(edge.x, edge.z);
  // Fractions of the way to the car's middle; the points are denser near the shoulder, where the deck bends most
  for (float inward : {.05f, .13f, .25f, .42f, .62f, .82f, 1.f}) {
    const float x = edge.x * (1 - inward);
    column.push_back({x, car.DeckHeight(x, edge.z) + edgeError * (1 - inward), edge.z});
  }
}

}  // namespace

CarMeasures::Column MakeSkinColumn(const CarMeasures& car, size_t i) { return SkinColumn(car, i).Make(); }

// Defined here, since it needs tailProfile.
float CarMeasures::TailFootInset() const { return tailProfile.insets[0] * shape.tailLean; }

}  // namespace content
