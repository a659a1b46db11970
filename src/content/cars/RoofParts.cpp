// What stands on the roof or runs from it down to the tail: air scoop, fin and buttresses. Only the right half is built (x from 0
// up); SheetMetal::Mirror adds the left one. Lengths are in metres, and were chosen for the look of the cars.
#include <algorithm>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

class RoofParts : public CarDetails {
 public:
  using CarDetails::CarDetails;
  void BuildScoop();
  void BuildFin();
  void BuildButtresses();

 private:
  std::vector<Vector3> ScoopSection(float fraction) const;
  std::vector<Vector3> ButtressSection(float fraction) const;
};

constexpr float sunkIn = .02f;  // how far the feet of all parts lie below the surface, so that no gap shows

}  // namespace

// ---- the air scoop above the windscreen, which slopes into the roof

// Returns a cross-section from its middle to its foot. fraction: 0 at the scoop's mouth, 1 at its end
std::vector<Vector3> RoofParts::ScoopSection(float fraction) const {
  constexpr float frontHalfWidth = .17f, rearHalfWidth = .07f, maxHeight = .095f;
  const bool isMouth = fraction == 0;
  const float z = LerpUnclamped(shape.header - .16f, shape.roofEnd - .10f, fraction);
  const float roof = shape.height - .03f - shape.roofDrop * fraction * fraction;
  const float height = maxHeight * (1 - fraction * fraction) * (isMouth ? .86f : 1);  // the mouth is slightly lower
  const float halfWidth = LerpUnclamped(frontHalfWidth, rearHalfWidth, fraction);
  const Vector3 middle(0, roof + height, z), topEdge(halfWidth * .7f, roof + height, z);
  const Vector3 side(halfWidth * .95f, roof + height * .72f, z), foot(halfWidth + .03f, roof - sunkIn, z);
  return {middle, topEdge, side, foot};
}

void RoofParts::BuildScoop() {
  SheetMetal::Lines sections;
  for (float fraction : {.0f, .10f, .35f, .70f, 1.0f}) sections.push_back(ScoopSection(fraction));
  sheet.AddLoft(sections, shape.roof);

  const std::vector<Vector3>& mouth = sections[0];
  const Vector3 mouthFoot(0, mouth.back().y, mouth.back().z);
  // SheetMetal::Simplify merges corners in the order of their faces, so another order would change the car.
  for (int i : {1, 2, 0}) sheet.AddTriangle(mouthFoot, mouth[i + 1], mouth[i], {Finish::Gap});
}

// ---- the stabilising fin of long cars, from the roof's end to the tail

void RoofParts::BuildFin() {
  constexpr float halfThickness = .011f;
  const float front = shape.roofEnd + .04f, back = shell.tail + .12f;
  const Vector3 frontTop(halfThickness, shape.height - shape.roofDrop, front);
  const Vector3 backTop(halfThickness, shell.DeckHeight(0, back) + .15f, back + .10f);
  const Vector3 backFoot(halfThickness, shell.DeckHeight(0, back) - sunkIn, back);
  const Vector3 frontFoot(halfThickness, shell.DeckHeight(0, shape.deckStart) - .25f, front);
  const Vector3 toCenterLine(-halfThickness, 0, 0);  // from the fin's right side to its middle
  sheet.AddQuad(frontTop, frontFoot, backFoot, backTop, {shape.roof});
  sheet.AddQuad(frontTop, backTop, backTop + toCenterLine, frontTop + toCenterLine, {shape.roof});
  sheet.AddQuad(backTop, backFoot, backFoot + toCenterLine, backTop + toCenterLine, {shape.roof});
}

// ---- flying buttresses: blades from the roof's sides down to the tail, with the rear glass between them

// Returns a cross-section, from its outer foot over the ridge to its inner foot. fraction: 0 at the roof, 1 at the tail
std::vector<Vector3> RoofParts::ButtressSection(float fraction) const {
  constexpr float thickness = .07f;
  const float front = shape.roofEnd + .12f, back = std::max(shape.deckStart - shape.buttressLength, shell.tail + .2f);
  const float z = LerpUnclamped(front, back, fraction);
  const float footX = shell.HalfWidth(z) - shape.glassInset - .01f;
  const float footY = shell.DeckHeight(footX, z) - sunkIn;

  const float bulge = .12f * fraction * (1 - fraction);  // the ridge is slightly round
  const float roofY = shape.height - .05f - shape.roofDrop, deckY = shell.DeckHeight(footX, back) + .004f;
  const float ridgeY = LerpUnclamped(roofY, deckY, fraction + bulge);
  const float lean = Clamp01((ridgeY - footY) / (shape.height - footY));  // the higher the blade, the further it leans inwards
  const float ridgeX = LerpUnclamped(footX, shape.roofHalfWidth + .005f, lean);

  const Vector3 outerFoot(footX, footY, z);
  const Vector3 outerEdge(ridgeX + .012f, std::max(ridgeY - .03f, footY), z);
  const Vector3 ridge(ridgeX - .01f, ridgeY, z);
  const Vector3 innerEdge(ridgeX - thickness, ridgeY - .012f, z);
  const Vector3 innerFoot(footX - thickness - .03f, footY, z);
  return {outerFoot, outerEdge, ridge, innerEdge, innerFoot};
}

void RoofParts::BuildButtresses() {
  constexpr int steps = 6;
  SheetMetal::Lines sections;
  for (int i = 0; i <= steps; i++) sections.push_back(ButtressSection(float(i) / steps));
  sheet.AddLoft(sections, shape.roof, CarPart::Body, Crease{50});
}

void AddRoofParts(CarShell& shell) {
  RoofParts parts(shell);
  if (shell.shape.roofScoop) parts.BuildScoop();
  if (shell.shape.fin) parts.BuildFin();
  if (shell.shape.buttressLength > 0) parts.BuildButtresses();
}

}  // namespace content
