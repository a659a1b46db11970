// The columns of points from which the painted skin is made. They follow the cross-sections of nose, flank and tail. Points and
// normals seen from above are (x, z), so their y is the direction along the car.
#include <algorithm>
#include <cmath>
#include "content/cars/CarMeasures.h"

namespace content {
namespace {

// A row of a cross-section, from the sill to the shoulder.
struct ProfilePoint {
  float height;  // fraction of the way from sill to shoulder
  float inset;   // m inwards from the car's outline
};

using Profile = std::array<ProfilePoint, CarMeasures::wallRows>;

// Cross-sections of the flank, in the order of SideLine. Their points are listed from the sill upwards.
const Profile sideProfiles[] = {
    // Round: a full belly, a soft shoulder
    {{{0, .100f}, {.06f, .062f}, {.18f, .028f}, {.36f, .006f}, {.52f, .0f}, {.66f, .006f}, {.79f, .024f}, {.89f, .050f},
        {.96f, .085f}, {1, .130f}}},
    // Crisp: flat flank under one hard edge
    {{{0, .090f}, {.06f, .058f}, {.20f, .040f}, {.38f, .032f}, {.56f, .020f}, {.72f, .0f}, {.80f, .024f}, {.89f, .042f},
        {.96f, .060f}, {1, .085f}}},
    // Modern: the sill kicks out, the door is hollow, the shoulder catches the light
    {{{0, .060f}, {.08f, .008f}, {.16f, .048f}, {.34f, .062f}, {.54f, .044f}, {.70f, .0f}, {.79f, .022f}, {.89f, .038f},
        {.96f, .062f}, {1, .100f}}},
    // Wasp: deep hollow for the side intakes
    {{{0, .050f}, {.07f, .004f}, {.16f, .030f}, {.34f, .075f}, {.54f, .060f}, {.74f, .0f}, {.84f, .014f}, {.91f, .032f},
        {.97f, .062f}, {1, .110f}}},
    // Keel: one sharp edge all round, below which the body draws in
    {{{0, .135f}, {.07f, .098f}, {.20f, .062f}, {.36f, .034f}, {.50f, .014f}, {.63f, .0f}, {.76f, .030f}, {.87f, .058f},
        {.95f, .088f}, {1, .125f}}}};
static_assert(std::size(sideProfiles) == size_t(SideLine::Keel) + 1);

// The nose bulges over the front lip, then leans back to the bonnet.
const Profile noseProfile = {{{0, .085f}, {.07f, .020f}, {.18f, .0f}, {.34f, .004f}, {.50f, .016f}, {.66f, .034f}, {.79f, .060f},
    {.89f, .095f}, {.96f, .145f}, {1, .215f}}};
// The rear bumper ends in a ledge, which catches the light; lamps and plate stand above it.
const Profile tailProfile = {{{0, .200f}, {.07f, .140f}, {.18f, .066f}, {.39f, .0f}, {.435f, .038f}, {.66f, .045f}, {.79f, .052f},
    {.89f, .059f}, {.96f, .069f}, {1, .093f}}};

// Makes one column. Its cross-section is a mixture of those of nose, flank and tail.
class SkinColumn {
 public:
  SkinColumn(const CarMeasures& car, size_t index);
  CarMeasures::Column Make() const;

 private:
  float HeightFraction(int row) const;
  float FlankInset(int row) const;
  Vector2 PointAt(int row) const;  // seen from above
  float FlaredX(Vector3 point, float heightFraction) const;
  void AddDeck(CarMeasures::Column& column) const;

  const CarMeasures& car;
  const size_t index;
  const float z;
  const Profile& side;
  float frontWeight, flankWeight, rearWeight;  // how much the cross-sections of nose, flank and tail count here
  float doorWeight;                            // 1 between the wheels, 0 ahead of and behind them
};

SkinColumn::SkinColumn(const CarMeasures& car, size_t index)
    : car(car), index(index), z(car.outline[index].y), side(sideProfiles[int(car.shape.side)]) {
  constexpr float cornerShare = 1.3f;                  // above 1, the flank's cross-section reaches further round the corners
  const float forwards = car.outlineNormals[index].y;  // 1 at the nose, 0 at the flank, -1 at the tail
  frontWeight = std::pow(std::max(forwards, .0f), cornerShare);
  rearWeight = std::pow(std::max(-forwards, .0f), cornerShare);
  flankWeight = std::max(.0f, 1 - frontWeight - rearWeight);

  const float behindFrontWheel = 1 - glm::smoothstep(car.frontAxle - .15f, car.frontAxle + .1f, z);
  doorWeight = glm::smoothstep(car.rearAxle - .1f, car.rearAxle + .15f, z) * behindFrontWheel;
}

float SkinColumn::HeightFraction(int row) const {
  return side[row].height * flankWeight + noseProfile[row].height * frontWeight + tailProfile[row].height * rearWeight;
}

// Returns how far a row of the flank lies inside the car's outline. Only doors may be hollow: beyond the wheels, the flank is plain
// below the fold.
float SkinColumn::FlankInset(int row) const {
  constexpr std::array<float, CarMeasures::foldRow> plainInsets{.050f, .014f, .004f, .0f, .0f};  // m
  if (row >= CarMeasures::foldRow) return side[row].inset;
  return LerpUnclamped(plainInsets[row], side[row].inset, doorWeight);
}

Vector2 SkinColumn::PointAt(int row) const {
  return car.InsetOutline(index,
      {.side = FlankInset(row),
          .front = noseProfile[row].inset * car.shape.noseLean,
          .rear = tailProfile[row].inset * car.shape.tailLean});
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

CarMeasures::Column SkinColumn::Make() const {
  constexpr int ledgeRow = CarMeasures::ledgeRow;
  const Vector2 shoulderPoint = PointAt(CarMeasures::wallRows - 1);
  const float bottom = car.BottomHeight(z), top = car.DeckHeight(shoulderPoint.x, shoulderPoint.y);

  // Where the rear bumper is cut away, the rows below its ledge move up: the lowest by the whole cut, the ledge not at all.
  const float ledgeHeight = (top - bottom) * HeightFraction(ledgeRow);
  constexpr float minBumper = .05f;  // m that remain below the ledge
  const float cut = std::min(car.BumperCutHeight(car.outline[index]), ledgeHeight - minBumper);

  CarMeasures::Column column;
  for (int row = 0; row < CarMeasures::wallRows; row++) {
    const Vector2 point = PointAt(row);
    const float heightFraction = HeightFraction(row);
    float y = LerpUnclamped(bottom, top, heightFraction);
    if (row < ledgeRow) y += cut * (1 - heightFraction / HeightFraction(ledgeRow));
    const float x = LerpUnclamped(point.x, FlaredX({point.x, y, point.y}, heightFraction), flankWeight);
    column.push_back({x, y, point.y});
  }
  AddDeck(column);
  return column;
}

}  // namespace

CarMeasures::Column MakeSkinColumn(const CarMeasures& car, size_t i) { return SkinColumn(car, i).Make(); }

// Defined here, since it needs tailProfile.
float CarMeasures::TailFootInset() const { return tailProfile[0].inset * shape.tailLean; }

}  // namespace content
