// Tanks: a hull between two tracks, which are pieces of their own. The player's tanks have a fixed turret; enemy tanks get a moving
// one. All lengths are in m, and were chosen for the look of the tanks.
#include "content/cars/Tanks.h"
#include "content/LinearColor.h"
#include "content/PathParts.h"
#include "content/cars/CarShape.h"
#include "content/cars/CarTraits.h"
#include "content/cars/SheetMetal.h"
#include "engine/core/Text.h"

namespace content {

namespace {

enum class FixedTurret { None, Cannon, Rockets };  // without one, the game adds a moving turret at the marker "turret"

struct Edge {  // runs across the tank
  float y, z;
};

class TankBuilder {
 public:
  Car Build(FixedTurret turret);

 private:
  static constexpr float inner = .86f, outer = 1.36f;     // x of the right track's sides
  static constexpr float guardX = outer + .065f;          // x of the guard's edge above the track
  static constexpr float nose = 2.95f, tail = -2.85f;     // z
  static constexpr float slopeFoot = .66f, deck = 1.34f;  // heights: the front slopes from the nose up to the deck
  static constexpr float slopeTop = 1.9f;                 // z
  static constexpr float wheelRadius = .43f;
  static constexpr float bendZ = 2.31f, bendY = .53f;  // where the tracks turn round
  static constexpr float exhaustX = .3f;

  void AddHull();
  void AddTrackGuard();
  void AddHullFittings();
  CarPiece MakeTrack(float side) const;
  void AddTurret(FixedTurret turret);
  // end: finish of the end at `to`; by default a dark opening, as of a barrel
  void AddRod(Vector3 from, Vector3 to, float radius, Finish finish, Finish end = Finish::Gap);

  SheetMetal sheet;
};

}  // namespace

// Builds the right half of the body between the tracks.
void TankBuilder::AddHull() {
  constexpr float floorY = .36f, floorFront = 2.35f, floorBack = -2.5f;
  const auto addStrip = [&](float halfWidth, Edge a, Edge b, Vector3 outward, Finish finish) {
    sheet.AddPlate({{0, a.y, a.z}, {halfWidth, a.y, a.z}, {halfWidth, b.y, b.z}, {0, b.y, b.z}}, outward, finish);
  };
  constexpr Edge noseEdge{slopeFoot, nose}, slopeEnd{deck, slopeTop}, frontOfFloor{floorY, floorFront},
      backOfFloor{floorY, floorBack}, deckEnd{deck + .03f, tail};
  addStrip(inner, noseEdge, slopeEnd, {0, 1, 1}, Finish::Paint);
  addStrip(inner, noseEdge, frontOfFloor, {0, -1, 1}, Finish::Paint);
  const size_t firstOfFloor = sheet.triangles.size();  // the floor lies on a layer of its own, see IsLitFloor in CarPieces.cpp
  addStrip(inner, frontOfFloor, backOfFloor, -Vector3Up, Finish::Plastic);
  for (int i = 0; i < 5; ++i)  // ribs below the floor
    sheet.AddBlock({inner / 2, .35f, 1.8f - .9f * float(i)}, {inner, .08f, .16f}, .02f, Finish::Grille);
  for (size_t i = firstOfFloor; i < sheet.triangles.size(); ++i) sheet.triangles[i].layer = floorLayer;
  addStrip(guardX, slopeEnd, deckEnd, Vector3Up, Finish::Paint);
  addStrip(inner, deckEnd, backOfFloor, -Vector3Forward, Finish::Paint);
  // The side below the slope. The track hides the rest of the side.
  const Vector3 foot(inner, slopeFoot, nose), top(inner, deck, slopeTop);
  sheet.AddPlate({foot, top, {inner, floorY, floorFront}}, Vector3Right, Finish::Paint);
  sheet.AddPlate({foot, top, {inner, floorY, 0}}, Vector3Right, Finish::Paint);
  AddTrackGuard();
  AddHullFittings();
}

// Builds the guard over the track's front, which bends down twice, and the skirts beside the track.
void TankBuilder::AddTrackGuard() {
  constexpr Edge top{deck, slopeTop}, middle{1.08f, 2.85f}, end{.92f, 2.98f};
  const auto addStrip = [&](Edge a, Edge b, Vector3 outward) {
    sheet.AddPlate({{inner, a.y, a.z}, {guardX, a.y, a.z}, {guardX, b.y, b.z}, {inner, b.y, b.z}}, outward, Finish::Paint);
  };
  addStrip(top, middle, {0, 1, .2f});
  addStrip(middle, end, {0, .2f, 1});
  const Vector3 sideFoot(guardX, .81f, slopeTop);
  sheet.AddPlate(
      {{guardX, top.y, top.z}, {guardX, middle.y, middle.z}, {guardX, end.y, end.z}, sideFoot}, Vector3Right, Finish::Paint);
  for (int i = 0; i < 6; ++i)  // skirts
    sheet.AddBlock({outer + .03f, 1.08f, 1.55f - .78f * float(i)}, {.07f, .54f, .74f}, .02f, Finish::Paint);
}

void TankBuilder::AddHullFittings() {
  // The engine's grilles
  for (float z : {-2.3f, -1.75f}) sheet.AddBlock({.45f, deck + .06f, z}, {.7f, .1f, .42f}, .02f, Finish::Grille);
  sheet.AddBlock({1.05f, deck + .16f, -1.9f}, {.5f, .3f, 1.2f}, .03f, Finish::Plastic);  // a box
  sheet.AddBlock({.62f, 1.08f, 2.42f}, {.24f, .16f, .14f}, .02f, Finish::LampFront);
  sheet.AddBlock({.7f, 1.05f, tail - .02f}, {.26f, .12f, .08f}, .01f, Finish::LampRear);
  AddRod({exhaustX, .95f, tail + .1f}, {exhaustX, .98f, tail - .25f}, .1f, Finish::Chrome);
  for (float z : {bendZ, -bendZ})  // drive wheels: one disc that faces inwards, and one that faces outwards
    for (float x : {inner, 1.2f}) AddRod({1, bendY, z}, {x, bendY, z}, .39f, Finish::Plastic, Finish::Disc);
}

// ---- tracks

// A position along a track. textureV: row of the texture; it decreases in the direction in which the track runs
struct TrackPoint {
  Vector3 outward, bendCenter;
  float textureV;
};

// A long edge of the track: x, distance from the bend's centre, and column of the texture.
struct TrackEdge {
  float x, radius, u;
};

enum class TrackSide { Outer, Inner, Right, Left };  // Outer: on the ground; Right and Left: the links' ends

static Vector3 TrackNormal(const TrackPoint& point, TrackSide side) {
  switch (side) {
    case TrackSide::Outer: return point.outward;
    case TrackSide::Inner: return -point.outward;
    case TrackSide::Right: return Vector3Right;
    case TrackSide::Left: return -Vector3Right;
  }
  return point.outward;
}

static void AddTrackFace(Mesh& mesh, const TrackPoint& a, const TrackPoint& b, TrackEdge from, TrackEdge to, TrackSide side) {
  const uint32_t first = uint32_t(mesh.vertices.size());
  for (const auto& [point, edge] : {std::pair(&a, &from), {&a, &to}, {&b, &to}, {&b, &from}})
    mesh.vertices.push_back({.position = point->bendCenter + point->outward * edge->radius + Vector3(edge->x, 0, 0),
        .normal = TrackNormal(*point, side),
        .uv = {edge->u, point->textureV},
        .color = 0xFF7C8084,
        .detail = {.1f, .2f, .7f, .3f},  // see Surface::Car
        .surface = float(Surface::Car)});
  const Vertex* corners = &mesh.vertices[first];
  const Vector3 faceNormal = Cross(corners[1].position - corners[0].position, corners[2].position - corners[0].position);
  const bool isTurned = Dot(faceNormal, corners[0].normal) < 0;
  for (uint32_t corner : isTurned ? std::array{0u, 2u, 1u, 0u, 3u, 2u} : std::array{0u, 1u, 2u, 0u, 2u, 3u})
    mesh.triangles.push_back(first + corner);
}

// Makes one of the two tracks. side: 1 right, -1 left
CarPiece TankBuilder::MakeTrack(float side) const {
  constexpr float radius = .5f, innerRadius = radius - .09f;  // radius of the track's bends, on its outer and its inner face
  constexpr float endColumn = .75f;                           // the texture's columns from here on show the links' ends
  constexpr int linksPerBend = 8;
  constexpr float straightLength = 2 * bendZ, loopLength = 2 * straightLength + 2 * Pi * radius;
  const float textureSteps = std::round(loopLength / Car::trackStep);  // whole steps, so that the texture's ends meet
  std::vector<TrackPoint> points;
  // z: of the bend's centre; firstAngle: radians from the top over the front; straights: length of those before the bend
  const auto addBend = [&](float z, float firstAngle, float straights) {
    for (int i = 0; i <= linksPerBend; ++i) {
      const float angle = Pi * float(i) / linksPerBend + firstAngle, distance = angle * radius + straights;
      points.push_back({{0, std::cos(angle), std::sin(angle)}, {0, bendY, z}, -distance / loopLength * textureSteps});
    }
  };
  addBend(bendZ, 0, 0);                 // round the front, then back along the ground
  addBend(-bendZ, Pi, straightLength);  // round the rear, then forwards along the top
  points.push_back(points.front());     // closes the loop
  points.back().textureV = -textureSteps;

  Owned<Mesh> mesh(new Mesh);
  const TrackSide end = side > 0 ? TrackSide::Right : TrackSide::Left;
  const float innerX = (inner + .03f) * side, outerX = outer * side;
  for (size_t i = 0; i + 1 < points.size(); ++i) {
    const TrackPoint &a = points[i], &b = points[i + 1];
    AddTrackFace(*mesh, a, b, {innerX, radius, 0}, {outerX, radius, endColumn}, TrackSide::Outer);
    AddTrackFace(*mesh, a, b, {innerX, innerRadius, 0}, {outerX, innerRadius, endColumn}, TrackSide::Inner);
    AddTrackFace(*mesh, a, b, {outerX, radius, endColumn}, {outerX, innerRadius, 1}, end);
  }
  return {CarPart::Body, Finish::Tyre, std::move(mesh)};
}

// ---- turret

// Adds a round bar with a closed end at `to`. end: finish of that end
void TankBuilder::AddRod(Vector3 from, Vector3 to, float radius, Finish finish, Finish end) {
  const Vector3 direction = Normalized(to - from);
  const Vector3 side = Normalized(Cross(direction, std::abs(direction.y) > .9f ? Vector3Forward : Vector3Up));
  const Vector3 upward = Cross(side, direction);
  constexpr int sides = 10;
  const auto pointAt = [&](Vector3 center, int i) {
    return center + (side * std::cos(float(i) * 2 * Pi / sides) + upward * std::sin(float(i) * 2 * Pi / sides)) * radius;
  };
  std::vector<Vector3> endFace;
  for (int i = 0; i < sides; ++i) {
    sheet.AddPlate({pointAt(from, i), pointAt(to, i), pointAt(to, i + 1), pointAt(from, i + 1)},
        pointAt(from, i) + pointAt(from, i + 1) - from * 2.f, finish);
    endFace.push_back(pointAt(to, i));
  }
  sheet.AddPlate(endFace, direction, end);
}

void TankBuilder::AddTurret(FixedTurret turret) {
  constexpr float low = deck + .05f, high = deck + .68f;
  // Returns the right half of the turret's outline at a height. outset: how much larger it is than the base
  const auto outline = [&](float outset, float y) {
    const Vector3 frontMiddle(0, y, 1.15f + outset), frontCorner(.62f + outset, y, 1 + outset), widest(.98f + outset, y, .1f),
        rearCorner(.85f + outset, y, -1.3f - outset), rearMiddle(0, y, -1.3f - outset);
    return std::vector{frontMiddle, frontCorner, widest, rearCorner, rearMiddle};
  };
  const auto base = outline(0, low), roof = outline(-.16f, high);  // the roof is smaller, so that the walls lean inwards
  for (size_t i = 0; i + 1 < base.size(); ++i) {
    const Vector3 center(0, low, -.05f);
    sheet.AddPlate({base[i], base[i + 1], roof[i + 1], roof[i]}, base[i] + base[i + 1] - center * 2.f, Finish::Paint);
  }
  sheet.AddPlate(roof, Vector3Up, Finish::Paint);

  sheet.AddBlock({.4f, high + .06f, -.35f}, {.5f, .12f, .5f}, .05f, Finish::Plastic);  // the hatch
  if (turret == FixedTurret::Cannon) {
    AddRod({.0f, low + .33f, .95f}, {.0f, low + .42f, 3.3f}, .1f, Finish::Plastic);
    return;
  }

  sheet.AddBlock({.55f, high + .32f, -.1f}, {.72f, .5f, 1.5f}, .03f, Finish::Paint);  // a box with four rockets
  for (float x : {.38f, .72f})
    for (float y : {.2f, .44f}) AddRod({x, high + y, .6f}, {x, high + y, .7f}, .1f, Finish::Plastic);
}

Car TankBuilder::Build(FixedTurret turret) {
  AddHull();
  if (turret != FixedTurret::None) AddTurret(turret);
  sheet.Mirror();
  Car car = CarFromSheet(sheet);
  for (float side : {-1.f, 1.f}) car.tracks.push_back(MakeTrack(side));
  constexpr float axles[] = {1.75f, -1.75f, .9f, 0, -.9f};  // z, in the order of Car::wheels: front, rear, and those between them
  for (float z : axles)
    for (float side : {-1.f, 1.f}) car.wheels.push_back({{side * (inner + outer) / 2, wheelRadius, z}, wheelRadius, .36f});
  for (float side : {1.f, -1.f}) {
    const std::string name = side > 0 ? "R" : "L";
    car.markers.push_back({"lampFront" + name, CarPart::Front, {side * .62f, 1.08f, 2.5f}});
    car.markers.push_back({"lampRear" + name, CarPart::Rear, {side * .7f, 1.05f, tail - .06f}});
    car.markers.push_back({"exhaust" + name, CarPart::Rear, {side * exhaustX, .98f, tail - .26f}});
  }
  if (turret == FixedTurret::None) car.markers.push_back({"turret", CarPart::Body, {0, deck + .02f, -.2f}});
  car.rimFamily = RimFamily::SteelDisc;
  car.paint = LinearToSrgb(paints::olive);
  car.rimPaint = LinearToSrgb({.06f, .07f, .045f});
  return car;
}

Car MakeTank(const std::string& id) {
  if (IsTarget(id)) return TankBuilder().Build(FixedTurret::None);
  const bool hasRockets = HasWord(ToLower(id), "missile");
  return TankBuilder().Build(hasRockets ? FixedTurret::Rockets : FixedTurret::Cannon);
}

}  // namespace content
