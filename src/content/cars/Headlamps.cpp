// Headlamps and the indicators beside them.
//
// Outlines are fractions of the front face: x is 0 in the car's middle and 1 at the flank, y is 0 at the lower edge and 1 at the
// upper edge. Only the right lamps are built, so outlines that begin left of the middle (x < 0) are cut off there. Depths and radii
// are in m; a negative depth raises the outline.
#include <algorithm>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

class Headlamps : public FaceDetails {
 public:
  explicit Headlamps(CarShell& shell) : FaceDetails(shell, Face::Front) {}
  void Build();

 private:
  // Old lamps
  void PressRoundLamp(Vector2 center, float radius);
  void PressSquareLamp();
  void CutSeamsOfCover();
  void BuildPopUpLamp();

  // Modern lamps: lights in a dark housing
  void PressSlantedLamp();
  void PressBlade();
  void PressHook();
  void PressSlit();
  void PressDrop();
  void PressStrip();
  void PressStack();
  void PressHousing(const std::vector<Vector2>& outline, float depth);
  void RaiseLight(const std::vector<Vector2>& outline, float height = .004f);  // height: m above the bottom of the housing
};

}  // namespace

void Headlamps::Build() {
  switch (shape.lamp) {
    case LampStyle::Round: PressRoundLamp({.72f, .66f}, .098f); break;
    case LampStyle::TwinRound:
      PressRoundLamp({.55f, .65f}, .076f);
      PressRoundLamp({.77f, .65f}, .076f);
      break;
    case LampStyle::Square: PressSquareLamp(); break;
    case LampStyle::Hidden: {
      const bool isBehindGrille = shape.bumper != Bumper::None && shape.grille == Grille::Bar;
      if (!isBehindGrille) CutSeamsOfCover();
      break;
    }
    case LampStyle::Raised: BuildPopUpLamp(); break;
    case LampStyle::Slant: PressSlantedLamp(); break;
    case LampStyle::Blade: PressBlade(); break;
    case LampStyle::Hook: PressHook(); break;
    case LampStyle::Slit: PressSlit(); break;
    case LampStyle::Drop: PressDrop(); break;
    case LampStyle::Strip: PressStrip(); break;
    case LampStyle::Stack: PressStack(); break;
  }
}

// ---- old lamps

void Headlamps::PressRoundLamp(Vector2 center, float radius) {
  PressRound(center, radius, Finish::Chrome, -.012f, Finish::Chrome);
  PressRound(center, radius * .86f, Finish::LampLens, .010f, Finish::Chrome);
  PressRound(center, radius * .46f, Finish::LampFront, -.006f, Finish::LampLens);
}

void Headlamps::PressSquareLamp() {
  PressHousing(Rectangle({.56f, .53f}, {.92f, .78f}), .014f);
  Press(Rectangle({.59f, .565f}, {.79f, .745f}), Finish::LampLens, -.006f, Finish::Chrome);
  Press(Rectangle({.64f, .61f}, {.74f, .70f}), Finish::LampFront, 0);
  Press(Rectangle({.82f, .565f}, {.92f, .745f}), Finish::Indicator, -.005f, Finish::LampHousing);
}

// The edges of the boxes of pop-up lamps, as fractions of the car's half width. Covers of hidden lamps have the same inner edge.
static constexpr float innerBoxEdge = .44f, outerBoxEdge = .78f;

// Cuts the seams round the cover of a hidden lamp, which lies ahead of the bonnet.
void Headlamps::CutSeamsOfCover() {
  const float inner = innerBoxEdge * shell.maxHalfWidth;
  const Vector2 innerFront(inner, shell.nose - .22f), innerRear(inner, shell.nose - .44f);  // seen from above
  const Vector2 outerRear(.74f * shell.maxHalfWidth, shell.nose - .46f), outerFront(.72f * shell.maxHalfWidth, shell.nose - .27f);
  sheet.Groove({0, 1, 0}, {innerFront, innerRear, outerRear, outerFront, innerFront}, .008f);
  Press(Rectangle({.50f, .66f}, {.90f, .74f}), Finish::Indicator, .004f);
}

// Builds a box that slopes into the bonnet behind it, with the lamp on its front.
void Headlamps::BuildPopUpLamp() {
  constexpr float length = .30f;  // m
  const float inner = shell.maxHalfWidth * innerBoxEdge, outer = shell.maxHalfWidth * outerBoxEdge;
  const float front = shell.nose - .27f, back = front - length;
  const float frontBottom = shell.DeckHeight(inner, front) - .06f;
  const float frontTop = std::max(shell.DeckHeight(inner, front) + .115f, shell.DeckHeight(inner, back) + .03f);
  const float backBottom = std::min(shell.DeckHeight(inner, back), shell.DeckHeight(outer, back)) - .02f;
  const float backTop = frontTop - .012f;

  Press(Rectangle({.50f, .60f}, {.90f, .68f}), Finish::Indicator, .004f);
  const auto addSide = [&](float x, Vector3 outward) {
    sheet.AddPlate(
        {{x, frontBottom, front}, {x, frontTop, front}, {x, backTop, back}, {x, backBottom, back}}, outward, Finish::Paint);
  };
  sheet.AddPlate({{inner, frontTop, front}, {outer, frontTop, front}, {outer, backTop, back}, {inner, backTop, back}}, Vector3Up,
      Finish::Paint);
  sheet.AddPlate({{inner, backBottom, back}, {outer, backBottom, back}, {outer, backTop, back}, {inner, backTop, back}},
      -Vector3Forward, Finish::Paint);
  addSide(inner, -Vector3Right);
  addSide(outer, Vector3Right);

  // Each layer of the lamp is smaller than the layer behind it. margin: m on each side; z: position along the car
  const auto addLayer = [&](float margin, float z, Finish finish) {
    const Vector2 low(inner + margin, frontBottom + margin), high(outer - margin, frontTop - margin);
    sheet.AddPlate({{low.x, low.y, z}, {high.x, low.y, z}, {high.x, high.y, z}, {low.x, high.y, z}}, Vector3Forward, finish);
  };
  addLayer(0, front, Finish::Paint);
  addLayer(.022f, front + .004f, Finish::LampHousing);
  addLayer(.037f, front + .008f, Finish::LampFront);
}

// ---- modern lamps

void Headlamps::PressHousing(const std::vector<Vector2>& outline, float depth) { Press(outline, Finish::LampHousing, depth); }

void Headlamps::RaiseLight(const std::vector<Vector2>& outline, float height) {
  Press(outline, Finish::LampFront, -height, Finish::LampHousing);
}

void Headlamps::PressSlantedLamp() {
  PressHousing({{.56f, .60f}, {.97f, .68f}, {.99f, .94f}, {.74f, .84f}}, .012f);
  RaiseLight({{.62f, .645f}, {.76f, .67f}, {.80f, .80f}, {.74f, .79f}});
  RaiseLight({{.79f, .68f}, {.92f, .71f}, {.93f, .86f}, {.84f, .82f}});
}

void Headlamps::PressBlade() {
  PressHousing({{.50f, .66f}, {.96f, .74f}, {.98f, .92f}, {.54f, .74f}}, .010f);
  RaiseLight({{.54f, .685f}, {.94f, .765f}, {.95f, .82f}, {.55f, .715f}});
}

// Presses an L of two lights, round a lens.
void Headlamps::PressHook() {
  PressHousing({{.58f, .54f}, {.96f, .60f}, {.985f, .92f}, {.62f, .79f}}, .014f);
  RaiseLight({{.61f, .57f}, {.68f, .58f}, {.71f, .79f}, {.645f, .77f}}, .006f);
  RaiseLight({{.70f, .59f}, {.94f, .63f}, {.95f, .69f}, {.71f, .65f}}, .006f);
  PressRound({.83f, .765f}, .036f, Finish::LampLens, -.004f, Finish::Chrome);
}

void Headlamps::PressSlit() {
  PressHousing({{.46f, .66f}, {.97f, .69f}, {.985f, .88f}, {.50f, .81f}}, .012f);
  for (float x : {.52f, .67f, .82f}) RaiseLight({{x, .715f}, {x + .115f, .725f}, {x + .13f, .81f}, {x + .02f, .79f}});
}

void Headlamps::PressDrop() {
  PressHousing({{.64f, .50f}, {.86f, .53f}, {.985f, .90f}, {.965f, .99f}, {.76f, .85f}}, .010f);
  PressRound({.765f, .645f}, .050f, Finish::LampFront, -.006f, Finish::Chrome);
  PressRound({.865f, .80f}, .042f, Finish::LampFront, -.006f, Finish::Chrome);
}

// Presses a light across the whole face.
void Headlamps::PressStrip() {
  PressHousing({{-.5f, .66f}, {.97f, .70f}, {.98f, .86f}, {-.5f, .78f}}, .010f);
  RaiseLight({{-.5f, .70f}, {.95f, .745f}, {.955f, .80f}, {-.5f, .75f}});
}

// Presses three lights above each other. The stack leans outwards.
void Headlamps::PressStack() {
  PressHousing({{.70f, .40f}, {.88f, .44f}, {.985f, .95f}, {.80f, .88f}}, .012f);
  for (float y : {.47f, .61f, .75f}) {
    const float x = .735f + (y - .47f) * .26f;
    RaiseLight({{x, y}, {x + .13f, y + .02f}, {x + .155f, y + .11f}, {x + .02f, y + .085f}});
  }
}

void AddHeadlamps(CarShell& shell) { Headlamps(shell).Build(); }

}  // namespace content
