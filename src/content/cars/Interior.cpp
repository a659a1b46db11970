// The interior, which shows in wrecks with burst windows and swinging doors: walls that face inwards, and a seat.
// SheetMetal::Mirror adds the left half with the other seat.
#include <algorithm>
#include "content/cars/CarDetails.h"

namespace content {

// Returns a cross-section of the interior, from the middle of its floor over the right side to the middle of its ceiling. It leans
// like the windscreen and the rear glass. fraction: 0 at the windscreen, 1 at the rear glass
static std::vector<Vector3> InteriorSection(const CarShell& shell, float fraction) {
  // Distances in m from the skin to the interior. The distance at the flanks is larger, since flanks lean inwards by up to 13 cm.
  constexpr float behindFlank = .17f, belowShoulder = .04f, behindWindow = .06f, belowRoof = .09f, aboveFloor = .05f;
  const CarShape& shape = shell.shape;
  const float back = std::max(shape.deckStart + .10f, shell.tail + .28f);  // ahead of the bumper's foot
  const float lowerZ = LerpUnclamped(shape.cowl - .06f, back, fraction);
  const float upperZ = LerpUnclamped(shape.header - .05f, shape.roofEnd + .05f, fraction);

  const float bottom = shell.BottomHeight(lowerZ) + aboveFloor;
  const float shoulder = shell.shoulderHeight(lowerZ) - belowShoulder;
  const float top = shape.height - belowRoof - shape.roofDrop * fraction;

  const float lowerX = shell.HalfWidth(lowerZ) - behindFlank - shape.cabinTaper * fraction;
  const float upperX = shape.roofHalfWidth - behindWindow - shape.cabinTaper * fraction;
  return {
      {0, bottom, lowerZ},
      {lowerX, bottom, lowerZ},
      {lowerX, shoulder, lowerZ},
      {upperX, top, upperZ},
      {0, top, upperZ},
  };
}

static void AddSeat(CarShell& shell) {
  const float z = LerpUnclamped(shell.shape.header, shell.shape.roofEnd, .45f);
  const Vector3 middle(.37f, shell.BottomHeight(z) + .42f, z), size(.46f, .66f, .15f);
  shell.sheet.AddBlock(middle, size, /*bevel=*/.04f, Finish::Grille);
}

void AddInterior(CarShell& shell) {
  SheetMetal::Lines sections;
  for (float fraction : {0.f, .33f, .66f, 1.f}) sections.push_back(InteriorSection(shell, fraction));
  shell.sheet.AddLoft(sections, Finish::Plastic);
  shell.sheet.AddPlate(sections.front(), -Vector3Forward, Finish::Plastic);
  shell.sheet.AddPlate(sections.back(), Vector3Forward, Finish::Plastic);
  AddSeat(shell);
}

}  // namespace content
