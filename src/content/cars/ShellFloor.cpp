// What lies below a car's painted skin: the floor, the wheel arches, and the underside.
#include <algorithm>
#include "content/cars/CarShell.h"

namespace content {

void CarShell::BuildFloor() {
  const float rearInset = std::max(.12f, TailFootInset() + .035f);  // no shelf behind the bumper
  // Points from the middle outwards; where the bumper is cut away, the floor rises over the tyre.
  const auto crossSection = [&](size_t k) {
    const Vector2 point = InsetOutline(k, .1f, .1f, rearInset);
    const float cutHeight = BumperCutHeight(outline[k]);
    const float bottom = BottomHeight(outline[k].y) + .004f, cutBottom = bottom + cutHeight;
    const float innerX = cutHeight > 0 ? std::min(point.x, InnerTyreX()) : point.x;
    return std::array{Vector3(0, bottom, point.y), Vector3(innerX, bottom, point.y), Vector3(innerX, cutBottom, point.y),
        Vector3(point.x, cutBottom, point.y)};
  };
  for (size_t i = 0; i + 1 < outline.size(); i++) {
    const auto a = crossSection(i), b = crossSection(i + 1);
    for (size_t k = 0; k + 1 < a.size(); k++)
      sheet.AddQuad(a[k], b[k], b[k + 1], a[k + 1], k ? Finish::Underbody : Finish::Plastic, floorLayer);
    // Visible from behind, over the valance.
    if (b[0].z < rearAxle - rearRadius) sheet.AddQuad(a[1], b[1], b[0], a[0], Finish::Underbody, floorLayer);
  }
}

// The underside, which shows when a car rolls over: engine, drive shaft, axles and silencers.
void CarShell::BuildUnderside() {
  const size_t first = sheet.triangles.size();
  const auto add = [&](float x, float z, Vector3 size, Finish finish) {
    const Vector3 centre(x, BottomHeight(z) - .025f + size.y / 2, z);  // hardly below the car's own floor
    if (x == 0) sheet.AddHalfBlock(centre, size, .02f, finish);
    else sheet.AddBlock(centre, size, .02f, finish);
  };
  add(0, frontAxle - .1f, {.5f, .10f, .66f}, Finish::Disc);
  add(0, (frontAxle + rearAxle) / 2 - .15f, {.1f, .06f, shape.wheelBase - .6f}, Finish::Disc);
  for (float axle : {frontAxle, rearAxle}) add(0, axle, {2 * HalfWidth(axle) - .66f, .06f, .09f}, Finish::Disc);
  add(maxHalfWidth * .38f, 0, {.07f, .06f, shape.wheelBase - .7f}, Finish::Disc);
  add(maxHalfWidth * .45f, tail + .42f, {.34f, .07f, .22f}, Finish::Plastic);
  for (size_t i = first; i < sheet.triangles.size(); ++i) sheet.triangles[i].layer = floorLayer;
}

void CarShell::CutArches() {
  for (const Axle& axle : axles) CutArch(axle);
}

void CarShell::CutArch(const Axle& axle) {
  constexpr int sides = 40;
  const float archRadius = axle.radius * archScale + 0.012f;
  const Vector2 centre(axle.z, axle.radius + 0.012f);
  if (shape.cladding || shape.overfender > 0) {
    Tool archEdge;
    archEdge.outline = Circle(centre, archRadius + 0.055f, sides);
    archEdge.depth = -std::max(0.022f, shape.overfender);
    archEdge.wallFinish = shape.cladding ? Finish::Plastic : Finish::Paint;
    archEdge.finish = archEdge.wallFinish;
    sheet.Apply(archEdge);
  }

  constexpr float depth = .30f;  // m
  Tool cut;
  cut.outline = Circle(centre, archRadius, sides);
  cut.layers = shellLayer | detailLayer;
  cut.removesInside = true;
  cut.depth = depth;
  cut.wallFinish = Finish::Underbody;
  sheet.Apply(cut);

  const float innerX = HalfWidth(axle.z) - depth, outerX = maxHalfWidth + 0.1f;
  Tool floorCut;
  floorCut.axis = {0, -1, 0};
  floorCut.outline = Rectangle({innerX, axle.z - archRadius}, {outerX, axle.z + archRadius});
  floorCut.removesInside = true;
  floorCut.layers = floorLayer;
  sheet.Apply(floorCut);

  // The wheel house's inner wall, which is visible from behind on lifted cars.
  std::vector<Vector2> disc = Circle(centre, archRadius + 0.01f, 12);
  for (Vector2& p : disc) p.y = std::max(p.y, shape.sill);
  for (size_t i = 1; i + 1 < disc.size(); i++) {
    const Vector3 a(innerX, disc[0].y, disc[0].x), b(innerX, disc[i + 1].y, disc[i + 1].x), c(innerX, disc[i].y, disc[i].x);
    sheet.Add(a, b, c, Finish::Underbody, floorLayer);
    sheet.Add(a, c, b, Finish::Underbody, floorLayer);
  }
}

}  // namespace content
