// Determines the course of a piece: how far its road goes, how it bends, and where there are ramps and tunnels.
#include <algorithm>
#include <cmath>
#include "content/tracks/Course.h"

namespace content {

// Each shape has variants 1 to 3. Small ramps and sweeps have three more: narrow ramps, and sweeps that begin to the other side.
static bool IsAdditional(uint32_t variant) { return variant > uint32_t(usualVariants); }

// Some pieces of different areas share a seed, so their bends are alike. Recorded races depend on it.
uint32_t Course::SeedOf(Area area, Shape shape, uint32_t variant) { return variant * 64 + uint32_t(area) * 16 + uint32_t(shape); }

Course::Course(Area area, Area nextArea, Shape shape, uint32_t variant, Dice& dice)
    : area(area),
      nextArea(nextArea),
      shape(shape),
      variant(variant),
      seed(SeedOf(area, shape, variant)),
      style(StyleOf(area)),
      nextStyle(StyleOf(nextArea)),
      hasNarrowRamp(shape == Shape::Leap || (shape == Shape::Jump && IsAdditional(variant))) {
  LayOutShape(dice);
  LayOutBanking();  // must precede LayOutTransition, which changes the length: recorded races depend on the banking
  if (IsTransition()) LayOutTransition();
  if (shape == Shape::Tunnel && !style.closed) LayOutGallery();
  LayOutRows();
}

// Determines how long the piece is, where its road leads, and where there is a ramp.
void Course::LayOutShape(Dice& dice) {
  const bool isLevel = area == Area::River || area == Area::Docks;  // like the water beside the road
  // These numbers are drawn for all shapes, even for those that replace them below, since recorded races depend on the order of the
  // random numbers.
  const float shift = dice.Between(6, 14), side = dice.Side();
  lateralShift = shift * side;
  climb = isLevel ? 0 : dice.Between(-2, 2);
  switch (shape) {
    case Shape::BendLeft:
      length = 240;
      lateralShift = -dice.Between(74, 86);
      break;
    case Shape::BendRight:
      length = 240;
      lateralShift = dice.Between(74, 86);
      break;
    case Shape::S:
      length = 360;
      swing = dice.Between(50, 60);  // its middle is long and tight enough to drift through
      swing *= dice.Side();
      break;
    case Shape::Crest: hump = 1.3f; break;  // a higher hump would let fast cars fly into the next bend
    case Shape::Dip:
      length = 240;  // long enough that fast cars stay on the road where the dip ends
      hump = -4;
      break;
    case Shape::Jump: LayOutRamp(); break;
    case Shape::Leap:
      length = 480;  // a fast car flies for 300 m
      rampEnd = 172;
      lateralShift = climb = 0;
      rampProfile = {.center = 0, .topHalfWidth = 4, .baseHalfWidth = 4.6f};
      break;
    case Shape::Fork:
      length = 340;                       // gives cars at 300 km/h the time to choose a branch
      swing = dice.Chance(.5f) ? 22 : 0;  // half of the forks swing to the right, which makes the left branch the shorter one
      break;
    case Shape::Sweep: LayOutSweep(); break;
    case Shape::Tunnel: length = 240; break;
    case Shape::Narrow: length = 180; break;
    default: break;  // Straight and Chicane keep the usual length
  }
}

// Places the ramp of Shape::Jump.
void Course::LayOutRamp() {
  constexpr float toTheSide = 4.1f;  // m from the road's middle; a car fits between the ramp and the wall
  length = 220;
  rampEnd = jumpRampEnd;
  lateralShift = 0;
  if (!hasNarrowRamp) return;
  const NarrowRamp place = NarrowRampOf(int(variant));  // ramps in the middle keep the usual profile
  if (place == NarrowRamp::Left) rampProfile = {.center = -toTheSide, .topHalfWidth = 2.1f, .baseHalfWidth = 2.7f};
  if (place == NarrowRamp::Right) rampProfile = {.center = toTheSide, .topHalfWidth = 2.1f, .baseHalfWidth = 2.7f};
}

// Selects one of three series of bends, or its mirror image. A car that steers fully gets round all of them.
void Course::LayOutSweep() {
  struct Kind {
    std::vector<Sweep::Turn> turns;
    float climb;  // m
  };
  // Each turn: the road's direction at its end, in degrees to the right, and its radius in m
  static const Kind kinds[usualVariants] = {
      {.turns = {{50, 108}, {-50, 108}, {0, 125}}, .climb = 4},  // an S
      {.turns = {{-62, 118}, {72, 90}, {0, 150}}, .climb = -5},  // one long slide
      // A bend that tightens: a driver who turns in too early is carried wide at its end.
      {.turns = {{-56, 118}, {16, 140}, {70, 78}, {0, 150}}, .climb = 3},
  };
  const Kind& kind = kinds[int(variant - 1) % usualVariants];
  const float side = IsAdditional(variant) ? -1.f : 1.f;
  std::vector<Sweep::Turn> turns = kind.turns;
  for (Sweep::Turn& turn : turns) turn.endDegrees *= side;
  sweep.emplace(turns);
  length = sweep->Length();
  lateralShift = 0;
  // The ice may slope a little in other shapes, but not as much as a sweep.
  const bool isLevel = area == Area::River || area == Area::Docks || area == Area::Ice;
  climb = isLevel ? 0 : kind.climb * side;  // mirrored sweeps lead down where the others lead up
}

// Bends lean inwards. The slope changes slowly, or the road's edge would fall away under fast cars and make them hop.
void Course::LayOutBanking() {
  constexpr int reach = 42;           // m before and after a place whose slopes are averaged
  constexpr float maxBank = .065f;    // rise per metre to the side
  constexpr float perCurvature = 10;  // rise per metre to the side, for each radian per metre that the road turns
  const auto slopeAt = [&](int z) {   // before the averaging
    const bool isNearEnd = z < reach || z > int(length) - reach;  // the ends are level
    return isNearEnd ? 0 : std::clamp(-Curvature(float(z)) * perCurvature, -maxBank, maxBank);
  };
  for (int z = 0; z <= int(length); ++z) {
    float sum = 0;
    for (int offset = -reach; offset <= reach; ++offset)
      sum += slopeAt(z + offset) * float(reach - std::abs(offset));  // closer places count more
    constexpr float sumOfWeights = reach * reach;
    bankSlopes.push_back(sum / sumOfWeights);
  }
}

// Makes the road between two areas longer than a usual one, so that a tunnel fits in.
void Course::LayOutTransition() {
  constexpr float nearClosedArea = 20, nearOpenArea = 60;  // m, from the piece's ends to the tunnel
  length = 240;
  coverFrom = style.closed ? nearClosedArea : nearOpenArea;
  coverTo = length - (nextStyle.closed ? nearClosedArea : nearOpenArea);
}

void Course::LayOutGallery() {
  constexpr float openBefore = 60, openAfter = 40;  // m of road without a roof
  coverFrom = openBefore;
  coverTo = length - openAfter;
}

void Course::LayOutRows() {
  for (float z = 0; z <= length; z += rowSpacing) rows.push_back(z);
  if (!HasRamp()) return;
  const float afterRamp = rampEnd + .4f;  // a row right after the ramp, so that the ramp ends in a step instead of a slope
  rows.insert(std::ranges::upper_bound(rows, afterRamp), afterRamp);
}

}  // namespace content
