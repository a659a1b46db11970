// The interior, which shows in wrecks with burst windows and swinging doors: walls that face inwards, and seats.
#include <algorithm>
#include "content/cars/CarDetails.h"

namespace content {

void AddInterior(CarShell& shell) {
  const CarShape& shape = shell.shape;
  SheetMetal& sheet = shell.sheet;
  std::vector<std::vector<Vector3>> rings;
  for (float fraction : {0.f, .33f, .66f, 1.f}) {
    const float back = std::max(shape.deckStart + .10f, shell.tail + .28f);  // ahead of the bumper's foot
    const float lowerZ = LerpUnclamped(shape.cowl - .06f, back, fraction);
    const float upperZ = LerpUnclamped(shape.header - .05f, shape.roofEnd + .05f, fraction);
    const float bottom = shell.BottomHeight(lowerZ) + .05f, shoulder = shell.shoulderHeight(lowerZ) - .04f;
    const float top = shape.height - .09f - shape.roofDrop * fraction;
    const float lowerX = shell.HalfWidth(lowerZ) - .17f - shape.cabinTaper * fraction;
    const float upperX = shape.roofHalfWidth - .06f - shape.cabinTaper * fraction;
    rings.push_back(
        {{0, bottom, lowerZ}, {lowerX, bottom, lowerZ}, {lowerX, shoulder, lowerZ}, {upperX, top, upperZ}, {0, top, upperZ}});
  }
  sheet.AddLoft(rings, Finish::Plastic);
  sheet.AddPlate(rings.front(), {0, 0, -1}, Finish::Plastic);
  sheet.AddPlate(rings.back(), {0, 0, 1}, Finish::Plastic);

  const float seat = LerpUnclamped(shape.header, shape.roofEnd, .45f);
  sheet.AddBlock({.37f, shell.BottomHeight(seat) + .42f, seat}, {.46f, .66f, .15f}, .04f, Finish::Grille);
}

}  // namespace content
