// The parts below a car's painted skin: the floor, the wheel arches, and the underside. Like the whole shell, they are the right
// half of the car. Lengths are in m; sizes and places are chosen by their look from behind and from below, and aren't those of real
// cars.
#include <algorithm>
#include "content/cars/CarShell.h"

namespace content {

// ---- the floor

// Builds the floor, from the car's middle to the flank's lower edge. Behind the rear wheels, where the bumper is cut away, the
// floor rises over the tyre. There it has this cross-section, seen from behind:
//
//                       overTyre ________ edge
//                               |
//     middle ___________________| besideTyre
//
// Elsewhere, the last three points are the same.
void CarShell::BuildFloor() {
  constexpr float inset = .1f;            // from the floor's edge to the car's outline, so that the skin hides the edge
  constexpr float aboveSkin = .004f;      // height above the skin's lower edge
  constexpr float aheadOfBumper = .035f;  // so that the floor doesn't stick out behind the bumper's lower edge
  const float rearInset = std::max(.12f, TailFootInset() + aheadOfBumper);
  struct CrossSection {
    Vector3 middle, besideTyre, overTyre, edge;
  };
  const auto crossSectionAt = [&](size_t i) -> CrossSection {
    const Vector2 point = InsetOutline(i, {.side = inset, .front = inset, .rear = rearInset});  // seen from above
    const float cutHeight = BumperCutHeight(outline[i]);
    const float bottom = BottomHeight(outline[i].y) + aboveSkin;
    const float cutBottom = bottom + cutHeight;
    const float innerX = cutHeight > 0 ? std::min(point.x, InnerTyreX()) : point.x;
    return {.middle = {0, bottom, point.y},
        .besideTyre = {innerX, bottom, point.y},
        .overTyre = {innerX, cutBottom, point.y},
        .edge = {point.x, cutBottom, point.y}};
  };

  const FaceKind lit{.finish = Finish::Plastic, .layer = floorLayer};  // see IsLitFloor in CarPieces.cpp
  const FaceKind dark{.finish = Finish::Underbody, .layer = floorLayer};
  for (size_t i = 0; i + 1 < outline.size(); i++) {
    const CrossSection a = crossSectionAt(i);
    const CrossSection b = crossSectionAt(i + 1);
    sheet.AddQuad(a.middle, b.middle, b.besideTyre, a.besideTyre, lit);
    sheet.AddQuad(a.besideTyre, b.besideTyre, b.overTyre, a.overTyre, dark);
    sheet.AddQuad(a.overTyre, b.overTyre, b.edge, a.edge, dark);
    // The upper side of the first face: cameras behind the car see it through the gap above the bumper's lower edge.
    const bool isBehindWheels = b.middle.z < rearAxle - rearRadius;
    if (isBehindWheels) sheet.AddQuad(a.besideTyre, b.besideTyre, b.middle, a.middle, dark);
  }
}

// ---- wheel arches

static constexpr int archSides = 40;  // number of sides of the polygon that approximates a round arch
static constexpr float wheelHouseDepth = .30f;

struct CarShell::Arch {
  float z, height;  // of its centre
  float radius;
  float innerX;  // x of the wheel house's inner wall

  Vector2 Center() const { return {z, height}; }  // seen from the side
};

void CarShell::CutArch(const Axle& axle) {
  constexpr float gap = .012f;  // m between wheel and arch, in addition to the gap that archScale leaves
  const Arch arch{.z = axle.z,
      .height = axle.radius + gap,
      .radius = axle.radius * archScale + gap,
      .innerX = HalfWidth(axle.z) - wheelHouseDepth};
  if (shape.cladding || shape.overfender > 0) RaiseArchEdge(arch);
  CutWheelHouse(arch);
  AddInnerWall(arch);
}

// Adds a raised edge round a wheel arch: of plastic, or in the body's colour, like a bolted-on arch.
void CarShell::RaiseArchEdge(const Arch& arch) {
  constexpr float width = .055f;
  constexpr float minHeight = .022f;
  Tool edge;
  edge.outline = Circle(arch.Center(), arch.radius + width, archSides);
  edge.depth = -std::max(minHeight, shape.overfender);
  edge.finish = shape.cladding ? Finish::Plastic : Finish::Paint;
  edge.wallFinish = *edge.finish;
  sheet.Apply(edge);
}

// Cuts the hole for the wheel into the skin and the floor.
void CarShell::CutWheelHouse(const Arch& arch) {
  Tool cut;
  cut.outline = Circle(arch.Center(), arch.radius, archSides);
  cut.layers = shellLayer | detailLayer;
  cut.removesInside = true;
  cut.depth = wheelHouseDepth;
  cut.wallFinish = Finish::Underbody;
  sheet.Apply(cut);

  const float outerX = maxHalfWidth + .1f;  // any x outside the car
  Tool floorCut;
  floorCut.axis = {0, -1, 0};
  floorCut.outline = Rectangle({arch.innerX, arch.z - arch.radius}, {outerX, arch.z + arch.radius});
  floorCut.layers = floorLayer;
  floorCut.removesInside = true;
  sheet.Apply(floorCut);
}

// Adds the wheel house's inner wall, which is visible from behind on lifted cars.
void CarShell::AddInnerWall(const Arch& arch) {
  constexpr float overlap = .01f;  // m by which the wall reaches beyond the arch, so that no gap shows
  constexpr int sides = 12;
  const FaceKind wall{.finish = Finish::Underbody, .layer = floorLayer};
  std::vector<Vector3> corners;
  for (Vector2 point : Circle(arch.Center(), arch.radius + overlap, sides)) {
    const float height = std::max(point.y, shape.sill);  // the wall ends at the sill
    corners.push_back({arch.innerX, height, point.x});
  }
  for (size_t i = 1; i + 1 < corners.size(); i++) {
    sheet.AddTriangle(corners[0], corners[i + 1], corners[i], wall);
    sheet.AddTriangle(corners[0], corners[i], corners[i + 1], wall);  // the wall is visible from both sides
  }
}

// ---- the underside

// Adds the mechanical parts that show when a car rolls over.
void CarShell::BuildUnderside() {
  constexpr float bevel = .02f;
  const size_t first = sheet.triangles.size();
  // Returns the middle of a part that hangs a little below the floor. size: width, height and length
  const auto middleOf = [&](Vector3 size, float x, float z) {
    constexpr float belowFloor = .025f;
    return Vector3(x, BottomHeight(z) - belowFloor + size.y / 2, z);
  };

  const auto addOnCenterLine = [&](Vector3 size, float z) { sheet.AddHalfBlock(middleOf(size, 0, z), size, bevel, Finish::Disc); };
  const Vector3 engine(.5f, .10f, .66f);
  const Vector3 driveShaft(.1f, .06f, shape.wheelBase - .6f);
  addOnCenterLine(engine, frontAxle - .1f);
  addOnCenterLine(driveShaft, -.15f);
  for (float axle : {frontAxle, rearAxle}) {
    const float betweenWheels = 2 * HalfWidth(axle) - .66f;
    const Vector3 beam(betweenWheels, .06f, .09f);
    addOnCenterLine(beam, axle);
  }

  const auto addOnRight = [&](Vector3 size, float x, float z, Finish finish) {
    sheet.AddBlock(middleOf(size, x, z), size, bevel, finish);
  };
  const Vector3 exhaustPipe(.07f, .06f, shape.wheelBase - .7f);
  const Vector3 silencer(.34f, .07f, .22f);
  addOnRight(exhaustPipe, maxHalfWidth * .38f, 0, Finish::Disc);
  addOnRight(silencer, maxHalfWidth * .45f, tail + .42f, Finish::Plastic);

  for (size_t i = first; i < sheet.triangles.size(); ++i) sheet.triangles[i].layer = floorLayer;
}

}  // namespace content
