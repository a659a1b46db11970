// The interior, which shows in wrecks with burst windows and swinging doors: walls that face inwards, and a seat.
// SheetMetal::Mirror adds the left half with the other seat.
#include <algorithm>
#include "content/cars/CarDetails.h"

namespace content {

void AddInterior(CarShell& shell) {
  const CarShape& shape = shell.shape;
  SheetMetal& sheet = shell.sheet;
  // Distances in m from the skin to the interior. The distance at the flanks is larger, since flanks lean inwards by up to 13 cm.
  constexpr float behindFlank = .17f, belowShoulder = .04f, behindWindow = .06f, belowRoof = .09f, aboveFloor = .05f;
  const float back = std::max(shape.deckStart + .10f, shell.tail + .28f);  // ahead of the bumper's foot
  std::vector<std::vector<Vector3>> rings;
  for (float fraction : {0.f, .33f, .66f, 1.f}) {  // from the windscreen to the rear glass
    const float lowerZ = LerpUnclamped(shape.cowl - .06f, back, fraction);
    const float upperZ = LerpUnclamped(shape.header - .05f, shape.roofEnd + .05f, fraction);
    const float bottom = shell.BottomHeight(lowerZ) + aboveFloor, shoulder = shell.shoulderHeight(lowerZ) - belowShoulder;
    const float top = shape.height - belowRoof - shape.roofDrop * fraction;
    const float lowerX = shell.HalfWidth(lowerZ) - behindFlank - shape.cabinTaper * fraction;
    const float upperX = shape.roofHalfWidth - behindWindow - shape.cabinTaper * fraction;
    rings.push_back(
        {{0, bottom, lowerZ}, {lowerX, bottom, lowerZ}, {lowerX, shoulder, lowerZ}, {upperX, top, upperZ}, {0, top, upperZ}});
  }
  sheet.AddLoft(rings, Finish::Plastic);
  sheet.AddPlate(rings.front(), {0, 0, -1}, Finish::Plastic);
  sheet.AddPlate(rings.back(), {0, 0, 1}, Finish::Plastic);

  // The seat's back
  const float seatZ = LerpUnclamped(shape.header, shape.roofEnd, .45f);
  const Vector3 seatSize(.46f, .66f, .15f);
  sheet.AddBlock({.37f, shell.BottomHeight(seatZ) + .42f, seatZ}, seatSize, .04f, Finish::Grille);
}

}  // namespace content
