// The exhaust pipes below the tail.
#include <algorithm>
#include "content/cars/CarDetails.h"

namespace content {

// Adds the right pipe. SheetMetal::Mirror adds the left one. x: position of its middle
static void AddExhaust(CarShell& shell, float x, float radius) {
  constexpr float length = .12f;              // m
  constexpr float maxUnliftedRadius = .042f;  // m; wider pipes are set higher, so that they don't stand out below the bumper
  const float y = shell.BottomHeight(shell.tail) + .048f + (radius - maxUnliftedRadius) * .7f;

  size_t column = shell.outline.size() - 1;  // the column of the tail's skin through which the pipe leads
  while (column > 0 && shell.outline[column].x < x) column--;
  const float z = std::min(shell.tail + .065f, shell.FlankPoint(column, y).z);  // sticks out even if the tail stands upright

  const Vector3 opening(x, y, z);
  shell.sheet.AddPipe(opening, radius, length, CarPart::Rear);
  shell.AddMarker("exhaust", CarPart::Rear, opening);
}

void AddExhausts(CarShell& shell) {
  // Positions of the pipes, as fractions of half the car's width
  constexpr float inMiddle = .07f, atSide = .52f, besideOuterPipe = atSide - .12f;
  constexpr float radius = .05f, largeRadius = .068f;  // m
  const auto add = [&](float widthFraction, float pipeRadius) {
    AddExhaust(shell, shell.maxHalfWidth * widthFraction, pipeRadius);
  };
  switch (shell.shape.exhausts) {
    case ExhaustLayout::Twin: add(atSide, radius); break;
    case ExhaustLayout::Quad:
      add(atSide, radius);
      add(besideOuterPipe, radius);
      break;
    case ExhaustLayout::Middle: add(inMiddle, radius); break;
    case ExhaustLayout::Large: add(atSide, largeRadius); break;
  }
}

}  // namespace content
