// Rims and tyres. They lie flat: the axle runs along y, and the outer face looks up. Lengths are relative to the tyre's diameter,
// and chosen by eye.
#include "content/cars/Wheels.h"
#include <algorithm>
#include <cmath>
#include "content/cars/SheetMetal.h"

namespace content {
namespace {

struct RimShape {
  RimFamily family;
  int spokes;            // number of spokes, or of holes in a closed plate
  float root, tip;       // half widths of a spoke
  float fork = 0;        // radians between the two arms of a forked spoke; 0: one arm
  float twist = 0;       // radians that the tip runs ahead of the root
  float dish;            // how deep the hub lies behind the edge's face
  float lip;             // width of the polished edge, from the rim's outer radius inwards
  bool isDisc = false;   // a closed plate instead of spokes
  float radius = .418f;  // outer radius of the rim; on smaller rims, the tyre's side is higher
};

// clang-format off
constexpr RimShape rimShapes[] = {
    {.family = RimFamily::FiveSpokes, .spokes = 5, .root = .050f, .tip = .036f, .dish = .045f, .lip = .018f},
    {.family = RimFamily::TenSpokes, .spokes = 10, .root = .024f, .tip = .017f, .dish = .030f, .lip = .015f},
    {.family = RimFamily::ForkedFive, .spokes = 5, .root = .045f, .tip = .020f, .fork = .34f, .dish = .050f, .lip = .014f},
    {.family = RimFamily::Turbine, .spokes = 7, .root = .040f, .tip = .026f, .twist = .35f, .dish = .035f, .lip = .016f},
    {.family = RimFamily::DeepFive, .spokes = 5, .root = .070f, .tip = .030f, .dish = .090f, .lip = .050f, .radius = .375f},
    {.family = RimFamily::SixBlocks, .spokes = 6, .root = .045f, .tip = .045f, .dish = .020f, .lip = .020f},
    {.family = RimFamily::Lattice, .spokes = 10, .root = .022f, .tip = .016f, .fork = .30f, .dish = .060f, .lip = .030f},
    {.family = RimFamily::ThreeForks, .spokes = 3, .root = .060f, .tip = .034f, .fork = .52f, .dish = .030f, .lip = .014f},
    {.family = RimFamily::SteelDisc, .spokes = 8, .dish = .010f, .lip = .030f, .isDisc = true, .radius = .345f},
    {.family = RimFamily::ManyFine, .spokes = 14, .root = .014f, .tip = .014f, .twist = .12f, .dish = .045f, .lip = .014f,
     .radius = .385f},
    {.family = RimFamily::SweptForks, .spokes = 5, .root = .036f, .tip = .028f, .fork = .26f, .twist = .16f, .dish = .040f,
     .lip = .012f},
    {.family = RimFamily::Wires, .spokes = 20, .root = .008f, .tip = .008f, .twist = .25f, .dish = .070f, .lip = .036f,
     .radius = .35f},
};
// clang-format on
static_assert(std::size(rimShapes) == size_t(RimFamily::Count));
static_assert(std::ranges::is_sorted(rimShapes, {}, &RimShape::family), "the shapes are found by their index");

constexpr float tyreRadius = .5f;  // the unit of all lengths is its diameter
// Inner radius of tyres. The largest rims overlap it a little; on smaller rims, the tyre's side continues inwards.
constexpr float tyreInnerRadius = .413f;
constexpr float rimFace = .165f;  // height of the polished edge's face

// Adds a surface of revolution. Points are (radius, height). The faces look up if the points lead from the outside to the middle,
// and down if they lead from the middle to the outside.
void AddRevolved(SheetMetal& sheet, const std::vector<Vector2>& profile, Finish finish, int steps = 28) {
  SheetMetal::Lines rings;
  for (Vector2 point : profile) {
    std::vector<Vector3>& ring = rings.emplace_back();
    for (int i = 0; i < steps; i++) {
      const float angle = -i * 2 * Pi / steps;
      ring.push_back({std::cos(angle) * point.x, point.y, std::sin(angle) * point.x});
    }
  }
  sheet.AddTube(rings, finish);
}

Vector3 PointOnCircle(float radius, float height, float angle) {
  return {std::cos(angle) * radius, height, std::sin(angle) * radius};
}

// ---- spokes

struct SpokeEnd {
  float angle;  // radians
  float radius, halfWidth, height;
};

// Adds one spoke with bevelled flanks, which bulges a little between its ends.
void AddSpoke(SheetMetal& sheet, const SpokeEnd& root, const SpokeEnd& tip) {
  constexpr float bevelDepth = .008f, footDepth = .07f;  // below the spoke's face
  const int steps = root.halfWidth < .015f ? 1 : 2;      // thin arms look straight anyway
  SheetMetal::Lines sections;
  for (int i = 0; i <= steps; i++) {
    const float t = float(i) / steps;
    const float radius = LerpUnclamped(root.radius, tip.radius, t);
    const float angle = LerpUnclamped(root.angle, tip.angle, t);
    const float smoothProgress = t * t * (3 - 2 * t);
    const float bulge = .012f * (1 - t) * t;
    const float height = LerpUnclamped(root.height, tip.height, smoothProgress) + bulge;

    const Vector3 radial(std::cos(angle), 0, std::sin(angle));
    const Vector3 tangent(-radial.z, 0, radial.x);
    const auto pointAt = [&](float sideways, float depth) {
      return radial * radius + tangent * sideways + Vector3(0, height - depth, 0);
    };
    const float edge = LerpUnclamped(root.halfWidth, tip.halfWidth, t);
    const float foot = edge * 1.25f;
    const float face = edge * .7f;
    sections.push_back({pointAt(-foot, footDepth), pointAt(-edge, bevelDepth), pointAt(-face, 0), pointAt(face, 0),
        pointAt(edge, bevelDepth), pointAt(foot, footDepth)});
  }
  sheet.AddLoft(sections, Finish::Rim);
}

void AddSpokes(SheetMetal& sheet, const RimShape& rim, float hubHeight, float edgeRadius) {
  constexpr float rootRadius = .05f;
  constexpr float tipHeight = rimFace - .022f;
  const float tipRadius = edgeRadius + .004f;  // the tips end behind the polished edge

  // The arms of a fork begin close together, and each is thinner than a single spoke.
  const bool isForked = rim.fork > 0;
  const std::vector<float> arms = isForked ? std::vector{-.5f, .5f} : std::vector{0.f};
  const float forkAtRoot = rim.fork * .25f;
  const float rootHalfWidth = isForked ? rim.root * .6f : rim.root;
  for (int i = 0; i < rim.spokes; i++) {
    const float angle = i * (2 * Pi / rim.spokes) + Pi / 2;
    for (float arm : arms)
      AddSpoke(sheet, {.angle = angle + arm * forkAtRoot, .radius = rootRadius, .halfWidth = rootHalfWidth, .height = hubHeight},
          {.angle = angle + arm * rim.fork + rim.twist, .radius = tipRadius, .halfWidth = rim.tip, .height = tipHeight});
  }
}

// Adds a closed plate with holes, which takes the place of spokes.
void AddDisc(SheetMetal& sheet, int holes, float edgeRadius) {
  constexpr float low = rimFace - .05f;
  constexpr float top = rimFace - .028f;  // the plate rises to a ring, in which the holes are
  const Vector2 edge(edgeRadius, low);
  const Vector2 outerBend(.24f, top);
  const Vector2 innerBend(.17f, rimFace - .03f);
  const Vector2 hubEdge(.13f, low);
  const Vector2 middle(0, low);
  AddRevolved(sheet, {edge, outerBend, innerBend, hubEdge, middle}, Finish::Rim);

  constexpr float holeDistance = .27f, holeRadius = .035f;
  constexpr int holeSides = 8;  // a hole is a dark octagon on the plate
  for (int i = 0; i < holes; i++) {
    const Vector3 center = PointOnCircle(holeDistance, top, i * (2 * Pi / holes));
    for (int side = 0; side < holeSides; side++) {
      const Vector3 from = center + PointOnCircle(holeRadius, 0, side * 2 * Pi / holeSides);
      const Vector3 to = center + PointOnCircle(holeRadius, 0, (side + 1) * 2 * Pi / holeSides);
      sheet.AddTriangle(center, to, from, {Finish::Gap});
    }
  }
}

// ---- the other parts of a rim

// Adds the cap in the middle, and five bolts round it.
void AddHub(SheetMetal& sheet, float height) {
  const Vector2 foot(.085f, height - .06f);
  const Vector2 edge(.085f, height - .002f);
  const Vector2 bevel(.075f, height + .008f);
  const Vector2 capEdge(.040f, height + .009f);
  const Vector2 capTop(0, height + .020f);
  AddRevolved(sheet, {foot, edge, bevel, capEdge, capTop}, Finish::Rim, /*steps=*/10);

  constexpr int bolts = 5;
  constexpr float boltDistance = .061f, boltHalfSize = .007f, boltHeight = .0125f;
  const Vector3 x(boltHalfSize, 0, 0);
  const Vector3 z(0, 0, boltHalfSize);
  for (int i = 0; i < bolts; i++) {
    const Vector3 center = PointOnCircle(boltDistance, height + boltHeight, i * 2 * Pi / bolts + .3f);
    sheet.AddQuad(center - x - z, center - x + z, center + x + z, center + x - z, {Finish::RimDark});
  }
}

// Adds the brake's disc and caliper, and the dark well behind them.
void AddBrake(SheetMetal& sheet, float rimRadius) {
  constexpr float discHeight = .03f, caliperHeight = .05f, wellFront = -.10f, wellBack = -.17f;
  const float discRadius = rimRadius * .68f;
  AddRevolved(sheet, {{discRadius, .0f}, {discRadius, discHeight}, {0, discHeight}}, Finish::Disc, /*steps=*/18);
  AddRevolved(sheet, {{rimRadius - .04f, wellFront}, {0, wellFront}}, Finish::Gap, /*steps=*/12);
  AddRevolved(sheet, {{0, wellBack}, {rimRadius + .01f, wellBack}}, Finish::Gap, /*steps=*/12);  // towards the car

  constexpr int caliperSteps = 4;
  constexpr float firstAngle = .15f, stepAngle = .22f;  // radians
  const float innerRadius = rimRadius * .5f;
  const float outerRadius = rimRadius * .73f;
  for (int i = 0; i < caliperSteps; i++) {
    const float from = firstAngle + i * stepAngle;
    const float to = from + stepAngle;
    sheet.AddQuad(PointOnCircle(innerRadius, caliperHeight, from), PointOnCircle(innerRadius, caliperHeight, to),
        PointOnCircle(outerRadius, caliperHeight, to), PointOnCircle(outerRadius, caliperHeight, from), {Finish::Caliper});
  }
}

// Adds the polished edge, and the dark background of the spokes.
void AddRimEdge(SheetMetal& sheet, const RimShape& rim, float edgeRadius) {
  const Vector2 outerBevel(rim.radius + .004f, rimFace - .01f);
  const Vector2 outerEdge(rim.radius, rimFace);
  const Vector2 face(rim.radius - .012f, rimFace);
  const Vector2 innerEdge(edgeRadius, rimFace - .014f);
  const Vector2 foot(edgeRadius - .008f, rimFace - .05f - rim.dish * .4f);
  const Vector2 behindSpokes(edgeRadius - .03f, -.12f);
  AddRevolved(sheet, {outerBevel, outerEdge, face, innerEdge, foot}, Finish::RimEdge);
  AddRevolved(sheet, {foot, behindSpokes}, Finish::RimDark);
}

// On a small rim, continues the tyre's side down to the rim.
void AddTyreSide(SheetMetal& sheet, const RimShape& rim) {
  if (rim.radius >= tyreInnerRadius) return;
  const Vector2 belowTyre(tyreInnerRadius + .002f, .184f);
  const Vector2 behindEdge(rim.radius + .004f, rimFace - .006f);
  AddRevolved(sheet, {belowTyre, behindEdge}, Finish::Tyre);
}

}  // namespace

std::vector<CarPiece> MakeRim(RimFamily family, float minEdge) {
  constexpr float maxError = .003f;  // largest distance by which simplification may move surfaces
  const RimShape& rim = rimShapes[size_t(family)];
  const float edgeRadius = rim.radius - std::max(rim.lip, minEdge);  // inner radius of the polished edge
  const float hubHeight = rimFace - .02f - rim.dish;
  SheetMetal sheet;
  AddRimEdge(sheet, rim, edgeRadius);
  AddTyreSide(sheet, rim);
  if (rim.isDisc) AddDisc(sheet, /*holes=*/rim.spokes, edgeRadius);
  else AddSpokes(sheet, rim, hubHeight, edgeRadius);
  AddHub(sheet, hubHeight);
  AddBrake(sheet, rim.radius);
  sheet.Simplify(maxError);
  return MakePieces(sheet);
}

std::vector<CarPiece> MakeTyre(Sidewall sidewall) {
  // The cross-section. Its outer side continues behind the edge of the rim.
  const auto onSide = [](float fraction) { return LerpUnclamped(tyreInnerRadius, tyreRadius, fraction); };  // 0 at the rim
  const Vector2 innerFoot(tyreInnerRadius, -.185f);
  const Vector2 innerShoulder(.482f, -.19f);
  const Vector2 innerTread(tyreRadius, -.16f);
  const Vector2 outerTread(tyreRadius, .16f);
  const Vector2 outerShoulder(.482f, .19f);
  const Vector2 outerSide(onSide(.5f), modelTyreWidth / 2);
  const Vector2 outerFoot(tyreInnerRadius, .185f);
  const Vector2 behindRim(tyreInnerRadius - .02f, rimFace);
  SheetMetal sheet;
  AddRevolved(sheet, {innerFoot, innerShoulder, innerTread, outerTread, outerShoulder, outerSide, outerFoot, behindRim},
      Finish::Tyre, /*steps=*/32);
  if (sidewall == Sidewall::White)
    AddRevolved(sheet, {{onSide(.62f), .204f}, {onSide(.5f), .206f}, {onSide(.12f), .196f}}, Finish::WhiteWall);
  return MakePieces(sheet);
}

}  // namespace content
