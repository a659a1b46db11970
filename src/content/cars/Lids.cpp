// Bonnet and boot, the engine bay, and the bed of pickups.
#include <algorithm>
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

class Lids : public CarDetails {
 public:
  using CarDetails::CarDetails;
  void CutHood();
  void CutBoot();
  void CutBed();

 private:
  // front, rear: z of the bonnet's ends
  void RaiseBulges(float front, float rear);
  void PressVents(const Tool& hood, float front, float rear, float rearHalfWidth);
  void CutHoodSeam(float front, float rear, float frontHalfWidth, float rearHalfWidth);
  void BuildDome(float front, float rear);
  void BuildEngineBay(float front, float rear, float frontHalfWidth, float rearHalfWidth);
};

}  // namespace

void Lids::CutHood() {
  const bool flipsUp = shape.lamp == LampStyle::Raised || (shape.lamp == LampStyle::Hidden && shape.grille != Grille::Bar);
  const float ahead = flipsUp ? .50f : .30f;  // pop-up lamps need room ahead of the bonnet
  const float front = shell.nose - ahead, rear = shape.cowl + 0.06f;
  const float frontHalfWidth = shell.HalfWidth(front) * 0.74f, rearHalfWidth = shell.HalfWidth(rear) * 0.80f;
  if (rear > front - 0.2f) return;  // no room for a bonnet
  Tool hood;
  hood.axis = {0, 1, 0};
  hood.outline = {{-frontHalfWidth, front}, {frontHalfWidth, front}, {rearHalfWidth, rear}, {-rearHalfWidth, rear}};
  hood.part = CarPart::Hood;
  if (shape.bonnet != Finish::Paint) hood.finish = shape.bonnet;
  sheet.Apply(hood);
  shell.AddMarker("hoodHinge", CarPart::Hood, {0, shell.DeckHeight(0, rear), rear});
  RaiseBulges(front, rear);
  PressVents(hood, front, rear, rearHalfWidth);
  BuildDome(front, rear);
  BuildEngineBay(front - .02f, rear + .02f, frontHalfWidth, rearHalfWidth);
  CutHoodSeam(front, rear, frontHalfWidth, rearHalfWidth);
}

void Lids::RaiseBulges(float front, float rear) {
  const auto zAt = [&](float fraction) { return LerpUnclamped(rear, front, fraction); };
  if (shape.dome == Dome::Long)
    sheet.RaiseArea({{-.20f, zAt(.78f)}, {.20f, zAt(.78f)}, {.26f, rear + .06f}, {-.26f, rear + .06f}}, .05f, .06f);
  if (shape.dome == Dome::Twin)
    sheet.RaiseArea({{.08f, zAt(.88f)}, {.20f, zAt(.88f)}, {.26f, rear + .04f}, {.10f, rear + .04f}}, .04f, .045f);
}

void Lids::PressVents(const Tool& hood, float front, float rear, float rearHalfWidth) {
  const auto pressIn = [&](const std::vector<Vector2>& polygon, float depth) {
    Tool tool = hood;
    tool.outline = polygon;
    tool.finish = Finish::Grille;
    tool.depth = depth;
    sheet.Apply(tool);
  };
  const auto zAt = [&](float fraction) { return LerpUnclamped(rear, front, fraction); };
  const float z = zAt(.42f), x = rearHalfWidth * .55f;
  switch (shape.vents) {
    case Vents::None: break;
    case Vents::Slits: pressIn({{x - .11f, z}, {x + .10f, z + .05f}, {x + .10f, z + .13f}, {x - .09f, z + .07f}}, 0.025f); break;
    case Vents::Louvres:
      for (float fraction : {.24f, .36f, .48f, .60f})
        pressIn(Rectangle({x - .06f, zAt(fraction)}, {x + .12f, zAt(fraction) + .045f}), .02f);
      break;
    case Vents::Mouth: pressIn({{-.34f, zAt(.62f)}, {.34f, zAt(.62f)}, {.26f, zAt(.38f)}, {-.26f, zAt(.38f)}}, .04f); break;
  }
}

void Lids::CutHoodSeam(float front, float rear, float frontHalfWidth, float rearHalfWidth) {
  constexpr int segments = 4;
  sheet.Groove({0, 1, 0},
      {{0, front + 0.03f}, {frontHalfWidth * 0.8f, front + 0.02f}, {frontHalfWidth, front - 0.04f}, {rearHalfWidth, rear},
          {0, rear}},
      0.011f);
  // From the top of the bumper's seam to the bonnet's corner.
  const float top = shell.SeamTopHeight();
  const Vector2 outer(shell.FlankXAtSeam(top), shell.SeamPoint(top).x), corner(frontHalfWidth, front - .04f);
  for (int i = 0; i < segments; i++) {  // narrower where the metal falls away
    const Vector2 from = LerpUnclamped(outer, corner, float(i) / segments),
                  to = LerpUnclamped(outer, corner, float(i + 1) / segments);
    const float width = i == 0 ? .004f : .010f * shell.DeckNormal(from.x, from.y).y;
    sheet.Groove({0, 1, 0}, {from, to}, width, shellLayer, Finish::Seam, /*minCosine=*/.05f);
  }
}

// Scoops on the bonnet, or an engine that sticks out of it.
void Lids::BuildDome(float front, float rear) {
  const bool isTower = shape.dome == Dome::Tower;
  const float z = LerpUnclamped(rear, front, .38f),
              deckHeight = std::min(shell.DeckHeight(0, z - .2f), shell.DeckHeight(0, z + .2f)) - .03f;
  // bottom: m above the bonnet; ahead: m from the dome's middle.
  const auto block = [&](float bottom, float height, float width, float ahead, float length, Finish finish) {
    sheet.AddHalfBlock({0, deckHeight + bottom + height / 2, z + ahead}, {width, height, length}, std::min(.02f, height * .3f),
        finish, CarPart::Hood);
  };
  if (shape.dome == Dome::Shaker) {  // leans with the bonnet and sinks into it to the rear
    const size_t first = sheet.triangles.size();
    block(-.08f, .16f, .44f, 0, .42f, Finish::Paint);
    block(0, .05f, .38f, .205f, .02f, Finish::Gap);
    const float lean = (shell.DeckHeight(0, z + .2f) - shell.DeckHeight(0, z - .2f)) / .4f,
                rise = shell.DeckHeight(0, z) - .03f - deckHeight;
    for (size_t i = first; i < sheet.triangles.size(); i++)
      for (Vertex& v : sheet.triangles[i].corners) v.position.y += rise + (lean + .18f) * (v.position.z - z);
  }
  if (shape.dome != Dome::Blower && !isTower) return;
  const float top = isTower ? .2f : .11f;
  block(0, top, .34f, 0, .44f, Finish::Chrome);
  for (float ahead : {-.14f, -.05f, .04f, .13f}) block(.04f, top - .05f, .37f, ahead, .03f, Finish::Plastic);  // its ribs
  block(top, isTower ? .13f : .09f, .42f, .02f, .30f, isTower ? Finish::Chrome : Finish::Paint);
  block(top + .02f, isTower ? .09f : .05f, .36f, .165f, .02f, Finish::Gap);
}

// Builds the engine bay below the bonnet.
void Lids::BuildEngineBay(float front, float rear, float frontHalfWidth, float rearHalfWidth) {
  const float bottom = std::min(shell.DeckHeight(0, front), shell.DeckHeight(0, rear)) - .24f;
  // isHigh: just below the bonnet; otherwise on the bay's floor.
  const auto pointAt = [&](float x, float z, bool isHigh) {
    return Vector3(x, isHigh ? shell.DeckHeight(x, z) - .02f : bottom, z);
  };
  const auto wall = [&](Vector2 a, Vector2 b, Vector3 outward) {  // a, b: x and z
    const Vector3 from = pointAt(a.x, a.y, true), to = pointAt(b.x, b.y, true);
    Vector3 dip(0);  // how far the bonnet dips between its sides
    for (float fraction : {.25f, .5f, .75f}) {
      const Vector3 top = LerpUnclamped(from, to, fraction);
      dip.y = std::max(dip.y, top.y - pointAt(top.x, top.z, true).y);
    }
    sheet.AddPlate({pointAt(a.x, a.y, false), pointAt(b.x, b.y, false), to - dip, from - dip}, outward, Finish::Underbody);
  };
  sheet.AddPlate({pointAt(0, front, false), pointAt(frontHalfWidth, front, false), pointAt(rearHalfWidth, rear, false),
                     pointAt(0, rear, false)},
      Vector3Up, Finish::Underbody);
  wall({0, front}, {frontHalfWidth, front}, -Vector3Forward);
  wall({frontHalfWidth, front}, {rearHalfWidth, rear}, -Vector3Right);
  wall({rearHalfWidth, rear}, {0, rear}, Vector3Forward);
  if (!shape.midEngine)
    sheet.AddHalfBlock({0, bottom + .07f, (front + rear) / 2}, {.5f, .13f, (front - rear) * .55f}, .03f, Finish::LampHousing);
}

// Seams of the boot lid, which the player sees most of the time: wide enough for whole lines from behind.
void Lids::CutBoot() {
  float frontZ = shape.deckStart - 0.06f, backZ = shell.tail + 0.17f, x = shell.HalfWidth(backZ) * 0.74f;
  if (shape.bed > 0 || shape.cargo != Cargo::None || frontZ - backZ < 0.3f) return;  // no boot lid
  sheet.Groove({0, 1, 0}, {{x * 0.97f, frontZ}, {x, backZ + 0.13f}}, 0.02f);
  sheet.Groove({0, 1, 0}, {{x, backZ + 0.13f}, {x - 0.05f, backZ + 0.09f}, {x * 0.5f, backZ + 0.06f}, {0, backZ + 0.05f}}, 0.03f);
}

void Lids::CutBed() {
  if (shape.bed <= 0) return;
  float backZ = shell.tail + 0.12f, frontZ = std::min(shell.tail + 0.12f + shape.bed, shape.deckStart - 0.06f),
        x = shell.maxHalfWidth * 0.80f;
  Tool tool;
  tool.axis = {0, 1, 0};
  tool.outline = {{-x, backZ}, {x, backZ}, {x, frontZ}, {-x, frontZ}};
  tool.depth = 0.42f;
  tool.finish = Finish::Plastic;
  tool.wallFinish = Finish::Plastic;
  sheet.Apply(tool);
  // The rear wheels reach up into the bed, so each gets a box round it.
  const float floor = shell.DeckHeight(x, shell.rearAxle) - tool.depth, archRadius = shell.rearRadius * 1.055f + .03f,
              top = shell.rearRadius + archRadius;
  const float innerX = shell.maxHalfWidth - shape.tyreWidth - .08f, height = top - floor, length = 2 * archRadius;
  if (height > 0)
    sheet.AddBlock({(innerX + x) / 2 + .02f, floor + height / 2, shell.rearAxle}, {x - innerX + .04f, height, length},
        std::min(.04f, height / 2), Finish::Plastic);
}

void AddLids(CarShell& shell) {
  Lids lids(shell);
  lids.CutHood();
  lids.CutBoot();
  lids.CutBed();
}

}  // namespace content
