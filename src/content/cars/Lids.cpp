// Bonnet and boot, the engine bay, and the bed of pickups.
#include <algorithm>
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

// The outline of the bonnet, which narrows towards the nose.
struct Bonnet {
  float front, rear;  // z
  float frontHalfWidth, rearHalfWidth;
  float ZAt(float fraction) const { return LerpUnclamped(rear, front, fraction); }  // 0 at its rear edge, 1 at the front one
};

class Lids : public CarDetails {
 public:
  using CarDetails::CarDetails;
  void CutHood();
  void CutBoot();
  void CutBed();

 private:
  void RaiseBulges(const Bonnet& bonnet);
  void PressVents(const Bonnet& bonnet, const Tool& hoodTool);
  void CutHoodSeam(const Bonnet& bonnet);
  void BuildDome(const Bonnet& bonnet);
  void BuildEngineBay(const Bonnet& bonnet);
};

}  // namespace

void Lids::CutHood() {
  const bool flipsUp = shape.lamp == LampStyle::Raised || (shape.lamp == LampStyle::Hidden && shape.grille != Grille::Bar);
  const float ahead = flipsUp ? .50f : .30f;  // pop-up lamps need room ahead of the bonnet
  Bonnet bonnet{.front = shell.nose - ahead, .rear = shape.cowl + 0.06f};
  if (bonnet.rear > bonnet.front - 0.2f) return;  // no room for a bonnet
  bonnet.frontHalfWidth = shell.HalfWidth(bonnet.front) * 0.74f;
  bonnet.rearHalfWidth = shell.HalfWidth(bonnet.rear) * 0.80f;

  Tool hood;
  hood.axis = {0, 1, 0};
  hood.outline = {{-bonnet.frontHalfWidth, bonnet.front}, {bonnet.frontHalfWidth, bonnet.front},
      {bonnet.rearHalfWidth, bonnet.rear}, {-bonnet.rearHalfWidth, bonnet.rear}};
  hood.part = CarPart::Hood;
  if (shape.bonnet != Finish::Paint) hood.finish = shape.bonnet;
  sheet.Apply(hood);
  shell.AddMarker("hoodHinge", CarPart::Hood, {0, shell.DeckHeight(0, bonnet.rear), bonnet.rear});

  RaiseBulges(bonnet);
  PressVents(bonnet, hood);
  BuildDome(bonnet);
  BuildEngineBay(bonnet);
  CutHoodSeam(bonnet);
}

void Lids::RaiseBulges(const Bonnet& bonnet) {
  if (shape.dome == Dome::Long) {
    const float front = bonnet.ZAt(.78f), rear = bonnet.rear + .06f;
    sheet.RaiseArea({{-.20f, front}, {.20f, front}, {.26f, rear}, {-.26f, rear}}, .05f, .06f);
  }
  if (shape.dome == Dome::Twin) {
    const float front = bonnet.ZAt(.88f), rear = bonnet.rear + .04f;
    sheet.RaiseArea({{.08f, front}, {.20f, front}, {.26f, rear}, {.10f, rear}}, .04f, .045f);
  }
}

void Lids::PressVents(const Bonnet& bonnet, const Tool& hoodTool) {
  const auto pressIn = [&](const std::vector<Vector2>& polygon, float depth) {
    Tool tool = hoodTool;
    tool.outline = polygon;
    tool.finish = Finish::Grille;
    tool.depth = depth;
    sheet.Apply(tool);
  };
  const float z = bonnet.ZAt(.42f), x = bonnet.rearHalfWidth * .55f;
  switch (shape.vents) {
    case Vents::None: break;
    case Vents::Slits: pressIn({{x - .11f, z}, {x + .10f, z + .05f}, {x + .10f, z + .13f}, {x - .09f, z + .07f}}, 0.025f); break;
    case Vents::Louvres:
      for (float fraction : {.24f, .36f, .48f, .60f})
        pressIn(Rectangle({x - .06f, bonnet.ZAt(fraction)}, {x + .12f, bonnet.ZAt(fraction) + .045f}), .02f);
      break;
    case Vents::Mouth: {
      const float front = bonnet.ZAt(.62f), rear = bonnet.ZAt(.38f);
      pressIn({{-.34f, front}, {.34f, front}, {.26f, rear}, {-.26f, rear}}, .04f);
      break;
    }
  }
}

void Lids::CutHoodSeam(const Bonnet& bonnet) {
  const auto [front, rear, frontHalfWidth, rearHalfWidth] = bonnet;
  sheet.Groove({0, 1, 0},
      {{0, front + 0.03f}, {frontHalfWidth * 0.8f, front + 0.02f}, {frontHalfWidth, front - 0.04f}, {rearHalfWidth, rear},
          {0, rear}},
      0.011f);

  // From the top of the bumper's seam to the bonnet's corner. The groove is narrower where the metal falls away.
  constexpr int segments = 4;
  const float top = shell.SeamTopHeight();
  const Vector2 outer(shell.FlankXAtSeam(top), shell.SeamPoint(top).x), corner(frontHalfWidth, front - .04f);
  for (int i = 0; i < segments; i++) {
    const Vector2 from = LerpUnclamped(outer, corner, float(i) / segments);
    const Vector2 to = LerpUnclamped(outer, corner, float(i + 1) / segments);
    const float width = i == 0 ? .004f : .010f * shell.DeckNormal(from.x, from.y).y;
    sheet.Groove({0, 1, 0}, {from, to}, width, shellLayer, Finish::Seam, /*minCosine=*/.05f);
  }
}

// Scoops on the bonnet, or an engine that sticks out of it.
void Lids::BuildDome(const Bonnet& bonnet) {
  const float z = bonnet.ZAt(.38f);
  const float deckHeight = std::min(shell.DeckHeight(0, z - .2f), shell.DeckHeight(0, z + .2f)) - .03f;
  // bottom: m above the bonnet; ahead: m from the dome's middle
  const auto block = [&](float bottom, float height, float width, float ahead, float length, Finish finish) {
    sheet.AddHalfBlock({0, deckHeight + bottom + height / 2, z + ahead}, {width, height, length}, std::min(.02f, height * .3f),
        finish, CarPart::Hood);
  };
  if (shape.dome == Dome::Shaker) {  // leans with the bonnet and sinks into it to the rear
    const size_t first = sheet.triangles.size();
    block(-.08f, .16f, .44f, 0, .42f, Finish::Paint);
    block(0, .05f, .38f, .205f, .02f, Finish::Gap);
    const float lean = (shell.DeckHeight(0, z + .2f) - shell.DeckHeight(0, z - .2f)) / .4f;
    const float rise = shell.DeckHeight(0, z) - .03f - deckHeight;
    for (size_t i = first; i < sheet.triangles.size(); i++)
      for (Vertex& v : sheet.triangles[i].corners) v.position.y += rise + (lean + .18f) * (v.position.z - z);
  }

  const bool isTower = shape.dome == Dome::Tower;
  if (shape.dome != Dome::Blower && !isTower) return;
  const float top = isTower ? .2f : .11f;
  block(0, top, .34f, 0, .44f, Finish::Chrome);
  for (float ahead : {-.14f, -.05f, .04f, .13f}) block(.04f, top - .05f, .37f, ahead, .03f, Finish::Plastic);  // its ribs
  block(top, isTower ? .13f : .09f, .42f, .02f, .30f, isTower ? Finish::Chrome : Finish::Paint);
  block(top + .02f, isTower ? .09f : .05f, .36f, .165f, .02f, Finish::Gap);
}

// Builds the engine bay below the bonnet, slightly longer than that.
void Lids::BuildEngineBay(const Bonnet& bonnet) {
  const auto [bonnetFront, bonnetRear, frontHalfWidth, rearHalfWidth] = bonnet;
  const float front = bonnetFront - .02f, rear = bonnetRear + .02f;
  const float floor = std::min(shell.DeckHeight(0, front), shell.DeckHeight(0, rear)) - .24f;
  const auto floorAt = [&](float x, float z) { return Vector3(x, floor, z); };
  const auto topAt = [&](float x, float z) { return Vector3(x, shell.DeckHeight(x, z) - .02f, z); };  // just below the bonnet
  const auto addWall = [&](Vector2 a, Vector2 b, Vector3 outward) {                                   // a, b: x and z
    const Vector3 from = topAt(a.x, a.y), to = topAt(b.x, b.y);
    Vector3 dip(0);  // how far the bonnet dips between its sides
    for (float fraction : {.25f, .5f, .75f}) {
      const Vector3 top = LerpUnclamped(from, to, fraction);
      dip.y = std::max(dip.y, top.y - topAt(top.x, top.z).y);
    }
    sheet.AddPlate({floorAt(a.x, a.y), floorAt(b.x, b.y), to - dip, from - dip}, outward, Finish::Underbody);
  };

  sheet.AddPlate({floorAt(0, front), floorAt(frontHalfWidth, front), floorAt(rearHalfWidth, rear), floorAt(0, rear)}, Vector3Up,
      Finish::Underbody);
  addWall({0, front}, {frontHalfWidth, front}, -Vector3Forward);
  addWall({frontHalfWidth, front}, {rearHalfWidth, rear}, -Vector3Right);
  addWall({rearHalfWidth, rear}, {0, rear}, Vector3Forward);
  if (!shape.midEngine)
    sheet.AddHalfBlock({0, floor + .07f, (front + rear) / 2}, {.5f, .13f, (front - rear) * .55f}, .03f, Finish::LampHousing);
}

// Seams of the boot lid, which the player sees most of the time: wide enough for whole lines from behind.
void Lids::CutBoot() {
  const float frontZ = shape.deckStart - 0.06f, backZ = shell.tail + 0.17f;
  if (shape.bed > 0 || shape.cargo != Cargo::None || frontZ - backZ < 0.3f) return;  // no boot lid
  const float x = shell.HalfWidth(backZ) * 0.74f;
  sheet.Groove({0, 1, 0}, {{x * 0.97f, frontZ}, {x, backZ + 0.13f}}, 0.02f);
  sheet.Groove({0, 1, 0}, {{x, backZ + 0.13f}, {x - 0.05f, backZ + 0.09f}, {x * 0.5f, backZ + 0.06f}, {0, backZ + 0.05f}}, 0.03f);
}

void Lids::CutBed() {
  if (shape.bed <= 0) return;
  const float backZ = shell.tail + 0.12f, frontZ = std::min(backZ + shape.bed, shape.deckStart - 0.06f);
  const float x = shell.maxHalfWidth * 0.80f;
  Tool tool;
  tool.axis = {0, 1, 0};
  tool.outline = Rectangle({-x, backZ}, {x, frontZ});
  tool.depth = 0.42f;
  tool.finish = Finish::Plastic;
  tool.wallFinish = Finish::Plastic;
  sheet.Apply(tool);

  // The rear wheels reach up into the bed, so each gets a box round it.
  const float archRadius = shell.rearRadius * CarShell::archScale + .03f;
  const float floor = shell.DeckHeight(x, shell.rearAxle) - tool.depth, top = shell.rearRadius + archRadius;
  const float innerX = shell.maxHalfWidth - shape.tyreWidth - .08f;
  const float height = top - floor, length = 2 * archRadius;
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
