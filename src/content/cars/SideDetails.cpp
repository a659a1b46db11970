// Doors, trim and openings in the right flank; SheetMetal::Mirror adds the left one. The flank is seen from the side: points are
// (z, y) in m, and the nose is on the right. Sizes and places are chosen by their look.
#include <algorithm>
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

constexpr Vector3 fromRight{1, 0, 0};  // axis of tools that come from the side
constexpr float seamWidth = .011f;     // m

// The edges of a door. The upper edge follows the shoulder.
struct DoorFrame {
  float front, rear;                // z
  float bottom, frontTop, rearTop;  // heights

  // Returns the height at a fraction of the rear edge, from the bottom. The handle and all air intakes are placed by it.
  float HeightAt(float fraction) const { return LerpUnclamped(bottom, rearTop, fraction); }
  // Returns the height at a fraction of the front edge, for details that run along the whole door.
  float HeightAtFront(float fraction) const { return LerpUnclamped(bottom, frontTop, fraction); }
};

class SideDetails : public CarDetails {
 public:
  explicit SideDetails(CarShell& shell) : CarDetails(shell), door(MeasureDoor()) {}
  void Build();

 private:
  DoorFrame MeasureDoor() const;
  void CutDoor();
  void CutDoorSeam();
  void AddHandle();

  void AddChromeStrip();
  void AddRubbingStrip();
  void DarkenLowerBody();
  void CutBumperSeams();

  void CutIntake();
  void CutWedge(float rearZ);
  std::vector<Vector2> OutlineBesideDoor(float rearZ, std::vector<Vector2> corners) const;

  void Raise(std::vector<Vector2> outline, float height, Finish finish);
  void PressIntake(std::vector<Vector2> outline);

  const DoorFrame door;
};

}  // namespace

void SideDetails::Build() {
  const bool doorOpens = shape.cargo != Cargo::Casemate;  // a casemate has its doors at the back, so these are only drawn
  if (doorOpens) CutDoor();
  CutDoorSeam();
  if (shape.chromeTrim) AddChromeStrip();
  if (shape.rubbingStrip) AddRubbingStrip();
  AddHandle();
  if (shape.sideIntake) CutIntake();
  if (shape.darkBelow > 0) DarkenLowerBody();
  CutBumperSeams();
}

// ---- the door

DoorFrame SideDetails::MeasureDoor() const {
  constexpr float behindWindscreen = .10f, aheadOfRoofEnd = .14f;
  constexpr float aboveSill = .10f, aboveShoulder = .02f;
  constexpr float archEdge = .05f, gap = .02f;
  // Distance of the door's edges from the axles, in wheel radii. The door's upper part may lie over the rear arch.
  constexpr float fromFrontAxle = 1.1f, fromRearAxle = .78f;
  DoorFrame frame;
  frame.front = std::min(shape.cowl - behindWindscreen, shell.BehindFrontArch(fromFrontAxle) - archEdge - gap);
  frame.rear = std::max(shape.roofEnd + aheadOfRoofEnd, shell.AheadOfRearArch(fromRearAxle));
  frame.bottom = shape.sill + aboveSill;
  frame.frontTop = shell.shoulderHeight(frame.front) + aboveShoulder;
  frame.rearTop = shell.shoulderHeight(frame.rear) + aboveShoulder;
  return frame;
}

// Makes the door a part of its own, which can swing open.
void SideDetails::CutDoor() {
  Tool tool;
  tool.axis = fromRight;
  tool.outline = {{door.rear, door.bottom}, {door.front, door.bottom}, {door.front, door.frontTop}, {door.rear, door.rearTop}};
  tool.part = CarPart::DoorR;
  sheet.Apply(tool);

  // The lining, which is seen when the door is open
  constexpr float thickness = .09f, belowWindow = .05f;
  const float x = std::min(shell.HalfWidth(door.front), shell.HalfWidth(door.rear)) - thickness;
  const Vector3 rearFoot(x, door.bottom, door.rear);
  const Vector3 frontFoot(x, door.bottom, door.front);
  const Vector3 frontTop(x, door.frontTop - belowWindow, door.front);
  const Vector3 rearTop(x, door.rearTop - belowWindow, door.rear);
  sheet.AddPlate({rearFoot, frontFoot, frontTop, rearTop}, -Vector3Right, Finish::Plastic, CarPart::DoorR);

  const float hingeX = shell.HalfWidth(door.front) - .03f;
  shell.AddMarker("doorHinge", CarPart::DoorR, {hingeX, door.HeightAtFront(.5f), door.front});
}

// Draws the edge of the door, with a small round corner at the front, and a large one at the rear.
void SideDetails::CutDoorSeam() {
  constexpr float smallRadius = .05f, largeWidth = .10f, largeHeight = .12f;
  const Vector2 frontTop(door.front - .02f, door.frontTop);
  const Vector2 frontMiddle(door.front, door.HeightAtFront(.6f));
  const Vector2 aboveFrontCorner(door.front, door.bottom + smallRadius);
  const Vector2 behindFrontCorner(door.front - smallRadius, door.bottom);
  const Vector2 aheadOfRearCorner(door.rear + largeWidth, door.bottom);
  const Vector2 aboveRearCorner(door.rear, door.bottom + largeHeight);
  const Vector2 rearTop(door.rear, door.rearTop);
  sheet.Groove(fromRight, {frontTop, frontMiddle, aboveFrontCorner, behindFrontCorner, aheadOfRearCorner, aboveRearCorner, rearTop},
      seamWidth);
}

void SideDetails::AddHandle() {
  constexpr float height = .024f, thickness = .016f;
  const float bottom = door.HeightAt(shape.chromeTrim ? .86f : .78f);  // above the chrome strip
  const float rear = door.rear + .06f;
  const float front = door.rear + .20f;
  const Finish finish = shape.bumper == Bumper::Chrome ? Finish::Chrome : Finish::Plastic;
  Raise(Rectangle({rear, bottom}, {front, bottom + height}), thickness, finish);
}

// ---- along the whole flank

void SideDetails::AddChromeStrip() {
  const float front = shell.nose - .30f;
  const float rear = shell.tail + shape.tailCurveLength * .45f;
  const float bottom = door.HeightAtFront(.73f);
  // The strip is a little wider at its rear end.
  Raise({{rear, bottom}, {front, bottom}, {front, bottom + .032f}, {rear, bottom + .040f}}, .008f, Finish::Chrome);
}

void SideDetails::AddRubbingStrip() {
  constexpr float height = .055f, thickness = .014f;
  const float front = shell.BehindFrontArch(1.2f);
  const float rear = shell.AheadOfRearArch(1.2f);
  const float bottom = door.HeightAtFront(.46f);
  Raise(Rectangle({rear, bottom}, {front, bottom + height}), thickness, Finish::Plastic);
}

// Darkens the lower part of the flank, from the tail to the bumper's seam. If the nose is dark, too, the area reaches beyond it.
void SideDetails::DarkenLowerBody() {
  const Vector2 aheadOfSeam(shape.isNoseDark ? shell.nose : 0, 0);
  const Vector2 lowerFront = shell.SeamPoint(0) + aheadOfSeam;
  const Vector2 upperFront = shell.SeamPoint(shape.darkBelow) + aheadOfSeam;
  const float behindTail = shell.tail - .2f;
  Tool tool;
  tool.axis = fromRight;
  tool.outline = {{behindTail, 0}, lowerFront, upperFront, {behindTail, shape.darkBelow}};
  tool.onlyFinish = Finish::Paint;
  tool.finish = Finish::Plastic;
  tool.minCosine = Tool::anyDirection;
  sheet.Apply(tool);
}

// Cuts the seams between the flank and the two bumpers.
void SideDetails::CutBumperSeams() {
  constexpr int segments = 5;
  const float low = shape.chin, high = shell.SeamTopHeight();
  for (int i = 0; i < segments; i++) {
    const Vector2 from = shell.SeamPoint(LerpUnclamped(low, high, float(i) / segments));
    const Vector2 to = shell.SeamPoint(LerpUnclamped(low, high, float(i + 1) / segments));
    // Towards the nose, the flank turns away from the tool. The cut gets narrower, so that its width on the metal stays the same.
    const Vector2 middle = (from + to) / 2.f;
    constexpr float step = .03f;  // m
    const float slope = (shell.FlankX(middle.x - step, middle.y) - shell.FlankX(middle.x + step, middle.y)) / (2 * step);
    sheet.Groove(fromRight, {from, to}, seamWidth / std::sqrt(1 + slope * slope));
  }

  const float rearSeamZ = shell.tail + .30f;
  const float aboveCar = 2;
  sheet.Groove(fromRight, {{rearSeamZ, 0}, {rearSeamZ, aboveCar}}, seamWidth);
}

// ---- openings in the flank

void SideDetails::CutIntake() {
  const float behindFrontWheel = shell.BehindFrontArch(1.10f) - .20f;
  const float aheadOfRearWheel = shell.AheadOfRearArch(1.10f) + .06f;
  const bool isHollowFlank = shape.side == SideLine::Wasp;
  if (isHollowFlank) CutWedge(aheadOfRearWheel);
  else if (shape.midEngine) PressIntake(OutlineBesideDoor(aheadOfRearWheel, {{0, .34f}, {.15f, .30f}, {.25f, .62f}, {.05f, .72f}}));
  else PressIntake(OutlineBesideDoor(behindFrontWheel, {{0, .40f}, {.10f, .36f}, {.14f, .70f}, {.02f, .74f}}));
}

// Cuts a wedge into the flank, which grows towards the rear wheel. A blade in the body's colour divides it.
void SideDetails::CutWedge(float rearZ) {
  PressIntake(OutlineBesideDoor(rearZ, {{0, .16f}, {.16f, .12f}, {.80f, .50f}, {.10f, .70f}, {-.02f, .66f}}));
  Raise(OutlineBesideDoor(rearZ, {{.01f, .36f}, {.62f, .47f}, {.62f, .50f}, {.01f, .46f}}), .034f, Finish::Paint);
}

// Returns the outline of an opening. corners: m ahead of its rear edge, and fraction of the door's height; from the lower rear one,
// over the front, to the upper rear one
std::vector<Vector2> SideDetails::OutlineBesideDoor(float rearZ, std::vector<Vector2> corners) const {
  for (Vector2& corner : corners) corner = {rearZ + corner.x, door.HeightAt(corner.y)};
  return corners;
}

// ---- tools

void SideDetails::Raise(std::vector<Vector2> outline, float height, Finish finish) {
  Tool tool;
  tool.axis = fromRight;
  tool.outline = std::move(outline);
  tool.depth = -height;
  tool.finish = finish;
  tool.wallFinish = finish;
  sheet.Apply(tool);
}

void SideDetails::PressIntake(std::vector<Vector2> outline) {
  Tool tool;
  tool.axis = fromRight;
  tool.outline = std::move(outline);
  tool.finish = Finish::Grille;
  tool.depth = .045f;
  sheet.Apply(tool);
}

void AddSideDetails(CarShell& shell) { SideDetails(shell).Build(); }

}  // namespace content
