// Rims and tyres. They lie flat: the axle runs along y, and the outer face looks up. Lengths are relative to the tyre's diameter,
// and chosen by eye.
#include "content/cars/Wheels.h"
#include <algorithm>
#include <cmath>
#include "content/cars/SheetMetal.h"

namespace content {
namespace {

struct RimShape {
  int spokes;
  float root, tip;       // half widths of a spoke
  float fork = 0;        // radians between the two arms of a forked spoke; 0: one arm
  float twist = 0;       // radians that the tip runs ahead of the root
  float dish;            // how deep the hub lies behind the edge's face
  float lip;             // width of the polished edge, from the rim's outer radius inwards
  bool isDisc = false;   // a closed plate with holes instead of spokes
  float radius = .418f;  // outer radius of the rim; on smaller rims, the tyre's side is higher
};

// clang-format off
const RimShape rimShapes[] = {  // shape of the rims of each RimFamily
    {.spokes = 5, .root = .050f, .tip = .036f, .dish = .045f, .lip = .018f},  // FiveSpokes
    {.spokes = 10, .root = .024f, .tip = .017f, .dish = .030f, .lip = .015f},  // TenSpokes
    {.spokes = 5, .root = .045f, .tip = .020f, .fork = .34f, .dish = .050f, .lip = .014f},  // ForkedFive
    {.spokes = 7, .root = .040f, .tip = .026f, .twist = .35f, .dish = .035f, .lip = .016f},  // Turbine
    {.spokes = 5, .root = .070f, .tip = .030f, .dish = .090f, .lip = .050f, .radius = .375f},  // DeepFive
    {.spokes = 6, .root = .045f, .tip = .045f, .dish = .020f, .lip = .020f},  // SixBlocks
    {.spokes = 10, .root = .022f, .tip = .016f, .fork = .30f, .dish = .060f, .lip = .030f},  // Lattice
    {.spokes = 3, .root = .060f, .tip = .034f, .fork = .52f, .dish = .030f, .lip = .014f},  // ThreeForks
    {.spokes = 8, .root = .060f, .tip = .060f, .dish = .010f, .lip = .030f, .isDisc = true, .radius = .345f},  // SteelDisc
    {.spokes = 14, .root = .014f, .tip = .014f, .twist = .12f, .dish = .045f, .lip = .014f, .radius = .385f},  // ManyFine
    {.spokes = 5, .root = .036f, .tip = .028f, .fork = .26f, .twist = .16f, .dish = .040f, .lip = .012f},  // SweptForks
    {.spokes = 20, .root = .008f, .tip = .008f, .twist = .25f, .dish = .070f, .lip = .036f, .radius = .35f},  // Wires
};

// clang-format on
static_assert(std::size(rimShapes) == size_t(RimFamily::Count));

constexpr float tyreRadius = .5f;  // the unit of all lengths is its diameter
// Inner radius of tyres. The largest rims overlap it a little; on smaller rims, the tyre's side continues inwards.
constexpr float tyreInnerRadius = .413f;
constexpr float tyreSide = .185f;  // distance in y of the tyre's sides from its middle, at the inner radius
constexpr float rimFace = .165f;   // height of the edge's face

// Adds a surface of revolution. Points are (radius, y). The faces look up if the points lead from the outside to the middle, and
// down if they lead from the middle to the outside.
void AddRevolved(SheetMetal& sheet, const std::vector<Vector2>& profile, Finish finish, int steps = 28) {
  std::vector<std::vector<Vector3>> rings;
  for (Vector2 point : profile) {
    std::vector<Vector3> ring;
    for (int i = 0; i < steps; i++) {
      const float angle = -i * 2 * Pi / steps;
      ring.push_back({std::cos(angle) * point.x, point.y, std::sin(angle) * point.x});
    }
    rings.push_back(ring);
  }
  sheet.AddTube(rings, finish);
}

struct SpokeEnd {
  float angle;  // radians
  float radius, halfWidth, height;
};

// Adds one spoke with bevelled flanks, which bulges a little between its ends.
void AddSpoke(SheetMetal& sheet, const SpokeEnd& hub, const SpokeEnd& lip) {
  constexpr float bevelDepth = .008f, footDepth = .07f;  // below the spoke's face
  std::vector<std::vector<Vector3>> rings;
  const int steps = hub.halfWidth < .015f ? 1 : 2;  // thin arms look straight anyway
  for (int k = 0; k <= steps; k++) {
    const float t = float(k) / steps;
    const float radius = LerpUnclamped(hub.radius, lip.radius, t);
    const float angle = LerpUnclamped(hub.angle, lip.angle, t);
    const float halfWidth = LerpUnclamped(hub.halfWidth, lip.halfWidth, t);
    const float smoothProgress = t * t * (3 - 2 * t), bulge = .012f * (1 - t) * t;
    const float y = LerpUnclamped(hub.height, lip.height, smoothProgress) + bulge;

    // The cross-section, from one side to the other.
    const Vector3 radial(std::cos(angle), 0, std::sin(angle)), tangent(-radial.z, 0, radial.x);
    const auto pointAt = [&](float x, float h) { return radial * radius + tangent * x + Vector3(0, y + h, 0); };
    const float foot = halfWidth * 1.25f, edge = halfWidth, top = halfWidth * .7f;
    rings.push_back({pointAt(-foot, -footDepth), pointAt(-edge, -bevelDepth), pointAt(-top, 0), pointAt(top, 0),
        pointAt(edge, -bevelDepth), pointAt(foot, -footDepth)});
  }
  sheet.AddLoft(rings, Finish::Rim);
}

// Adds a closed plate with holes.
void AddDisc(SheetMetal& sheet, int holes, float radius) {
  constexpr float holeDistance = .27f, holeRadius = .035f;
  const Vector2 edge(radius, rimFace - .05f), outerBend(.24f, rimFace - .028f), innerBend(.17f, rimFace - .03f),
      hubEdge(.13f, rimFace - .05f), middle(0, rimFace - .05f);
  AddRevolved(sheet, {edge, outerBend, innerBend, hubEdge, middle}, Finish::Rim);

  for (int i = 0; i < holes; i++) {  // a hole is a dark octagon on the plate
    const float angle = i * (2 * Pi / holes);
    const Vector3 center(std::cos(angle) * holeDistance, rimFace - .028f, std::sin(angle) * holeDistance);
    for (int k = 0; k < 8; k++) {
      const float from = k * Pi / 4, to = (k + 1) * Pi / 4;
      sheet.AddTriangle(center, center + Vector3(std::cos(to), 0, std::sin(to)) * holeRadius,
          center + Vector3(std::cos(from), 0, std::sin(from)) * holeRadius, {Finish::Gap});
    }
  }
}

void AddSpokes(SheetMetal& sheet, const RimShape& rim, float hubHeight, float edgeRadius) {
  constexpr float hubRadius = .05f, tipHeight = rimFace - .022f;
  for (int i = 0; i < rim.spokes; i++) {
    const float angle = i * (2 * Pi / rim.spokes) + Pi / 2;
    if (rim.fork == 0) {
      AddSpoke(sheet, {angle, hubRadius, rim.root, hubHeight}, {angle + rim.twist, edgeRadius, rim.tip, tipHeight});
      continue;
    }
    constexpr float forkAtHub = .25f, widthAtHub = .6f;  // the arms begin close together, and each is thinner than a single spoke
    for (float arm : {-.5f, .5f})
      AddSpoke(sheet, {angle + arm * rim.fork * forkAtHub, hubRadius, rim.root * widthAtHub, hubHeight},
          {angle + arm * rim.fork + rim.twist, edgeRadius, rim.tip, tipHeight});
  }
}

// Adds the cap in the middle, and five bolts round it.
void AddHub(SheetMetal& sheet, float height) {
  constexpr int steps = 10, bolts = 5;
  constexpr float boltCircle = .061f, boltHalfSize = .007f, boltHeight = .0125f;
  const Vector2 foot(.085f, height - .06f), edge(.085f, height - .002f), bevel(.075f, height + .008f),
      capEdge(.040f, height + .009f), capTop(0, height + .020f);
  AddRevolved(sheet, {foot, edge, bevel, capEdge, capTop}, Finish::Rim, steps);
  for (int i = 0; i < bolts; i++) {
    const float angle = i * 2 * Pi / bolts + .3f;
    const Vector3 center(std::cos(angle) * boltCircle, height + boltHeight, std::sin(angle) * boltCircle);
    const Vector3 x(boltHalfSize, 0, 0), z(0, 0, boltHalfSize);
    sheet.AddQuad(center - x - z, center - x + z, center + x + z, center + x - z, {Finish::RimDark});
  }
}

// Adds the brake's disc and caliper, and the dark well behind them.
void AddBrake(SheetMetal& sheet, float rimRadius) {
  const float discRadius = rimRadius * .68f, caliperInner = rimRadius * .5f, caliperOuter = rimRadius * .73f;
  constexpr float discFace = .03f, caliperFace = .05f, wellFront = -.10f, wellBack = -.17f;  // heights
  AddRevolved(sheet, {{discRadius, .0f}, {discRadius, discFace}, {0, discFace}}, Finish::Disc, 18);
  AddRevolved(sheet, {{rimRadius - .04f, wellFront}, {0, wellFront}}, Finish::Gap, 12);
  AddRevolved(sheet, {{0, wellBack}, {rimRadius + .01f, wellBack}}, Finish::Gap, 12);

  constexpr int caliperSteps = 4;
  constexpr float caliperStart = .15f, caliperStep = .22f;  // radians
  const auto pointAt = [](float radius, float angle) {
    return Vector3(std::cos(angle) * radius, caliperFace, std::sin(angle) * radius);
  };
  for (int i = 0; i < caliperSteps; i++) {
    const float from = caliperStart + i * caliperStep, to = from + caliperStep;
    sheet.AddQuad(pointAt(caliperInner, from), pointAt(caliperInner, to), pointAt(caliperOuter, to), pointAt(caliperOuter, from),
        {Finish::Caliper});
  }
}

// Adds the polished edge, and the dark background of the spokes.
void AddRimEdge(SheetMetal& sheet, float radius, float innerRadius, float dish) {
  const float well = rimFace - .05f - dish * .4f;  // height of the edge's foot
  const Vector2 outerBevel(radius + .004f, rimFace - .01f), outerEdge(radius, rimFace), face(radius - .012f, rimFace),
      innerEdge(innerRadius, rimFace - .014f), foot(innerRadius - .008f, well);
  AddRevolved(sheet, {outerBevel, outerEdge, face, innerEdge, foot}, Finish::RimEdge);
  AddRevolved(sheet, {foot, {innerRadius - .03f, -.12f}}, Finish::RimDark);
}

}  // namespace

std::vector<CarPiece> MakeRim(RimFamily family, float minEdge) {
  constexpr float maxError = .003f;  // largest distance by which simplification may move surfaces
  const RimShape& rim = rimShapes[size_t(family)];
  SheetMetal sheet;
  const float radius = rim.radius, inner = radius - std::max(rim.lip, minEdge);
  AddRimEdge(sheet, radius, inner, rim.dish);
  if (radius < tyreInnerRadius) {  // the tyre's side reaches down to the rim
    constexpr Vector2 belowTyre(tyreInnerRadius + .002f, .184f);
    const Vector2 behindEdge(radius + .004f, rimFace - .006f);
    AddRevolved(sheet, {belowTyre, behindEdge}, Finish::Tyre);
  }

  const float hubHeight = rimFace - .02f - rim.dish;
  if (rim.isDisc) AddDisc(sheet, rim.spokes, inner);
  else AddSpokes(sheet, rim, hubHeight, inner + .004f);
  AddHub(sheet, hubHeight);
  AddBrake(sheet, rim.radius);

  sheet.Simplify(maxError);
  return MakePieces(sheet);
}

std::vector<CarPiece> MakeTyre(Sidewall sidewall) {
  constexpr int steps = 32;
  constexpr float halfTread = .16f;
  constexpr Vector2 shoulder(.482f, .19f);  // where the side bends to the tread
  const auto onSide = [](float fraction) { return LerpUnclamped(tyreInnerRadius, tyreRadius, fraction); };  // 0 at the rim
  SheetMetal sheet;
  AddRevolved(sheet,
      {{tyreInnerRadius, -tyreSide}, {shoulder.x, -shoulder.y},                      // the inner side
          {tyreRadius, -halfTread}, {tyreRadius, halfTread},                         // the tread
          shoulder, {onSide(.5f), modelTyreWidth / 2}, {tyreInnerRadius, tyreSide},  // the outer side
          {tyreInnerRadius - .02f, rimFace}},                                        // its foot behind the rim's edge
      Finish::Tyre, steps);
  if (sidewall == Sidewall::White)
    AddRevolved(sheet, {{onSide(.62f), .204f}, {onSide(.5f), .206f}, {onSide(.12f), .196f}}, Finish::WhiteWall, 28);
  return MakePieces(sheet);
}

}  // namespace content
