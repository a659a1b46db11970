// Tanks: a hull between two moving tracks (TankTracks.cpp), with or without a fixed turret. The sheet is the right half of the
// tank; SheetMetal::Mirror adds the left one. Lengths are in m, and were chosen for the look of the tanks.
#include "content/cars/Tanks.h"
#include "content/LinearColor.h"
#include "content/PathParts.h"
#include "content/cars/CarShape.h"
#include "content/cars/CarTraits.h"
#include "content/cars/SheetMetal.h"
#include "content/cars/TankTracks.h"
#include "engine/core/Text.h"

namespace content {
namespace {

enum class FixedTurret { None, Cannon, Rockets };  // without one, the game adds a moving turret at the marker "turret"

// An edge that runs across the hull.
struct HullEdge {
  float y, z;
};

class TankBuilder {
 public:
  Car Build(FixedTurret turret);

 private:
  // The hull, seen from the right:
  //
  //     deckEnd ________________ slopeTop
  //            |                \.
  //            |                 \ nose
  //            |                 /
  //            \________________/
  //       floorBack          floorFront
  //
  static constexpr HullEdge nose{.66f, 2.95f};
  static constexpr HullEdge slopeTop{1.34f, 1.9f};
  static constexpr HullEdge deckEnd{slopeTop.y + .03f, -2.85f};
  static constexpr HullEdge floorBack{.36f, -2.5f};
  static constexpr HullEdge floorFront{.36f, 2.35f};
  static constexpr float deckY = slopeTop.y;

  static constexpr float hullX = tankTracks::innerX;           // the hull's sides stand between the tracks
  static constexpr float guardX = tankTracks::outerX + .065f;  // the deck and the guards also cover the tracks

  // Ends of the lamps and exhausts, where their light and smoke begin
  static constexpr Vector3 frontLamp{.62f, 1.08f, 2.5f};
  static constexpr Vector3 rearLamp{.7f, 1.05f, deckEnd.z - .06f};
  static constexpr Vector3 exhaust{.3f, .98f, deckEnd.z - .26f};

  void AddHull();
  void AddFloor();
  void AddTrackGuard();
  void AddHullFittings();
  void AddTurret(FixedTurret turret);
  void AddWheels(Car& tank) const;
  void AddMarkers(Car& tank) const;

  // Adds a face between two edges, from innerX to outerX.
  void AddStrip(HullEdge a, HullEdge b, float innerX, float outerX, Vector3 outward, Finish finish = Finish::Paint);
  // Adds a round bar. end: finish of the end at `to`; by default a dark opening, as of a barrel
  void AddRod(Vector3 from, Vector3 to, float radius, Finish finish, Finish end = Finish::Gap);

  SheetMetal sheet;
};

}  // namespace

Car TankBuilder::Build(FixedTurret turret) {
  AddHull();
  if (turret != FixedTurret::None) AddTurret(turret);
  sheet.Mirror();

  Car tank = CarFromSheet(sheet);
  for (tankTracks::Side side : {tankTracks::Side::Left, tankTracks::Side::Right}) tank.tracks.push_back(tankTracks::Make(side));
  AddWheels(tank);
  AddMarkers(tank);
  if (turret == FixedTurret::None) tank.markers.push_back({"turret", CarPart::Body, {0, deckY + .02f, -.2f}});
  tank.rimFamily = RimFamily::SteelDisc;
  tank.paint = LinearToSrgb(paints::olive);
  tank.rimPaint = LinearToSrgb({.06f, .07f, .045f});
  return tank;
}

void TankBuilder::AddWheels(Car& tank) const {
  constexpr float axles[] = {1.75f, -1.75f, .9f, 0, -.9f};  // z, in the order of Car::wheels: front, rear, and those between them
  constexpr float radius = .43f;
  constexpr float width = .36f;
  for (float z : axles)
    for (float side : {-1.f, 1.f}) {
      const float x = side * (tankTracks::innerX + tankTracks::outerX) / 2;
      tank.wheels.push_back({.center = {x, radius, z}, .radius = radius, .width = width});
    }
}

void TankBuilder::AddMarkers(Car& tank) const {
  for (const std::string side : {"R", "L"}) {
    const Vector3 mirror(side == "L" ? -1 : 1, 1, 1);
    tank.markers.push_back({"lampFront" + side, CarPart::Front, frontLamp * mirror});
    tank.markers.push_back({"lampRear" + side, CarPart::Rear, rearLamp * mirror});
    tank.markers.push_back({"exhaust" + side, CarPart::Rear, exhaust * mirror});
  }
}

// ---- hull

void TankBuilder::AddHull() {
  AddStrip(nose, slopeTop, 0, hullX, {0, 1, 1});
  AddStrip(nose, floorFront, 0, hullX, {0, -1, 1});
  AddFloor();
  AddStrip(slopeTop, deckEnd, 0, guardX, Vector3Up);
  AddStrip(deckEnd, floorBack, 0, hullX, -Vector3Forward);

  // The side below the slope: two triangles are enough, since the track hides the rest.
  const Vector3 foot(hullX, nose.y, nose.z);
  const Vector3 top(hullX, slopeTop.y, slopeTop.z);
  for (float z : {floorFront.z, 0.f}) sheet.AddPlate({foot, top, {hullX, floorFront.y, z}}, Vector3Right, Finish::Paint);

  AddTrackGuard();
  AddHullFittings();
}

void TankBuilder::AddFloor() {
  constexpr int ribs = 5;
  const size_t first = sheet.triangles.size();
  AddStrip(floorFront, floorBack, 0, hullX, -Vector3Up, Finish::Plastic);
  for (int i = 0; i < ribs; ++i)
    sheet.AddBlock({hullX / 2, .35f, 1.8f - .9f * float(i)}, {hullX, .08f, .16f}, .02f, Finish::Grille);
  // The floor lies on a layer of its own, see IsLitFloor in CarPieces.cpp.
  for (size_t i = first; i < sheet.triangles.size(); ++i) sheet.triangles[i].layer = floorLayer;
}

// Builds the guard over the track's front, which bends down twice, and the skirts beside the track.
void TankBuilder::AddTrackGuard() {
  constexpr HullEdge bend{1.08f, 2.85f};
  constexpr HullEdge end{.92f, 2.98f};
  AddStrip(slopeTop, bend, hullX, guardX, {0, 1, .2f});
  AddStrip(bend, end, hullX, guardX, {0, .2f, 1});
  const Vector3 sideTop(guardX, slopeTop.y, slopeTop.z);
  const Vector3 sideBend(guardX, bend.y, bend.z);
  const Vector3 sideEnd(guardX, end.y, end.z);
  const Vector3 sideFoot(guardX, .81f, slopeTop.z);
  sheet.AddPlate({sideTop, sideBend, sideEnd, sideFoot}, Vector3Right, Finish::Paint);

  constexpr int skirts = 6;
  for (int i = 0; i < skirts; ++i)
    sheet.AddBlock({tankTracks::outerX + .03f, 1.08f, 1.55f - .78f * float(i)}, {.07f, .54f, .74f}, .02f, Finish::Paint);
}

void TankBuilder::AddHullFittings() {
  for (float z : {-2.3f, -1.75f})  // the engine's grilles
    sheet.AddBlock({.45f, deckY + .06f, z}, {.7f, .1f, .42f}, .02f, Finish::Grille);
  sheet.AddBlock({1.05f, deckY + .16f, -1.9f}, {.5f, .3f, 1.2f}, .03f, Finish::Plastic);  // a box for tools
  sheet.AddBlock(frontLamp - Vector3(0, 0, .08f), {.24f, .16f, .14f}, .02f, Finish::LampFront);
  sheet.AddBlock(rearLamp + Vector3(0, 0, .04f), {.26f, .12f, .08f}, .01f, Finish::LampRear);
  AddRod({exhaust.x, .95f, deckEnd.z + .1f}, exhaust + Vector3(0, 0, .01f), .1f, Finish::Chrome);

  // The wheels that drive the tracks: one disc that faces inwards, and one that faces outwards
  for (float z : {tankTracks::bendZ, -tankTracks::bendZ})
    for (float x : {hullX, 1.2f}) AddRod({1, tankTracks::bendY, z}, {x, tankTracks::bendY, z}, .39f, Finish::Plastic, Finish::Disc);
}

// ---- turret

void TankBuilder::AddTurret(FixedTurret turret) {
  constexpr float low = deckY + .05f;
  constexpr float high = deckY + .68f;
  // Returns the right half of the turret's outline. outset: m by which it is larger than the base
  const auto outlineAt = [&](float y, float outset) {
    const Vector3 frontMiddle(0, y, 1.15f + outset);
    const Vector3 frontCorner(.62f + outset, y, 1 + outset);
    const Vector3 widest(.98f + outset, y, .1f);
    const Vector3 rearCorner(.85f + outset, y, -1.3f - outset);
    const Vector3 rearMiddle(0, y, -1.3f - outset);
    return std::vector{frontMiddle, frontCorner, widest, rearCorner, rearMiddle};
  };
  const std::vector<Vector3> base = outlineAt(low, 0);
  const std::vector<Vector3> roof = outlineAt(high, -.16f);  // smaller, so that the walls lean inwards
  const Vector3 middle(0, low, -.05f);
  for (size_t i = 0; i + 1 < base.size(); ++i) {
    const Vector3 outward = base[i] + base[i + 1] - middle * 2.f;
    sheet.AddPlate({base[i], base[i + 1], roof[i + 1], roof[i]}, outward, Finish::Paint);
  }
  sheet.AddPlate(roof, Vector3Up, Finish::Paint);
  sheet.AddBlock({.4f, high + .06f, -.35f}, {.5f, .12f, .5f}, .05f, Finish::Plastic);  // the hatch

  if (turret == FixedTurret::Cannon) {
    AddRod({.0f, low + .33f, .95f}, {.0f, low + .42f, 3.3f}, .1f, Finish::Plastic);
  } else {
    sheet.AddBlock({.55f, high + .32f, -.1f}, {.72f, .5f, 1.5f}, .03f, Finish::Paint);  // a box with four rockets
    for (float x : {.38f, .72f})
      for (float y : {.2f, .44f}) AddRod({x, high + y, .6f}, {x, high + y, .7f}, .1f, Finish::Plastic);
  }
}

// ---- shapes

void TankBuilder::AddStrip(HullEdge a, HullEdge b, float innerX, float outerX, Vector3 outward, Finish finish) {
  sheet.AddPlate({{innerX, a.y, a.z}, {outerX, a.y, a.z}, {outerX, b.y, b.z}, {innerX, b.y, b.z}}, outward, finish);
}

void TankBuilder::AddRod(Vector3 from, Vector3 to, float radius, Finish finish, Finish end) {
  constexpr int sides = 10;
  const Vector3 direction = Normalized(to - from);
  const bool isUpright = std::abs(direction.y) > .9f;
  const Vector3 side = Normalized(Cross(direction, isUpright ? Vector3Forward : Vector3Up));
  const Vector3 upward = Cross(side, direction);
  const auto pointAt = [&](Vector3 center, int i) {
    const float angle = float(i) * 2 * Pi / sides;
    return center + (side * std::cos(angle) + upward * std::sin(angle)) * radius;
  };
  std::vector<Vector3> endFace;
  for (int i = 0; i < sides; ++i) {
    const Vector3 outward = pointAt(from, i) + pointAt(from, i + 1) - from * 2.f;
    sheet.AddPlate({pointAt(from, i), pointAt(to, i), pointAt(to, i + 1), pointAt(from, i + 1)}, outward, finish);
    endFace.push_back(pointAt(to, i));
  }
  sheet.AddPlate(endFace, direction, end);
}

Car MakeTank(const std::string& id) {
  if (IsTarget(id)) return TankBuilder().Build(FixedTurret::None);
  const bool hasRockets = HasWord(ToLower(id), "missile");
  return TankBuilder().Build(hasRockets ? FixedTurret::Rockets : FixedTurret::Cannon);
}

}  // namespace content
