// The bonnet with its bulges and vents, and the engine bay below it. Only the car's right half is built, so outlines end at
// the car's middle (x = 0); SheetMetal::Mirror adds the left half.
#include <algorithm>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

// The bonnet narrows towards the nose.
class Bonnet : public CarDetails {
 public:
  explicit Bonnet(CarShell& shell);
  void Build();

 private:
  void AssignPart();
  void RaiseBulges();
  void PressVents();
  void PressVent(const std::vector<Vector2>& outline, float depth);
  void CutSeam();
  void BuildEngineBay();
  void AddWallOfBay(Vector2 from, Vector2 to, float floor, Vector3 outward);
  float ZAt(float fraction) const { return LerpUnclamped(rear, front, fraction); }  // 0 at the rear edge, 1 at the front edge

  const float front, rear;  // z of the edges
  const float frontHalfWidth, rearHalfWidth;
};

}  // namespace

static float FrontOfBonnet(const CarShell& shell) {
  // Pop-up lamps need room ahead of the bonnet, and so do hidden lamps that aren't behind the grille.
  const CarShape& shape = shell.shape;
  const bool hasLampsAhead = shape.lamp == LampStyle::Raised || (shape.lamp == LampStyle::Hidden && shape.grille != Grille::Bar);
  return shell.nose - (hasLampsAhead ? .50f : .30f);
}

Bonnet::Bonnet(CarShell& shell)
    : CarDetails(shell),
      front(FrontOfBonnet(shell)),
      rear(shape.cowl + .06f),
      frontHalfWidth(shell.HalfWidth(front) * .74f),
      rearHalfWidth(shell.HalfWidth(rear) * .80f) {}

void Bonnet::Build() {
  constexpr float minLength = .2f;       // m
  if (rear > front - minLength) return;  // trucks have no bonnet
  AssignPart();
  RaiseBulges();
  PressVents();
  AddBonnetScoop(shell, ZAt(.38f));
  BuildEngineBay();
  CutSeam();
}

void Bonnet::AssignPart() {
  Tool tool;
  tool.axis = {0, 1, 0};
  tool.outline = {{-frontHalfWidth, front}, {frontHalfWidth, front}, {rearHalfWidth, rear}, {-rearHalfWidth, rear}};
  tool.part = CarPart::Hood;
  if (shape.bonnet != Finish::Paint) tool.finish = shape.bonnet;
  sheet.Apply(tool);
  shell.AddMarker("hoodHinge", CarPart::Hood, {0, shell.DeckHeight(0, rear), rear});
}

void Bonnet::RaiseBulges() {
  if (shape.dome == Dome::Long) {
    const float bulgeFront = ZAt(.78f), bulgeRear = rear + .06f;
    sheet.RaiseArea({{-.20f, bulgeFront}, {.20f, bulgeFront}, {.26f, bulgeRear}, {-.26f, bulgeRear}}, /*height=*/.05f,
        /*edgeWidth=*/.06f);
  }
  if (shape.dome == Dome::Twin) {
    const float bulgeFront = ZAt(.88f), bulgeRear = rear + .04f;
    sheet.RaiseArea({{.08f, bulgeFront}, {.20f, bulgeFront}, {.26f, bulgeRear}, {.10f, bulgeRear}}, /*height=*/.04f,
        /*edgeWidth=*/.045f);
  }
}

void Bonnet::PressVent(const std::vector<Vector2>& outline, float depth) {
  Tool tool;
  tool.axis = {0, 1, 0};
  tool.outline = outline;
  tool.finish = Finish::Grille;
  tool.part = CarPart::Hood;
  tool.depth = depth;
  sheet.Apply(tool);
}

void Bonnet::PressVents() {
  const float x = rearHalfWidth * .55f;  // middle of the vents at the bonnet's side
  switch (shape.vents) {
    case Vents::None: break;
    case Vents::Slits: {
      const float z = ZAt(.42f);
      PressVent({{x - .11f, z}, {x + .10f, z + .05f}, {x + .10f, z + .13f}, {x - .09f, z + .07f}}, .025f);
      break;
    }
    case Vents::Louvres:
      for (float fraction : {.24f, .36f, .48f, .60f})
        PressVent(Rectangle({x - .06f, ZAt(fraction)}, {x + .12f, ZAt(fraction) + .045f}), .02f);
      break;
    case Vents::Mouth: {
      const float mouthFront = ZAt(.62f), mouthRear = ZAt(.38f);
      PressVent({{-.34f, mouthFront}, {.34f, mouthFront}, {.26f, mouthRear}, {-.26f, mouthRear}}, .04f);
      break;
    }
  }
}

void Bonnet::CutSeam() {
  const Vector2 middleOfFront(0, front + .03f), besideFront(frontHalfWidth * .8f, front + .02f);
  const Vector2 frontCorner(frontHalfWidth, front - .04f), rearCorner(rearHalfWidth, rear), middleOfRear(0, rear);
  sheet.Groove({0, 1, 0}, {middleOfFront, besideFront, frontCorner, rearCorner, middleOfRear}, .011f);

  // From the top of the bumper's seam to the bonnet's corner
  constexpr int segments = 4;
  constexpr float widthAtSeam = .004f, width = .010f;  // m; the first segment runs over the steep edge of the front wing
  const float seamTop = shell.SeamTopHeight();
  const Vector2 start(shell.FlankXAtSeam(seamTop), shell.SeamZ(seamTop));
  for (int i = 0; i < segments; i++) {
    const Vector2 from = LerpUnclamped(start, frontCorner, float(i) / segments);
    const Vector2 to = LerpUnclamped(start, frontCorner, float(i + 1) / segments);
    // Seen from above, a groove has to be narrower where the metal falls away.
    const float segmentWidth = i == 0 ? widthAtSeam : width * shell.DeckNormal(from.x, from.y).y;
    sheet.Groove({0, 1, 0}, {from, to}, segmentWidth, shellLayer, Finish::Seam, /*minCosine=*/.05f);
  }
}

// ---- the engine bay

// Adds a wall from the bay's floor up to the bonnet. from, to: its ends, in x and z; floor: height
void Bonnet::AddWallOfBay(Vector2 from, Vector2 to, float floor, Vector3 outward) {
  const auto topAt = [&](float x, float z) { return Vector3(x, shell.DeckHeight(x, z) - .02f, z); };  // just below the bonnet
  const Vector3 fromTop = topAt(from.x, from.y), toTop = topAt(to.x, to.y);

  Vector3 dip(0);  // m by which the bonnet lies below a straight line between the wall's ends
  for (float fraction : {.25f, .5f, .75f}) {
    const Vector3 onLine = LerpUnclamped(fromTop, toTop, fraction);
    dip.y = std::max(dip.y, onLine.y - topAt(onLine.x, onLine.z).y);
  }
  sheet.AddPlate({{from.x, floor, from.y}, {to.x, floor, to.y}, toTop - dip, fromTop - dip}, outward, Finish::Underbody);
}

void Bonnet::BuildEngineBay() {
  constexpr float gap = .02f;  // m by which the bay is shorter than the bonnet at each end
  const float bayFront = front - gap, bayRear = rear + gap;
  const float floor = std::min(shell.DeckHeight(0, bayFront), shell.DeckHeight(0, bayRear)) - .24f;
  sheet.AddPlate({{0, floor, bayFront}, {frontHalfWidth, floor, bayFront}, {rearHalfWidth, floor, bayRear}, {0, floor, bayRear}},
      Vector3Up, Finish::Underbody);

  const Vector2 frontCorner(frontHalfWidth, bayFront), rearCorner(rearHalfWidth, bayRear);
  AddWallOfBay({0, bayFront}, frontCorner, floor, -Vector3Forward);
  AddWallOfBay(frontCorner, rearCorner, floor, -Vector3Right);
  AddWallOfBay(rearCorner, {0, bayRear}, floor, Vector3Forward);

  if (shape.midEngine) return;
  const Vector3 engineSize(.5f, .13f, (bayFront - bayRear) * .55f);  // the engine is a dark, shiny block
  sheet.AddHalfBlock({0, floor + .07f, (bayFront + bayRear) / 2}, engineSize, /*bevel=*/.03f, Finish::LampHousing);
}

void AddBonnet(CarShell& shell) { Bonnet(shell).Build(); }

}  // namespace content
