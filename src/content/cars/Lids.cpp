// Bonnet and boot, the engine bay, and the bed of pickups. Only the car's right half is built; the left half is a mirror image.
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

// Where an air scoop or an engine rises from the bonnet.
struct DomePlace {
  float z;       // position of the dome's middle along the car
  float height;  // height of the dome's foot, slightly below the bonnet
};

class Lids : public CarDetails {
 public:
  using CarDetails::CarDetails;
  void MakeBonnet();
  void CutBootSeams();
  void CutBed();

 private:
  Bonnet MeasureBonnet() const;
  void RaiseBulges(const Bonnet& bonnet);
  void PressVents(const Bonnet& bonnet, const Tool& bonnetTool);
  void CutBonnetSeam(const Bonnet& bonnet);
  void BuildDome(const Bonnet& bonnet);
  void AddDomeBlock(const DomePlace& place, float bottom, float ahead, Vector3 size, Finish finish);
  void BuildShaker(const DomePlace& place);
  void BuildBlower(const DomePlace& place);
  void BuildEngineBay(const Bonnet& bonnet);
};

}  // namespace

Bonnet Lids::MeasureBonnet() const {
  // Pop-up lamps, and hidden ones that aren't behind the grille, need room ahead of the bonnet.
  const bool hasLampsAhead = shape.lamp == LampStyle::Raised || (shape.lamp == LampStyle::Hidden && shape.grille != Grille::Bar);
  Bonnet bonnet{.front = shell.nose - (hasLampsAhead ? .50f : .30f), .rear = shape.cowl + .06f};
  bonnet.frontHalfWidth = shell.HalfWidth(bonnet.front) * .74f;
  bonnet.rearHalfWidth = shell.HalfWidth(bonnet.rear) * .80f;
  return bonnet;
}

// Makes the bonnet with everything on and below it.
void Lids::MakeBonnet() {
  constexpr float minLength = .2f;  // m
  const Bonnet bonnet = MeasureBonnet();
  if (bonnet.rear > bonnet.front - minLength) return;  // trucks have no bonnet

  Tool tool;
  tool.axis = {0, 1, 0};
  tool.outline = {{-bonnet.frontHalfWidth, bonnet.front}, {bonnet.frontHalfWidth, bonnet.front},
      {bonnet.rearHalfWidth, bonnet.rear}, {-bonnet.rearHalfWidth, bonnet.rear}};
  tool.part = CarPart::Hood;
  if (shape.bonnet != Finish::Paint) tool.finish = shape.bonnet;
  sheet.Apply(tool);
  shell.AddMarker("hoodHinge", CarPart::Hood, {0, shell.DeckHeight(0, bonnet.rear), bonnet.rear});

  RaiseBulges(bonnet);
  PressVents(bonnet, tool);
  BuildDome(bonnet);
  BuildEngineBay(bonnet);
  CutBonnetSeam(bonnet);
}

void Lids::RaiseBulges(const Bonnet& bonnet) {
  if (shape.dome == Dome::Long) {
    const float front = bonnet.ZAt(.78f), rear = bonnet.rear + .06f;
    sheet.RaiseArea({{-.20f, front}, {.20f, front}, {.26f, rear}, {-.26f, rear}}, /*height=*/.05f, /*edgeWidth=*/.06f);
  }
  if (shape.dome == Dome::Twin) {
    const float front = bonnet.ZAt(.88f), rear = bonnet.rear + .04f;
    sheet.RaiseArea({{.08f, front}, {.20f, front}, {.26f, rear}, {.10f, rear}}, /*height=*/.04f, /*edgeWidth=*/.045f);
  }
}

void Lids::PressVents(const Bonnet& bonnet, const Tool& bonnetTool) {
  const auto pressIn = [&](const std::vector<Vector2>& polygon, float depth) {
    Tool tool = bonnetTool;
    tool.outline = polygon;
    tool.finish = Finish::Grille;
    tool.depth = depth;
    sheet.Apply(tool);
  };
  const float z = bonnet.ZAt(.42f), x = bonnet.rearHalfWidth * .55f;
  switch (shape.vents) {
    case Vents::None: break;
    case Vents::Slits: pressIn({{x - .11f, z}, {x + .10f, z + .05f}, {x + .10f, z + .13f}, {x - .09f, z + .07f}}, .025f); break;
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

void Lids::CutBonnetSeam(const Bonnet& bonnet) {
  const auto [front, rear, frontHalfWidth, rearHalfWidth] = bonnet;
  const Vector2 middleOfFront(0, front + .03f), besideFront(frontHalfWidth * .8f, front + .02f),
      corner(frontHalfWidth, front - .04f), rearCorner(rearHalfWidth, rear), middleOfRear(0, rear);
  sheet.Groove({0, 1, 0}, {middleOfFront, besideFront, corner, rearCorner, middleOfRear}, .011f);

  // From the top of the bumper's seam to the bonnet's corner
  constexpr int segments = 4;
  constexpr float widthAtSeam = .004f, width = .010f;  // m; the first segment runs over the steep edge of the front wing
  const float top = shell.SeamTopHeight();
  const Vector2 outer(shell.FlankXAtSeam(top), shell.SeamZ(top));
  for (int i = 0; i < segments; i++) {
    const Vector2 from = LerpUnclamped(outer, corner, float(i) / segments);
    const Vector2 to = LerpUnclamped(outer, corner, float(i + 1) / segments);
    // Seen from above, a groove has to be narrower where the metal falls away.
    const float segmentWidth = i == 0 ? widthAtSeam : width * shell.DeckNormal(from.x, from.y).y;
    sheet.Groove({0, 1, 0}, {from, to}, segmentWidth, shellLayer, Finish::Seam, /*minCosine=*/.05f);
  }
}

// ---- scoops on the bonnet, or an engine that sticks out of it

void Lids::BuildDome(const Bonnet& bonnet) {
  const float z = bonnet.ZAt(.38f);
  // The dome stands so low that its foot is hidden at both ends
  const DomePlace place{z, std::min(shell.DeckHeight(0, z - .2f), shell.DeckHeight(0, z + .2f)) - .03f};
  if (shape.dome == Dome::Shaker) BuildShaker(place);
  if (shape.dome == Dome::Blower || shape.dome == Dome::Tower) BuildBlower(place);
}

// bottom: m above the place; ahead: m from the dome's middle
void Lids::AddDomeBlock(const DomePlace& place, float bottom, float ahead, Vector3 size, Finish finish) {
  const float bevel = std::min(.02f, size.y * .3f);
  sheet.AddHalfBlock({0, place.height + bottom + size.y / 2, place.z + ahead}, size, bevel, finish, CarPart::Hood);
}

// Builds an air scoop that follows the bonnet's slope, and sinks into the bonnet towards the rear.
void Lids::BuildShaker(const DomePlace& place) {
  constexpr float sinking = .18f;  // m for each metre to the rear
  const size_t first = sheet.triangles.size();
  AddDomeBlock(place, -.08f, 0, {.44f, .16f, .42f}, Finish::Paint);
  AddDomeBlock(place, 0, .205f, {.38f, .05f, .02f}, Finish::Gap);  // its mouth
  const float z = place.z;
  const float slope = (shell.DeckHeight(0, z + .2f) - shell.DeckHeight(0, z - .2f)) / .4f;
  const float rise = shell.DeckHeight(0, z) - .03f - place.height;

  for (size_t i = first; i < sheet.triangles.size(); i++)
    for (Vertex& v : sheet.triangles[i].corners) v.position.y += rise + (slope + sinking) * (v.position.z - z);
}

// Builds an engine with a supercharger, and an air scoop on top of it.
void Lids::BuildBlower(const DomePlace& place) {
  const bool isTower = shape.dome == Dome::Tower;
  const float top = isTower ? .2f : .11f;  // height of the engine
  AddDomeBlock(place, 0, 0, {.34f, top, .44f}, Finish::Chrome);
  for (float ahead : {-.14f, -.05f, .04f, .13f})
    AddDomeBlock(place, .04f, ahead, {.37f, top - .05f, .03f}, Finish::Plastic);  // ribs
  AddDomeBlock(place, top, .02f, {.42f, isTower ? .13f : .09f, .30f}, isTower ? Finish::Chrome : Finish::Paint);
  AddDomeBlock(place, top + .02f, .165f, {.36f, isTower ? .09f : .05f, .02f}, Finish::Gap);  // the scoop's mouth
}

// ---- below the bonnet

// Builds the engine bay, 2 cm shorter than the bonnet at each end.
void Lids::BuildEngineBay(const Bonnet& bonnet) {
  const float front = bonnet.front - .02f, rear = bonnet.rear + .02f;
  const float floor = std::min(shell.DeckHeight(0, front), shell.DeckHeight(0, rear)) - .24f;
  const Vector2 frontMiddle(0, front), frontCorner(bonnet.frontHalfWidth, front);  // seen from above
  const Vector2 rearMiddle(0, rear), rearCorner(bonnet.rearHalfWidth, rear);
  const auto floorAt = [&](Vector2 p) { return Vector3(p.x, floor, p.y); };
  const auto topAt = [&](Vector2 p) { return Vector3(p.x, shell.DeckHeight(p.x, p.y) - .02f, p.y); };  // just below the bonnet
  const auto addWall = [&](Vector2 a, Vector2 b, Vector3 outward) {
    const Vector3 from = topAt(a), to = topAt(b);
    Vector3 dip(0);  // m by which the bonnet lies below a straight line between the wall's ends
    for (float fraction : {.25f, .5f, .75f}) {
      const Vector3 top = LerpUnclamped(from, to, fraction);
      dip.y = std::max(dip.y, top.y - topAt({top.x, top.z}).y);
    }
    sheet.AddPlate({floorAt(a), floorAt(b), to - dip, from - dip}, outward, Finish::Underbody);
  };

  sheet.AddPlate(
      {floorAt(frontMiddle), floorAt(frontCorner), floorAt(rearCorner), floorAt(rearMiddle)}, Vector3Up, Finish::Underbody);
  addWall(frontMiddle, frontCorner, -Vector3Forward);
  addWall(frontCorner, rearCorner, -Vector3Right);
  addWall(rearCorner, rearMiddle, Vector3Forward);
  const Vector3 engineSize(.5f, .13f, (front - rear) * .55f);  // the engine is a dark, shiny block
  if (!shape.midEngine) sheet.AddHalfBlock({0, floor + .07f, (front + rear) / 2}, engineSize, .03f, Finish::LampHousing);
}

// Cuts the seams of the boot lid. The player sees them most of the time, so they are wide enough to show as unbroken lines.
void Lids::CutBootSeams() {
  const float frontZ = shape.deckStart - .06f, backZ = shell.tail + .17f;
  if (shape.bed > 0 || shape.cargo != Cargo::None || frontZ - backZ < .3f) return;  // no boot lid
  const float halfWidth = shell.HalfWidth(backZ) * .74f;
  const Vector2 frontCorner(halfWidth * .97f, frontZ), rearCorner(halfWidth, backZ + .13f);
  sheet.Groove({0, 1, 0}, {frontCorner, rearCorner}, .02f);
  sheet.Groove({0, 1, 0}, {rearCorner, {halfWidth - .05f, backZ + .09f}, {halfWidth * .5f, backZ + .06f}, {0, backZ + .05f}}, .03f);
}

void Lids::CutBed() {
  if (shape.bed <= 0) return;
  const float backZ = shell.tail + .12f, frontZ = std::min(backZ + shape.bed, shape.deckStart - .06f);
  const float halfWidth = shell.maxHalfWidth * .80f;
  Tool bed;
  bed.axis = {0, 1, 0};
  bed.outline = Rectangle({-halfWidth, backZ}, {halfWidth, frontZ});
  bed.depth = .42f;
  bed.finish = Finish::Plastic;
  bed.wallFinish = Finish::Plastic;
  sheet.Apply(bed);

  // The rear wheels reach up into the bed, so each gets a box round it.
  const float archRadius = shell.rearRadius * CarShell::archScale + .03f;
  const float floor = shell.DeckHeight(halfWidth, shell.rearAxle) - bed.depth, top = shell.rearRadius + archRadius;
  const float innerX = shell.maxHalfWidth - shape.tyreWidth - .08f;
  const float height = top - floor, length = 2 * archRadius;
  if (height > 0)
    sheet.AddBlock({(innerX + halfWidth) / 2 + .02f, floor + height / 2, shell.rearAxle},
        {halfWidth - innerX + .04f, height, length}, std::min(.04f, height / 2), Finish::Plastic);
}

void AddLids(CarShell& shell) {
  Lids lids(shell);
  lids.MakeBonnet();
  lids.CutBootSeams();
  lids.CutBed();
}

}  // namespace content
