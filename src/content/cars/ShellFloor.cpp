// The parts below a car's painted skin: the floor, the wheel arches, and the underside. Their sizes and places are chosen by their
// look from behind and from below; they aren't those of real cars.
#include <algorithm>
#include "content/cars/CarShell.h"

namespace content {

static constexpr int archSides = 40;
static constexpr float wheelHouseDepth = .30f;  // m

// Builds the right half of the floor, from the car's middle to the flank's lower edge. Behind the rear wheels, where the bumper is
// cut away, the floor rises over the tyre.
void CarShell::BuildFloor() {
  constexpr float inset = .1f;        // distance in m from the floor's edge to the car's outline, so that the skin hides the edge
  constexpr float clearance = .004f;  // m above the skin's lower edge
  const float rearInset = std::max(.12f, TailFootInset() + .035f);  // the floor must not stick out behind the bumper's lower edge
  struct CrossSection {                                             // its corners, from the car's middle outwards
    Vector3 middle, besideTyre, overTyre, edge;
  };
  const auto crossSection = [&](size_t i) -> CrossSection {
    const Vector2 point = InsetOutline(i, {.side = inset, .front = inset, .rear = rearInset});
    const float cutHeight = BumperCutHeight(outline[i]);
    const float bottom = BottomHeight(outline[i].y) + clearance, cutBottom = bottom + cutHeight;
    const float innerX = cutHeight > 0 ? std::min(point.x, InnerTyreX()) : point.x;
    return {.middle = {0, bottom, point.y},
        .besideTyre = {innerX, bottom, point.y},
        .overTyre = {innerX, cutBottom, point.y},
        .edge = {point.x, cutBottom, point.y}};
  };

  const FaceKind lit{.finish = Finish::Plastic, .layer = floorLayer};  // see IsLitFloor in CarPieces.cpp
  const FaceKind dark{.finish = Finish::Underbody, .layer = floorLayer};
  for (size_t i = 0; i + 1 < outline.size(); i++) {
    const CrossSection a = crossSection(i), b = crossSection(i + 1);
    sheet.AddQuad(a.middle, b.middle, b.besideTyre, a.besideTyre, lit);
    sheet.AddQuad(a.besideTyre, b.besideTyre, b.overTyre, a.overTyre, dark);
    sheet.AddQuad(a.overTyre, b.overTyre, b.edge, a.edge, dark);
    // The upper side of the first face: cameras behind the car see it through the gap above the bumper's lower edge.
    const bool isBehindWheels = b.middle.z < rearAxle - rearRadius;
    if (isBehindWheels) sheet.AddQuad(a.besideTyre, b.besideTyre, b.middle, a.middle, dark);
  }
}

// Adds the mechanical parts that show when a car rolls over.
void CarShell::BuildUnderside() {
  const size_t first = sheet.triangles.size();
  const auto add = [&](float x, float z, Vector3 size, Finish finish) {
    constexpr float belowFloor = .025f, bevel = .02f;  // m
    const Vector3 center(x, BottomHeight(z) - belowFloor + size.y / 2, z);
    const bool isOnCenterLine = x == 0;  // Mirror adds the left half of such a part
    if (isOnCenterLine) sheet.AddHalfBlock(center, size, bevel, finish);
    else sheet.AddBlock(center, size, bevel, finish);
  };

  // Widths, heights and lengths in m
  const Vector3 engine(.5f, .10f, .66f), driveShaft(.1f, .06f, shape.wheelBase - .6f);
  const Vector3 exhaustPipe(.07f, .06f, shape.wheelBase - .7f), silencer(.34f, .07f, .22f);
  const auto axleBeam = [&](float axle) { return Vector3(2 * HalfWidth(axle) - .66f, .06f, .09f); };  // between the wheels

  add(0, frontAxle - .1f, engine, Finish::Disc);
  add(0, (frontAxle + rearAxle) / 2 - .15f, driveShaft, Finish::Disc);
  for (float axle : {frontAxle, rearAxle}) add(0, axle, axleBeam(axle), Finish::Disc);
  // The right exhaust; Mirror adds the left one.
  add(maxHalfWidth * .38f, 0, exhaustPipe, Finish::Disc);
  add(maxHalfWidth * .45f, tail + .42f, silencer, Finish::Plastic);
  for (size_t i = first; i < sheet.triangles.size(); ++i) sheet.triangles[i].layer = floorLayer;
}

// ---- wheel arches

struct CarShell::Arch {
  Vector2 center;  // seen from the side
  float radius;
  float innerX;  // x of the wheel house's inner wall
};

void CarShell::CutArch(const Axle& axle) {
  constexpr float gap = .012f;  // space in m between wheel and arch, in addition to that from archScale
  const Arch arch{.center = {axle.z, axle.radius + gap},
      .radius = axle.radius * archScale + gap,
      .innerX = HalfWidth(axle.z) - wheelHouseDepth};
  if (shape.cladding || shape.overfender > 0) RaiseArchEdge(arch);
  CutWheelHouse(arch);
  AddInnerWall(arch);
}

// Adds a raised edge round a wheel arch: of plastic, or in the body's colour, like a bolted-on arch.
void CarShell::RaiseArchEdge(const Arch& arch) {
  constexpr float width = .055f, minHeight = .022f;  // m
  Tool edge;
  edge.outline = Circle(arch.center, arch.radius + width, archSides);
  edge.depth = -std::max(minHeight, shape.overfender);
  edge.wallFinish = shape.cladding ? Finish::Plastic : Finish::Paint;
  edge.finish = edge.wallFinish;
  sheet.Apply(edge);
}

// Cuts the hole for the wheel into the skin and the floor.
void CarShell::CutWheelHouse(const Arch& arch) {
  Tool cut;
  cut.outline = Circle(arch.center, arch.radius, archSides);
  cut.layers = shellLayer | detailLayer;
  cut.removesInside = true;
  cut.depth = wheelHouseDepth;
  cut.wallFinish = Finish::Underbody;
  sheet.Apply(cut);

  const float outerX = maxHalfWidth + .1f;
  Tool floorCut;
  floorCut.axis = {0, -1, 0};
  floorCut.outline = Rectangle({arch.innerX, arch.center.x - arch.radius}, {outerX, arch.center.x + arch.radius});
  floorCut.removesInside = true;
  floorCut.layers = floorLayer;
  sheet.Apply(floorCut);
}

// Adds the wheel house's inner wall, which is visible from behind on lifted cars.
void CarShell::AddInnerWall(const Arch& arch) {
  constexpr float overlap = .01f;  // m beyond the arch, so that no gap shows
  constexpr int sides = 12;
  std::vector<Vector2> disc = Circle(arch.center, arch.radius + overlap, sides);
  for (Vector2& p : disc) p.y = std::max(p.y, shape.sill);  // cut off at the sill
  const FaceKind wall{.finish = Finish::Underbody, .layer = floorLayer};
  const auto pointAt = [&](Vector2 p) { return Vector3(arch.innerX, p.y, p.x); };
  for (size_t i = 1; i + 1 < disc.size(); i++) {  // a fan of triangles
    const Vector3 a = pointAt(disc[0]), b = pointAt(disc[i + 1]), c = pointAt(disc[i]);
    sheet.AddTriangle(a, b, c, wall);  // twice, since it is visible from both sides
    sheet.AddTriangle(a, c, b, wall);
  }
}

}  // namespace content
