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
  };
  DoorFrame MeasureDoor() const;
  void CutDoor(const DoorFrame& door);
  void AddTrim(const DoorFrame& door);
  void DarkenLowerBody();
  void CutSeam();
  void CutIntake(float bottom, float top);
};

}  // namespace

static void RaiseOnFlank(SheetMetal& sheet, std::vector<Vector2> outline, float height, Finish finish) {  // height: m
  Tool tool;
  tool.outline = std::move(outline);
  tool.depth = -height;
  tool.finish = finish;
  tool.wallFinish = finish;
  sheet.Apply(tool);
}

// The groove is cut from the side: it narrows towards the nose, so that its width on the metal stays the same.
void SideDetails::CutSeam() {
  constexpr int segments = 5;
  const float low = shape.chin, high = shell.SeamTopHeight();
  for (int i = 0; i < segments; i++) {
    const Vector2 from = shell.SeamPoint(LerpUnclamped(low, high, float(i) / segments));
    const Vector2 to = shell.SeamPoint(LerpUnclamped(low, high, float(i + 1) / segments));
    const Vector2 middle = (from + to) / 2.f;
    const float slope = (shell.FlankX(middle.x - .03f, middle.y) - shell.FlankX(middle.x + .03f, middle.y)) / .06f;
    sheet.Groove({1, 0, 0}, {from, to}, seamWidth / std::sqrt(1 + slope * slope));
  }
}

SideDetails::DoorFrame SideDetails::MeasureDoor() const {
  DoorFrame door;
  const float behindWheel = shell.frontAxle - shape.wheelRadius * 1.1f - 0.05f;
  door.front = std::min(shape.cowl - 0.10f, behindWheel - 0.02f);
  door.rear = std::max(shape.roofEnd + 0.14f, shell.rearAxle + shell.rearRadius * 0.78f);
  door.bottom = shape.sill + 0.10f;
  door.frontTop = shell.shoulderHeight(door.front) + 0.02f;
  door.rearTop = shell.shoulderHeight(door.rear) + 0.02f;
  return door;
}

void SideDetails::CutSides() {
  const DoorFrame door = MeasureDoor();
  if (shape.cargo != Cargo::Casemate) CutDoor(door);  // a casemate has its doors at the back

  // The door's seam, with rounded lower corners
  const auto& [front, rear, bottom, frontTop, rearTop] = door;
  sheet.Groove({1, 0, 0},
      {{front - 0.02f, frontTop}, {front, LerpUnclamped(bottom, frontTop, .6f)}, {front, bottom + 0.05f}, {front - 0.05f, bottom},
          {rear + 0.10f, bottom}, {rear, bottom + 0.12f}, {rear, rearTop}},
      seamWidth);
  AddTrim(door);
  if (shape.sideIntake) CutIntake(bottom, rearTop);
  if (shape.darkBelow > 0) DarkenLowerBody();

  // Seams between the bumpers and the flanks
  CutSeam();
  sheet.Groove({1, 0, 0}, {{shell.tail + 0.30f, 0}, {shell.tail + 0.30f, 2}}, seamWidth);
}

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
  shell.AddMarker("doorHinge", CarPart::DoorR, {shell.HalfWidth(front) - 0.03f, LerpUnclamped(bottom, frontTop, 0.5f), front});
}

// Strips along the flank, and the door's handle.
void SideDetails::AddTrim(const DoorFrame& door) {
  if (shape.chromeTrim) {
    const float frontEnd = shell.nose - 0.30f, rearEnd = shell.tail + shape.tailCurveLength * .45f;
    const float y = LerpUnclamped(door.bottom, door.frontTop, .73f);
    RaiseOnFlank(sheet, {{rearEnd, y}, {frontEnd, y}, {frontEnd, y + 0.032f}, {rearEnd, y + 0.040f}}, 0.008f, Finish::Chrome);
  }
  if (shape.rubbingStrip) {
    const float frontEnd = shell.frontAxle - shape.wheelRadius * 1.2f, rearEnd = shell.rearAxle + shell.rearRadius * 1.2f;
    const float y = LerpUnclamped(door.bottom, door.frontTop, .46f);
    RaiseOnFlank(sheet, {{rearEnd, y}, {frontEnd, y}, {frontEnd, y + .055f}, {rearEnd, y + .055f}}, .014f, Finish::Plastic);
  }
  const float handleY = LerpUnclamped(door.bottom, door.rearTop, shape.chromeTrim ? .86f : .78f);
  const float handleStart = door.rear + 0.06f, handleEnd = door.rear + 0.20f, handleTop = handleY + 0.024f;
  RaiseOnFlank(sheet, {{handleStart, handleY}, {handleEnd, handleY}, {handleEnd, handleTop}, {handleStart, handleTop}}, 0.016f,
      shape.bumper == Bumper::Chrome ? Finish::Chrome : Finish::Plastic);
}

void SideDetails::DarkenLowerBody() {
  const Vector2 ahead(shape.isNoseDark ? shell.nose : 0, 0);
  Tool tool;
  tool.outline = {{shell.tail - .2f, 0}, shell.SeamPoint(0) + ahead, shell.SeamPoint(shape.darkBelow) + ahead,
      {shell.tail - .2f, shape.darkBelow}};
  tool.onlyFinish = Finish::Paint;
  tool.finish = Finish::Plastic;
  tool.minCosine = Tool::anyDirection;
  sheet.Apply(tool);
}

// An opening in the flank, ahead of the rear wheel; or behind the front wheel if the engine sits in front.
void SideDetails::CutIntake(float bottom, float top) {
  const auto heightAt = [&](float fraction) { return LerpUnclamped(bottom, top, fraction); };
  Tool intake;
  intake.finish = Finish::Grille;
  intake.depth = 0.045f;

  const bool isHollowFlank = shape.side == SideLine::Wasp;
  if (!isHollowFlank && !shape.midEngine) {
    const float z = shell.frontAxle - shape.wheelRadius * 1.10f - 0.20f;
    intake.outline = {{z, heightAt(.40f)}, {z + 0.10f, heightAt(.36f)}, {z + 0.14f, heightAt(.70f)}, {z + 0.02f, heightAt(.74f)}};
    sheet.Apply(intake);
    return;
  }

  const float z = shell.rearAxle + shell.rearRadius * 1.10f + 0.06f;
  if (!isHollowFlank) {
    intake.outline = {{z, heightAt(.34f)}, {z + 0.15f, heightAt(.30f)}, {z + 0.25f, heightAt(.62f)}, {z + 0.05f, heightAt(.72f)}};
    sheet.Apply(intake);
    return;
  }

  // A wedge that grows towards the wheel, divided by a blade in the body's colour.
  intake.outline = {{z, heightAt(.16f)}, {z + 0.16f, heightAt(.12f)}, {z + 0.80f, heightAt(.50f)}, {z + 0.10f, heightAt(.70f)},
      {z - 0.02f, heightAt(.66f)}};
  sheet.Apply(intake);
  RaiseOnFlank(sheet,
      {{z + 0.01f, heightAt(.36f)}, {z + 0.62f, heightAt(.47f)}, {z + 0.62f, heightAt(.50f)}, {z + 0.01f, heightAt(.46f)}}, 0.034f,
      Finish::Paint);
}

void AddSideDetails(CarShell& shell) { SideDetails(shell).CutSides(); }

}  // namespace content
