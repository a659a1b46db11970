// The bumpers of old cars: bars that stand in front of the nose and behind the tail.
#include <algorithm>
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {

// Returns a cross-section of the bar at a point of the car's outline. low, high: heights of the bar
static std::vector<Vector3> BumperSection(const CarShell& shell, size_t i, float low, float high) {
  const auto pointAt = [&](float distance, float y) {  // distance: m from the outline
    // The bar lies closer to the flanks than to the face.
    const Vector2 p = shell.InsetOutline(i, {.side = -distance * .8f, .front = -distance, .rear = -distance});
    return Vector3(p.x, y, p.y);
  };
  constexpr float sunkIn = .03f, bevel = .035f, face = .052f;  // m from the outline
  const float height = high - low;
  return {
      pointAt(-sunkIn, high),  // the upper edge, within the car's skin
      pointAt(bevel, high),
      pointAt(face, high - height * .22f),
      pointAt(face, low + height * .3f),
      pointAt(bevel, low),
      pointAt(-sunkIn, low),
  };
}

static void AddBumper(CarShell& shell, Face face) {
  constexpr float reach = .34f;  // distance in m from the end of the car to the end of the bumper
  const bool isRear = face == Face::Rear;
  const float end = isRear ? shell.tail : shell.nose;
  const float heightOnFace = isRear ? .22f : .24f;  // fraction of the face's height, below the plate or the grille
  const float low = LerpUnclamped(shell.BottomHeight(end), shell.DeckHeight(0, end), heightOnFace);
  const float high = low + shell.shape.bumperHeight;

  SheetMetal::Lines sections;
  for (size_t i = 0; i < shell.outline.size(); i++)  // from the nose to the tail
    if (std::abs(shell.outline[i].y - end) <= reach) sections.push_back(BumperSection(shell, i, low, high));
  const Finish finish = shell.shape.bumper == Bumper::Chrome ? Finish::Chrome : Finish::Plastic;
  shell.sheet.AddLoft(sections, finish, isRear ? CarPart::Rear : CarPart::Front);
}

void AddBumpers(CarShell& shell) {
  if (shell.shape.bumper == Bumper::None) return;
  AddBumper(shell, Face::Front);
  AddBumper(shell, Face::Rear);
}

}  // namespace content
