// Tanks: a hull between two tracks, which are pieces of their own. The player's tanks have a fixed turret; enemy tanks get a moving
// one.
#include "content/cars/SheetMetal.h"

namespace content {

namespace {

// Lengths in metres.
class TankBuilder {
 public:
  Car Build(bool hasTurret, bool hasRockets);

 private:
  static constexpr float inner = .86f, outer = 1.36f;     // x of the right track's sides
  static constexpr float guardX = outer + .065f;          // x of the guard's edge above the track
  static constexpr float nose = 2.95f, tail = -2.85f;     // z
  static constexpr float slopeFoot = .66f, deck = 1.34f;  // heights: the front slopes from the nose up to the deck
  static constexpr float slopeTop = 1.9f;                 // z
  static constexpr float wheelRadius = .43f;
  static constexpr float bendZ = 2.31f;  // where the tracks turn round
  static constexpr float exhaustX = .3f;

  void AddHull();
  void AddTrackGuard();
  void AddHullFittings();
  CarPiece MakeTrack(float side) const;
  void AddTurret(bool hasRockets);
  void AddTube(Vector3 from, Vector3 to, float radius, Finish finish, Finish end = Finish::Gap);

  SheetMetal sheet;
};

}  // namespace

// Builds the right half of the body between the tracks.
void TankBuilder::AddHull() {
  constexpr float floorY = .36f, floorFront = 2.35f, floorBack = -2.5f;
  const auto addStrip = [&](float halfWidth, Vector2 a, Vector2 b, Vector3 outward, Finish finish) {  // a, b: z and height
    sheet.AddPlate({{0, a.y, a.x}, {halfWidth, a.y, a.x}, {halfWidth, b.y, b.x}, {0, b.y, b.x}}, outward, finish);
  };
  addStrip(inner, {nose, slopeFoot}, {slopeTop, deck}, {0, 1, 1}, Finish::Paint);
  addStrip(inner, {nose, slopeFoot}, {floorFront, floorY}, {0, -1, 1}, Finish::Paint);
  const size_t floor = sheet.triangles.size();
  addStrip(inner, {floorFront, floorY}, {floorBack, floorY}, -Vector3Up, Finish::Plastic);
  for (int i = 0; i < 5; ++i) sheet.AddBlock({inner / 2, .35f, 1.8f - .9f * float(i)}, {inner, .08f, .16f}, .02f, Finish::Grille);
  for (size_t i = floor; i < sheet.triangles.size(); ++i) sheet.triangles[i].layer = floorLayer;
  addStrip(guardX, {slopeTop, deck}, {tail, deck + .03f}, Vector3Up, Finish::Paint);
  addStrip(inner, {tail, deck + .03f}, {floorBack, floorY}, -Vector3Forward, Finish::Paint);
  for (float lowerZ : {floorFront, 0.f})  // two triangles close the side below the slope
    sheet.AddPlate({{inner, slopeFoot, nose}, {inner, deck, slopeTop}, {inner, floorY, lowerZ}}, Vector3Right, Finish::Paint);
  AddTrackGuard();
  AddHullFittings();
}

// Builds the guard over the track's front, which bends down twice, and the skirts beside the track.
void TankBuilder::AddTrackGuard() {
  struct Edge {
    float y, z;
  };
  constexpr Edge top{deck, slopeTop}, middle{1.08f, 2.85f}, end{.92f, 2.98f};
  const auto addStrip = [&](Edge a, Edge b, Vector3 outward) {
    sheet.AddPlate({{inner, a.y, a.z}, {guardX, a.y, a.z}, {guardX, b.y, b.z}, {inner, b.y, b.z}}, outward, Finish::Paint);
  };
  addStrip(top, middle, {0, 1, .2f});
  addStrip(middle, end, {0, .2f, 1});
  sheet.AddPlate({{guardX, top.y, top.z}, {guardX, middle.y, middle.z}, {guardX, end.y, end.z}, {guardX, .81f, slopeTop}},
      Vector3Right, Finish::Paint);
  for (int i = 0; i < 6; ++i)
    sheet.AddBlock({outer + .03f, 1.08f, 1.55f - .78f * float(i)}, {.07f, .54f, .74f}, .02f, Finish::Paint);
}

void TankBuilder::AddHullFittings() {
  for (float z : {-2.3f, -1.75f}) sheet.AddBlock({.45f, deck + .06f, z}, {.7f, .1f, .42f}, .02f, Finish::Grille);  // of the engine
  sheet.AddBlock({1.05f, deck + .16f, -1.9f}, {.5f, .3f, 1.2f}, .03f, Finish::Plastic);                            // a box
  sheet.AddBlock({.62f, 1.08f, 2.42f}, {.24f, .16f, .14f}, .02f, Finish::LampFront);
  sheet.AddBlock({.7f, 1.05f, tail - .02f}, {.26f, .12f, .08f}, .01f, Finish::LampRear);
  AddTube({exhaustX, .95f, tail + .1f}, {exhaustX, .98f, tail - .25f}, .1f, Finish::Chrome);
  for (float z : {bendZ, -bendZ})  // drive wheels, visible from both sides
    for (float x : {inner, 1.2f}) AddTube({1, .53f, z}, {x, .53f, z}, .39f, Finish::Plastic, Finish::Disc);
}

// ---- tracks

// A position along a track. textureV falls in the running direction.
struct TrackPoint {
  Vector3 outward, bendCentre;
  float textureV;
};

// A long edge of the track: x, distance from the bend's centre, and column of the texture.
struct TrackEdge {
  float x, radius, u;
};

static void AddTrackFace(Mesh& mesh, const TrackPoint& a, const TrackPoint& b, TrackEdge from, TrackEdge to, Vector3 normal) {
  const uint32_t first = uint32_t(mesh.vertices.size());
  for (const auto& [point, edge] : {std::pair(&a, &from), {&a, &to}, {&b, &to}, {&b, &from}})
    mesh.vertices.push_back({.position = point->bendCentre + point->outward * edge->radius + Vector3(edge->x, 0, 0),
        .normal = normal.x != 0 ? normal : point->outward * normal.y,
        .uv = {edge->u, point->textureV},
        .color = 0xFF7C8084,
        .detail = {.1f, .2f, .7f, .3f},
        .surface = float(Surface::Car)});
  const Vertex* corners = &mesh.vertices[first];
  const Vector3 faceNormal = Cross(corners[1].position - corners[0].position, corners[2].position - corners[0].position);
  const bool isTurned = Dot(faceNormal, corners[0].normal) < 0;
  for (uint32_t corner : isTurned ? std::array{0u, 2u, 1u, 0u, 3u, 2u} : std::array{0u, 1u, 2u, 0u, 2u, 3u})
    mesh.triangles.push_back(first + corner);
}

// side: 1 right, -1 left
CarPiece TankBuilder::MakeTrack(float side) const {
  constexpr float radius = .5f, innerRadius = radius - .09f;    // of the bends, on both faces of the track
  constexpr float front = bendZ, back = -bendZ, height = .53f;  // of the bends' centres
  constexpr int linksPerBend = 8, links = 2 * linksPerBend + 2;
  constexpr float loopLength = 2 * (front - back) + 2 * Pi * radius;
  const float textureSteps = std::round(loopLength / trackStep);  // whole steps, so that the texture's ends meet
  // Round the front, back along the ground, round the rear.
  const auto pointAt = [&](int i) {
    const bool isFront = i <= linksPerBend || i == links;
    const int linkOfBend = isFront ? i % links : i - linksPerBend - 1;
    const float angle = Pi * float(linkOfBend) / linksPerBend + (isFront ? 0 : Pi);
    float distance = angle * radius;  // along the track
    if (i == links) distance = loopLength;
    else if (!isFront) distance += front - back;
    return TrackPoint{
        {0, std::cos(angle), std::sin(angle)}, {0, height, isFront ? front : back}, -distance / loopLength * textureSteps};
  };
  Owned<Mesh> mesh(new Mesh);
  const float left = (inner + .03f) * side, right = outer * side;
  for (int i = 0; i < links; ++i) {
    const TrackPoint a = pointAt(i), b = pointAt(i + 1);
    AddTrackFace(*mesh, a, b, {left, radius, 0}, {right, radius, .75f}, Vector3Up);
    AddTrackFace(*mesh, a, b, {left, innerRadius, 0}, {right, innerRadius, .75f}, -Vector3Up);
    AddTrackFace(*mesh, a, b, {right, radius, .75f}, {right, innerRadius, 1}, Vector3Right * side);
  }
  return {CarPart::Body, Finish::Tyre, std::move(mesh)};
}

// ---- turret

void TankBuilder::AddTube(Vector3 from, Vector3 to, float radius, Finish finish, Finish end) {
  const Vector3 direction = Normalized(to - from);
  const Vector3 side = Normalized(Cross(direction, std::abs(direction.y) > .9f ? Vector3Forward : Vector3Up));
  const Vector3 upward = Cross(side, direction);
  constexpr int sides = 10;
  const auto pointAt = [&](Vector3 end, int i) {
    return end + (side * std::cos(float(i) * 2 * Pi / sides) + upward * std::sin(float(i) * 2 * Pi / sides)) * radius;
  };
  std::vector<Vector3> endFace;
  for (int i = 0; i < sides; ++i) {
    sheet.AddPlate({pointAt(from, i), pointAt(to, i), pointAt(to, i + 1), pointAt(from, i + 1)},
        pointAt(from, i) + pointAt(from, i + 1) - from * 2.f, finish);
    endFace.push_back(pointAt(to, i));
  }
  sheet.AddPlate(endFace, direction, end);
}

void TankBuilder::AddTurret(bool hasRockets) {
  const float low = deck + .05f, high = deck + .68f;
  const auto outline = [&](float outset, float y) {
    return std::vector<Vector3>{{0, y, 1.15f + outset}, {.62f + outset, y, 1 + outset}, {.98f + outset, y, .1f},
        {.85f + outset, y, -1.3f - outset}, {0, y, -1.3f - outset}};
  };
  const auto base = outline(0, low), roof = outline(-.16f, high);
  for (size_t i = 0; i + 1 < base.size(); ++i)
    sheet.AddPlate({base[i], base[i + 1], roof[i + 1], roof[i]},
        base[i] + base[i + 1] - Vector3(0, 2 * low, 0) + Vector3(0, 0, .1f), Finish::Paint);
  sheet.AddPlate(roof, Vector3Up, Finish::Paint);
  sheet.AddBlock({.4f, high + .06f, -.35f}, {.5f, .12f, .5f}, .05f, Finish::Plastic);
  if (!hasRockets) return AddTube({.0f, low + .33f, .95f}, {.0f, low + .42f, 3.3f}, .1f, Finish::Plastic);
  sheet.AddBlock({.55f, high + .32f, -.1f}, {.72f, .5f, 1.5f}, .03f, Finish::Paint);
  for (float x : {.38f, .72f})
    for (float y : {.2f, .44f}) AddTube({x, high + y, .6f}, {x, high + y, .7f}, .1f, Finish::Plastic);
}

Car TankBuilder::Build(bool hasTurret, bool hasRockets) {
  AddHull();
  if (hasTurret) AddTurret(hasRockets);
  sheet.Mirror();
  Car car = CarFromSheet(sheet);
  for (float side : {-1.f, 1.f}) car.tracks.push_back(MakeTrack(side));
  for (float z : {1.75f, -1.75f, .9f, 0.f, -.9f})
    for (float side : {-1.f, 1.f}) car.wheels.push_back({{side * (inner + outer) / 2, wheelRadius, z}, wheelRadius, .36f});
  for (float side : {1.f, -1.f}) {
    const std::string name = side > 0 ? "R" : "L";
    car.markers.push_back({"lampFront" + name, CarPart::Front, {side * .62f, 1.08f, 2.5f}});
    car.markers.push_back({"lampRear" + name, CarPart::Rear, {side * .7f, 1.05f, tail - .06f}});
    car.markers.push_back({"exhaust" + name, CarPart::Rear, {side * exhaustX, .98f, tail - .26f}});
  }
  if (!hasTurret) car.markers.push_back({"turret", CarPart::Body, {0, deck + .02f, -.2f}});
  car.rimFamily = RimFamily::SteelDisc;
  car.paint = LinearToSrgb({.085f, .10f, .06f});
  car.rimPaint = LinearToSrgb({.06f, .07f, .045f});
  return car;
}

// The ids of enemy tanks begin with "td".
Car MakeTank(const std::string& id) { return TankBuilder().Build(!id.starts_with("td"), id.find("issile") != id.npos); }

}  // namespace content
