// Doors, trim and openings in the flanks.
#include <algorithm>
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

constexpr float seamWidth = .011f;  // m

class SideDetails : public CarDetails {
 public:
  using CarDetails::CarDetails;
  void CutSides();

 private:
  struct DoorFrame {
    float front, rear;        // z
    float bottom;             // height
    float frontTop, rearTop;  // heights

    // Returns the height at a fraction of the rear edge, from the bottom. The handle and all air intakes are placed by it.
    float HeightAt(float fraction) const { return LerpUnclamped(bottom, rearTop, fraction); }
  };
  DoorFrame MeasureDoor() const;
  void CutDoor(const DoorFrame& door);
  void CutDoorSeam(const DoorFrame& door);
  void AddStrips(const DoorFrame& door);
  void AddHandle(const DoorFrame& door);
  void DarkenLowerBody();
  void CutBumperSeam();
  void CutIntake(const DoorFrame& door);
  void CutIntakeBehindFrontWheel(const DoorFrame& door);
  void CutIntakeAheadOfRearWheel(const DoorFrame& door);
  void CutWedge(const DoorFrame& door);
};

}  // namespace

// Raises a shape on the flank by `height` metres.
static void RaiseOnFlank(SheetMetal& sheet, std::vector<Vector2> outline, float height, Finish finish) {
  Tool tool;
  tool.outline = std::move(outline);
  tool.depth = -height;
  tool.finish = finish;
  tool.wallFinish = finish;
  sheet.Apply(tool);
}

// Cuts the seam between the front bumper and the flank from the side. The cut narrows towards the nose, so that its width on the
// metal stays the same.
void SideDetails::CutBumperSeam() {
  constexpr int segments = 5;
  const float low = shape.chin, high = shell.SeamTopHeight();
  for (int i = 0; i < segments; i++) {
    const Vector2 from = shell.SeamPoint(LerpUnclamped(low, high, float(i) / segments));
    const Vector2 to = shell.SeamPoint(LerpUnclamped(low, high, float(i + 1) / segments));
    const Vector2 middle = (from + to) / 2.f;
    constexpr float step = .03f;  // m
    const float slope = (shell.FlankX(middle.x - step, middle.y) - shell.FlankX(middle.x + step, middle.y)) / (2 * step);
    sheet.Groove({1, 0, 0}, {from, to}, seamWidth / std::sqrt(1 + slope * slope));
  }
}

SideDetails::DoorFrame SideDetails::MeasureDoor() const {
  constexpr float archEdge = .05f, gap = .02f, behindWindscreen = .10f, aheadOfRoofEnd = .14f;  // m
  constexpr float aboveSill = .10f, aboveShoulder = .02f;                                       // m
  // Distance of the door's edges from the axles, in wheel radii. The door's upper part may lie over the rear arch.
  constexpr float frontDistance = 1.1f, rearDistance = .78f;
  DoorFrame door;
  door.front = std::min(shape.cowl - behindWindscreen, shell.BehindFrontArch(frontDistance) - archEdge - gap);
  door.rear = std::max(shape.roofEnd + aheadOfRoofEnd, shell.AheadOfRearArch(rearDistance));
  door.bottom = shape.sill + aboveSill;
  door.frontTop = shell.shoulderHeight(door.front) + aboveShoulder;
  door.rearTop = shell.shoulderHeight(door.rear) + aboveShoulder;
  return door;
}

void SideDetails::CutSides() {
  const DoorFrame door = MeasureDoor();
  const bool opens = shape.cargo != Cargo::Casemate;  // a casemate has its doors at the back, so these are only drawn
  if (opens) CutDoor(door);
  CutDoorSeam(door);
  AddStrips(door);
  AddHandle(door);
  if (shape.sideIntake) CutIntake(door);
  if (shape.darkBelow > 0) DarkenLowerBody();

  CutBumperSeam();
  const float rearSeamZ = shell.tail + .30f;  // between the rear bumper and the flank
  sheet.Groove({1, 0, 0}, {{rearSeamZ, 0}, {rearSeamZ, 2}}, seamWidth);
}

// Cuts out the right door; `Mirror` makes the left one.
void SideDetails::CutDoor(const DoorFrame& door) {
  const auto& [front, rear, bottom, frontTop, rearTop] = door;
  Tool tool;
  tool.outline = {{rear, bottom}, {front, bottom}, {front, frontTop}, {rear, rearTop}};
  tool.part = CarPart::DoorR;
  sheet.Apply(tool);
  // The door's lining, which shows when it swings open.
  const float innerX = std::min(shell.HalfWidth(front), shell.HalfWidth(rear)) - .09f;
  sheet.AddPlate(
      {{innerX, bottom, rear}, {innerX, bottom, front}, {innerX, frontTop - .05f, front}, {innerX, rearTop - .05f, rear}},
      -Vector3Right, Finish::Plastic, CarPart::DoorR);
  shell.AddMarker("doorHinge", CarPart::DoorR, {shell.HalfWidth(front) - .03f, LerpUnclamped(bottom, frontTop, .5f), front});
}

void SideDetails::CutDoorSeam(const DoorFrame& door) {
  const auto& [front, rear, bottom, frontTop, rearTop] = door;
  const Vector2 frontTopCorner(front - .02f, frontTop), frontMiddle(front, LerpUnclamped(bottom, frontTop, .6f));
  const Vector2 rearTopCorner(rear, rearTop);
  sheet.Groove({1, 0, 0},
      {frontTopCorner, frontMiddle, {front, bottom + .05f}, {front - .05f, bottom},  // a small round corner at the front
          {rear + .10f, bottom}, {rear, bottom + .12f}, rearTopCorner},              // and a large one at the rear
      seamWidth);
}

// Adds strips along the flank.
void SideDetails::AddStrips(const DoorFrame& door) {
  if (shape.chromeTrim) {
    const float frontEnd = shell.nose - .30f, rearEnd = shell.tail + shape.tailCurveLength * .45f;
    const float y = LerpUnclamped(door.bottom, door.frontTop, .73f);
    RaiseOnFlank(sheet, {{rearEnd, y}, {frontEnd, y}, {frontEnd, y + .032f}, {rearEnd, y + .040f}}, .008f, Finish::Chrome);
  }
  if (shape.rubbingStrip) {
    const float frontEnd = shell.BehindFrontArch(1.2f), rearEnd = shell.AheadOfRearArch(1.2f);
    const float y = LerpUnclamped(door.bottom, door.frontTop, .46f);
    RaiseOnFlank(sheet, {{rearEnd, y}, {frontEnd, y}, {frontEnd, y + .055f}, {rearEnd, y + .055f}}, .014f, Finish::Plastic);
  }
}

void SideDetails::AddHandle(const DoorFrame& door) {
  const float handleY = door.HeightAt(shape.chromeTrim ? .86f : .78f);  // above the chrome strip
  const float handleStart = door.rear + .06f, handleEnd = door.rear + .20f, handleTop = handleY + .024f;
  RaiseOnFlank(sheet, {{handleStart, handleY}, {handleEnd, handleY}, {handleEnd, handleTop}, {handleStart, handleTop}}, .016f,
      shape.bumper == Bumper::Chrome ? Finish::Chrome : Finish::Plastic);
}

// Darkens the lower part of the flank, from the tail to the bumper's seam, or to the car's front if the nose is dark, too.
void SideDetails::DarkenLowerBody() {
  const Vector2 ahead(shape.isNoseDark ? shell.nose : 0, 0);  // reaches beyond the car's front if the nose is dark, too
  const Vector2 lowerFront = shell.SeamPoint(0) + ahead, upperFront = shell.SeamPoint(shape.darkBelow) + ahead;
  const float behindTail = shell.tail - .2f;
  Tool tool;
  tool.outline = {{behindTail, 0}, lowerFront, upperFront, {behindTail, shape.darkBelow}};
  tool.onlyFinish = Finish::Paint;
  tool.finish = Finish::Plastic;
  tool.minCosine = Tool::anyDirection;
  sheet.Apply(tool);
}

// ---- openings in the flank. Corners are listed from the lower rear one, over the lower and upper front ones, to the upper rear.

static void PressIntake(SheetMetal& sheet, std::vector<Vector2> outline) {
  Tool intake;
  intake.outline = std::move(outline);
  intake.finish = Finish::Grille;
  intake.depth = .045f;
  sheet.Apply(intake);
}

void SideDetails::CutIntake(const DoorFrame& door) {
  const bool isHollowFlank = shape.side == SideLine::Wasp;
  if (isHollowFlank) CutWedge(door);
  else if (shape.midEngine) CutIntakeAheadOfRearWheel(door);
  else CutIntakeBehindFrontWheel(door);
}

void SideDetails::CutIntakeBehindFrontWheel(const DoorFrame& door) {
  const float z = shell.BehindFrontArch(1.10f) - .20f;
  PressIntake(sheet,
      {{z, door.HeightAt(.40f)}, {z + .10f, door.HeightAt(.36f)}, {z + .14f, door.HeightAt(.70f)},
          {z + .02f, door.HeightAt(.74f)}});
}

void SideDetails::CutIntakeAheadOfRearWheel(const DoorFrame& door) {
  const float z = shell.AheadOfRearArch(1.10f) + .06f;
  PressIntake(sheet,
      {{z, door.HeightAt(.34f)}, {z + .15f, door.HeightAt(.30f)}, {z + .25f, door.HeightAt(.62f)},
          {z + .05f, door.HeightAt(.72f)}});
}

// Cuts a wedge into the flank, which grows towards the rear wheel. A blade in the body's colour divides it.
void SideDetails::CutWedge(const DoorFrame& door) {
  const float z = shell.AheadOfRearArch(1.10f) + .06f;
  PressIntake(sheet,
      {{z, door.HeightAt(.16f)}, {z + .16f, door.HeightAt(.12f)}, {z + .80f, door.HeightAt(.50f)}, {z + .10f, door.HeightAt(.70f)},
          {z - .02f, door.HeightAt(.66f)}});
  RaiseOnFlank(sheet,
      {{z + .01f, door.HeightAt(.36f)}, {z + .62f, door.HeightAt(.47f)}, {z + .62f, door.HeightAt(.50f)},
          {z + .01f, door.HeightAt(.46f)}},
      .034f, Finish::Paint);
}

void AddSideDetails(CarShell& shell) { SideDetails(shell).CutSides(); }

}  // namespace content
