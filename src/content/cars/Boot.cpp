// The boot's seams, or the open bed of a pickup. Only the car's right half is built; SheetMetal::Mirror adds the left half.
#include <algorithm>
#include "content/cars/CarDetails.h"

namespace content {

// The player sees these seams most of the time, so they are wide enough to show as unbroken lines.
static void CutBootSeams(CarShell& shell) {
  const float front = shell.shape.deckStart - .06f, rear = shell.tail + .17f;  // z
  constexpr float minLength = .3f;                                             // m
  if (front - rear < minLength) return;

  const float halfWidth = shell.HalfWidth(rear) * .74f;
  const Vector2 frontCorner(halfWidth * .97f, front), rearCorner(halfWidth, rear + .13f);  // x and z
  const Vector2 roundCorner(halfWidth - .05f, rear + .09f);
  shell.sheet.Groove({0, 1, 0}, {frontCorner, rearCorner}, /*width=*/.02f);
  shell.sheet.Groove({0, 1, 0}, {rearCorner, roundCorner, {halfWidth * .5f, rear + .06f}, {0, rear + .05f}}, /*width=*/.03f);
}

// Adds a box round the part of the rear wheel that reaches up into the bed.
static void AddWheelBox(CarShell& shell, float bedHalfWidth, float bedDepth) {
  const float archRadius = shell.rearRadius * CarShell::archScale + .03f;
  const float floor = shell.DeckHeight(bedHalfWidth, shell.rearAxle) - bedDepth, top = shell.rearRadius + archRadius;
  const float height = top - floor;
  if (height <= 0) return;

  const float innerX = shell.maxHalfWidth - shell.shape.tyreWidth - .08f;
  const Vector3 middle((innerX + bedHalfWidth) / 2 + .02f, floor + height / 2, shell.rearAxle);
  const Vector3 size(bedHalfWidth - innerX + .04f, height, 2 * archRadius);
  shell.sheet.AddBlock(middle, size, /*bevel=*/std::min(.04f, height / 2), Finish::Plastic);
}

static void PressBed(CarShell& shell) {
  const float rear = shell.tail + .12f, front = std::min(rear + shell.shape.bed, shell.shape.deckStart - .06f);  // z
  const float halfWidth = shell.maxHalfWidth * .80f;
  Tool bed;
  bed.axis = {0, 1, 0};
  bed.outline = Rectangle({-halfWidth, rear}, {halfWidth, front});
  bed.depth = .42f;
  bed.finish = Finish::Plastic;
  bed.wallFinish = Finish::Plastic;
  shell.sheet.Apply(bed);
  AddWheelBox(shell, halfWidth, bed.depth);
}

void AddBoot(CarShell& shell) {
  if (shell.shape.bed > 0) PressBed(shell);
  else if (shell.shape.cargo == Cargo::None) CutBootSeams(shell);
}

}  // namespace content
