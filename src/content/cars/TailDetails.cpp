// The details of the rear face: lamps and diffuser; LicencePlate.cpp adds the plate. Outlines are in the coordinates of
// FaceDetails: x is 0 in the car's middle and 1 at the flank, y is 0 at the lower edge and 1 at the upper one. Outlines that begin
// left of the middle (x < 0) are cut off there, since the left half is a mirror image. Corners are listed from the lower inner one,
// over the outer side, to the upper inner one. Sizes are chosen by their look.
#include <algorithm>
#include <cmath>
#include "content/cars/CarDetails.h"

namespace content {
namespace {

class TailDetails : public FaceDetails {
 public:
  explicit TailDetails(CarShell& shell) : FaceDetails(shell, Face::Rear) {}
  void Build();

 private:
  using Polygon = std::vector<Vector2>;

  // ---- lamps: red glass over a dark housing, with lit areas
  void BuildLamps();
  void BuildBlocks();
  void BuildBar();
  void BuildBlades();
  void BuildTowers();
  void BuildTriple();
  void BuildCorners();
  void PressHousing(const Polygon& outline, float depth) { Press(outline, Finish::LampHousing, depth); }
  void RaiseGlass(const Polygon& outline) { Press(outline, Finish::LampRed, -.006f, Finish::LampRed); }
  void PressLight(const Polygon& outline) { Press(outline, Finish::LampRear, .004f, Finish::LampRed); }

  // ---- round lamps: a ring of light round red glass, with a light in its middle
  struct Disc {
    float radius;  // m
    float depth;   // m; negative: raised
  };
  struct RoundLamp {  // from the outside to the middle
    Disc housing, ring, glass, core;
  };
  void BuildRounds();
  void BuildRings();
  void PressRoundLamp(Vector2 center, const RoundLamp& lamp);

  // ---- the diffuser below the bumper
  void BuildDiffuser();
  struct FinSize {
    float bottom, top;  // heights
    float depth;        // m by which the fin's foot stands out
  };
  void AddFin(float x, const FinSize& size);
};

}  // namespace

void TailDetails::Build() {
  if (shape.darkTail) {  // a panel round lamps and plate
    const Finish edge = shape.chromeTrim ? Finish::Chrome : Finish::Paint;
    Press({{-.93f, .44f}, {.93f, .44f}, {.95f, .90f}, {-.95f, .90f}}, Finish::Grille, .025f, edge);
  }
  BuildLamps();
  PressPlate(shell);
  BuildDiffuser();

  const float front = shell.tail + .30f;  // z; from here on backwards, everything belongs to the rear bumper
  const float behindCar = shell.tail - .2f, aboveCar = 2;
  AssignPart(CarPart::Rear, Rectangle({behindCar, 0}, {front, aboveCar}));
}

// ---- lamps

void TailDetails::BuildLamps() {
  switch (shape.tail) {
    case Tail::Rounds: return BuildRounds();
    case Tail::Rings: return BuildRings();
    case Tail::Blocks: return BuildBlocks();
    case Tail::Bar: return BuildBar();
    case Tail::Blades: return BuildBlades();
    case Tail::Towers: return BuildTowers();
    case Tail::Triple: return BuildTriple();
    case Tail::Corners: return BuildCorners();
  }
}

// Builds two lit blocks, with an indicator and a reversing lamp beside them.
void TailDetails::BuildBlocks() {
  PressHousing(Rectangle({.50f, .58f}, {.97f, .86f}), .012f);
  RaiseGlass(Rectangle({.655f, .605f}, {.955f, .86f}));
  PressLight(Rectangle({.68f, .75f}, {.93f, .825f}));
  PressLight(Rectangle({.68f, .63f}, {.93f, .70f}));
  Press(Rectangle({.53f, .73f}, {.63f, .83f}), Finish::Indicator, 0);
  Press(Rectangle({.53f, .61f}, {.63f, .70f}), Finish::LampLens, 0);
}

// Builds one light across the whole tail.
void TailDetails::BuildBar() {
  PressHousing(Rectangle({-.95f, .64f}, {.95f, .86f}), .016f);
  RaiseGlass(Rectangle({-.93f, .68f}, {.93f, .86f}));
  PressLight(Rectangle({-.90f, .73f}, {.90f, .80f}));
}

// Builds a narrow light that slants inwards.
void TailDetails::BuildBlades() {
  PressHousing({{.40f, .70f}, {.97f, .62f}, {.99f, .88f}, {.44f, .84f}}, .012f);
  RaiseGlass({{.43f, .73f}, {.97f, .665f}, {.985f, .88f}, {.45f, .84f}});
  PressLight({{.46f, .765f}, {.955f, .745f}, {.965f, .825f}, {.49f, .80f}});
}

// Builds two lights above each other, at the car's corner.
void TailDetails::BuildTowers() {
  PressHousing({{.765f, .47f}, {.99f, .45f}, {.99f, .93f}, {.785f, .91f}}, .010f);
  RaiseGlass({{.785f, .495f}, {.975f, .475f}, {.98f, .93f}, {.80f, .91f}});
  PressLight({{.815f, .70f}, {.95f, .695f}, {.95f, .87f}, {.825f, .86f}});
  PressLight({{.81f, .53f}, {.95f, .52f}, {.95f, .60f}, {.812f, .60f}});
}

// Builds three upright bars.
void TailDetails::BuildTriple() {
  PressHousing(Rectangle({.40f, .58f}, {.95f, .87f}), .014f);
  for (float x : {.43f, .605f, .78f}) {
    RaiseGlass(Rectangle({x, .61f}, {x + .14f, .84f}));
    PressLight(Rectangle({x + .03f, .64f}, {x + .11f, .81f}));
  }
}

// Builds an L-shaped light.
void TailDetails::BuildCorners() {
  PressHousing({{.60f, .58f}, {.97f, .56f}, {.98f, .90f}, {.64f, .86f}}, .012f);
  RaiseGlass({{.63f, .61f}, {.965f, .595f}, {.975f, .90f}, {.65f, .86f}});
  PressLight({{.66f, .76f}, {.95f, .78f}, {.95f, .85f}, {.67f, .815f}});
  PressLight({{.645f, .625f}, {.71f, .62f}, {.72f, .745f}, {.66f, .745f}});
}

// Builds two round lamps on each side.
void TailDetails::BuildRounds() {
  const RoundLamp lamp{.housing = {.082f, .006f}, .ring = {.068f, -.012f}, .glass = {.050f, .004f}, .core = {.024f, -.004f}};
  for (float x : {.52f, .78f}) PressRoundLamp({x, .72f}, lamp);
}

// Builds a small and a large lamp on each side. They are deeper than other round lamps, and have a wider ring of light.
void TailDetails::BuildRings() {
  const auto lampOfRadius = [](float r) {
    return RoundLamp{.housing = {r, .008f}, .ring = {r * .86f, -.014f}, .glass = {r * .62f, .006f}, .core = {r * .26f, -.004f}};
  };
  PressRoundLamp({.50f, .70f}, lampOfRadius(.064f));
  PressRoundLamp({.78f, .70f}, lampOfRadius(.094f));
}

void TailDetails::PressRoundLamp(Vector2 center, const RoundLamp& lamp) {
  PressRound(center, lamp.housing.radius, Finish::LampHousing, lamp.housing.depth);
  PressRound(center, lamp.ring.radius, Finish::LampRear, lamp.ring.depth, Finish::LampHousing);
  PressRound(center, lamp.glass.radius, Finish::LampRed, lamp.glass.depth, Finish::LampRed);
  PressRound(center, lamp.core.radius, Finish::LampRear, lamp.core.depth, Finish::LampRed);
}

// ---- the diffuser

static float DiffuserTop(Diffuser diffuser) {
  switch (diffuser) {
    case Diffuser::Strip: return .20f;
    case Diffuser::Fins: return .30f;
    case Diffuser::Deep: return .37f;
  }
  return 0;
}

// Builds a dark panel below the bumper, and fins that stand out a little along its foot and leave room for the exhausts.
void TailDetails::BuildDiffuser() {
  const float panelTop = DiffuserTop(shape.diffuser);
  const float belowCar = -.1f;
  Press({{-.78f, belowCar}, {.78f, belowCar}, {.68f, panelTop}, {-.68f, panelTop}}, Finish::Plastic, .03f);
  if (shape.diffuser == Diffuser::Strip) return;

  const bool isDeep = shape.diffuser == Diffuser::Deep;
  const float bottom = shell.BottomHeight(shell.tail) - .01f;
  const FinSize size{.bottom = bottom, .top = bottom + (isDeep ? .20f : .14f), .depth = isDeep ? .055f : .035f};
  // Positions of the fins, relative to the car's half width. Exhausts stand in the middle, or between the second and the third fin.
  const bool hasMiddleExhaust = shape.exhausts == ExhaustLayout::Middle;
  for (float fraction : hasMiddleExhaust ? std::array{.24f, .42f, .60f} : std::array{.12f, .28f, .66f})
    AddFin(fraction * shell.maxHalfWidth, size);
}

// Adds an upright fin: two sides, and the edge between them, which curves back to the tail.
void TailDetails::AddFin(float x, const FinSize& size) {
  const float front = shell.tail + .3f;  // hidden in the car
  std::vector<Vector3> edge;
  for (float heightFraction : {0.f, .25f, .6f, 1.f}) {
    const float y = LerpUnclamped(size.bottom, size.top, heightFraction);
    const float tailZ = shell.FlankPoint(shell.outline.size() - 1, y).z;
    edge.push_back({x, y, tailZ - size.depth * (1 - heightFraction * heightFraction)});
  }

  const Vector3 halfThickness(.008f, 0, 0);
  for (Vector3 side : {-halfThickness, halfThickness}) {
    std::vector<Vector3> corners{Vector3(x, size.bottom, front) + side};
    for (Vector3 point : edge) corners.push_back(point + side);
    corners.push_back(Vector3(x, size.top, front) + side);
    sheet.AddPlate(corners, side, Finish::Carbon, CarPart::Rear);
  }
  for (size_t i = 0; i + 1 < edge.size(); i++) {
    const Vector3 low = edge[i];
    const Vector3 high = edge[i + 1];
    sheet.AddPlate({low - halfThickness, low + halfThickness, high + halfThickness, high - halfThickness}, -Vector3Forward,
        Finish::Carbon, CarPart::Rear);
  }
}

void AddTailDetails(CarShell& shell) { TailDetails(shell).Build(); }

}  // namespace content
