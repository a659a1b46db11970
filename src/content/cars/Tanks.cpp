// Tanks: a hull between two tracks. Those of the player have a turret that belongs to the hull.
#include "content/cars/SheetMetal.h"

namespace content {

namespace {
class TankBuilder {
 public:
  Car Build(bool hasTurret, bool hasRockets);

 private:
  // Half of the hull: x to the right, with the tracks from `inner` to `outer`.
  static constexpr float inner = .86f, outer = 1.36f, nose = 2.95f, tail = -2.85f, deck = 1.34f, wheel = .43f;
  void AddHull();
  void AddTrack();
  void AddTurret(bool hasRockets);
  void AddTube(Vector3 from, Vector3 to, float radius, Finish m);
  SheetMetal sheet;
};
}  // namespace

void TankBuilder::AddHull() {
  const auto across = [&](float wide, Vector2 a, Vector2 b, Vector3 out, Finish m) {  // a, b: z and height
    sheet.AddPlate({{0, a.y, a.x}, {wide, a.y, a.x}, {wide, b.y, b.x}, {0, b.y, b.x}}, out, m);
  };
  across(inner, {nose, .66f}, {1.9f, deck}, {0, 1, 1}, Finish::Paint);
  across(inner, {nose, .66f}, {2.35f, .36f}, {0, -1, 1}, Finish::Paint);
  across(inner, {2.35f, .36f}, {-2.5f, .36f}, -Vector3Up, Finish::Underbody);
  across(outer, {1.9f, deck}, {tail, deck + .03f}, Vector3Up, Finish::Paint);
  across(inner, {tail, deck + .03f}, {-2.5f, .36f}, -Vector3Forward, Finish::Paint);
  for (float z : {nose, 1.9f})
    sheet.AddPlate({{inner, .66f, nose}, {inner, deck, 1.9f}, {inner, .36f, z == nose ? 2.35f : 0}}, Vector3Right, Finish::Paint);
  // over the track's front
  sheet.AddPlate(
      {{inner, deck, 1.9f}, {outer, deck, 1.9f}, {outer, 1.08f, 2.85f}, {inner, 1.08f, 2.85f}}, {0, 1, .2f}, Finish::Paint);
  sheet.AddPlate(
      {{inner, 1.08f, 2.85f}, {outer, 1.08f, 2.85f}, {outer, .92f, 2.98f}, {inner, .92f, 2.98f}}, {0, .2f, 1}, Finish::Paint);
  for (int i = 0; i < 6; ++i)  // skirts
    sheet.AddBlock({outer + .03f, 1.08f, 1.55f - .78f * float(i)}, {.07f, .54f, .74f}, .02f, Finish::Paint);
  for (float z : {-2.3f, -1.75f}) sheet.AddBlock({.45f, deck + .06f, z}, {.7f, .1f, .42f}, .02f, Finish::Grille);
  sheet.AddBlock({1.05f, deck + .16f, -1.9f}, {.5f, .3f, 1.2f}, .03f, Finish::Plastic);
  sheet.AddBlock({.62f, 1.08f, 2.42f}, {.24f, .16f, .14f}, .02f, Finish::LampFront);
  sheet.AddBlock({.7f, 1.05f, tail - .02f}, {.26f, .12f, .08f}, .01f, Finish::LampRear);
  AddTube({.55f, .95f, tail + .1f}, {.55f, .98f, tail - .25f}, .1f, Finish::Chrome);
}

void TankBuilder::AddTrack() {
  constexpr float radius = .5f, thick = .09f, front = 2.32f, back = -2.3f, middle = .53f;
  std::vector<std::vector<Vector3>> rings;
  constexpr int half = 8, links = 2 * half + 2;
  const auto ring = [&](int i) {  // round the front, back along the ground, round the rear
    i %= links;
    const bool isFront = i <= half;
    const float angle = Pi * (float(isFront ? i : i - half - 1) / half) + (isFront ? 0 : Pi);
    const Vector3 out(0, std::cos(angle), std::sin(angle)), centre(0, middle, isFront ? front : back);
    const Vector3 low = centre + out * (radius - thick), high = centre + out * radius;
    return std::vector<Vector3>{
        {inner + .03f, low.y, low.z}, {inner + .03f, high.y, high.z}, {outer, high.y, high.z}, {outer, low.y, low.z}};
  };
  for (int i = 0; i < links; ++i) {
    const auto a = ring(i), b = ring(i + 1);
    const Vector3 out = a[1] - a[0];
    sheet.AddPlate({a[1], a[2], b[2], b[1]}, out, Finish::Tyre);
    sheet.AddPlate({a[0], a[3], b[3], b[0]}, -out, Finish::Tyre);
    sheet.AddPlate({a[2], a[3], b[3], b[2]}, Vector3Right, Finish::Tyre);
  }
  for (float z = back; z <= front; z += .24f)
    sheet.AddBlock({(inner + outer) / 2 + .02f, .02f, z}, {outer - inner, .05f, .12f}, .01f, Finish::Plastic);
}

void TankBuilder::AddTube(Vector3 from, Vector3 to, float radius, Finish m) {
  const Vector3 way = Normalized(to - from), side = Normalized(Cross(way, std::abs(way.y) > .9f ? Vector3Forward : Vector3Up)),
                up = Cross(side, way);
  constexpr int sides = 10;
  const auto at = [&](Vector3 end, int i) {
    return end + (side * std::cos(float(i) * 2 * Pi / sides) + up * std::sin(float(i) * 2 * Pi / sides)) * radius;
  };
  std::vector<Vector3> mouth;
  for (int i = 0; i < sides; ++i) {
    sheet.AddPlate({at(from, i), at(to, i), at(to, i + 1), at(from, i + 1)}, at(from, i) + at(from, i + 1) - from * 2.f, m);
    mouth.push_back(at(to, i));
  }
  sheet.AddPlate(mouth, way, Finish::Gap);
}

void TankBuilder::AddTurret(bool hasRockets) {
  const float low = deck + .05f, high = deck + .68f;
  const auto outline = [&](float grow, float y) {
    return std::vector<Vector3>{{0, y, 1.15f + grow}, {.62f + grow, y, 1 + grow}, {.98f + grow, y, .1f},
        {.85f + grow, y, -1.3f - grow}, {0, y, -1.3f - grow}};
  };
  const auto foot = outline(0, low), roof = outline(-.16f, high);
  for (size_t i = 0; i + 1 < foot.size(); ++i)
    sheet.AddPlate({foot[i], foot[i + 1], roof[i + 1], roof[i]},
        foot[i] + foot[i + 1] - Vector3(0, 2 * low, 0) + Vector3(0, 0, .1f), Finish::Paint);
  sheet.AddPlate(roof, Vector3Up, Finish::Paint);
  sheet.AddBlock({.4f, high + .06f, -.35f}, {.5f, .12f, .5f}, .05f, Finish::Plastic);
  if (!hasRockets) return AddTube({.0f, low + .33f, .95f}, {.0f, low + .42f, 3.3f}, .1f, Finish::Plastic);
  sheet.AddBlock({.55f, high + .32f, -.1f}, {.72f, .5f, 1.5f}, .03f, Finish::Paint);
  for (float x : {.38f, .72f})
    for (float y : {.2f, .44f}) AddTube({x, high + y, .6f}, {x, high + y, .7f}, .1f, Finish::Plastic);
}

Car TankBuilder::Build(bool hasTurret, bool hasRockets) {
  AddHull();
  AddTrack();
  if (hasTurret) AddTurret(hasRockets);
  sheet.Mirror();
  Car car = FromSheet(sheet);
  for (float z : {1.75f, -1.75f, .9f, 0.f, -.9f})
    for (float side : {-1.f, 1.f}) car.wheels.push_back({{side * (inner + outer) / 2, wheel, z}, wheel, .36f});
  for (float side : {1.f, -1.f}) {
    const std::string name = side > 0 ? "R" : "L";
    car.markers.push_back({"lampFront" + name, CarPart::Front, {side * .62f, 1.08f, 2.5f}});
    car.markers.push_back({"lampRear" + name, CarPart::Rear, {side * .7f, 1.05f, tail - .06f}});
    car.markers.push_back({"exhaust" + name, CarPart::Rear, {side * .55f, .98f, tail - .26f}});
  }
  if (!hasTurret) car.markers.push_back({"turret", CarPart::Body, {0, deck + .02f, -.2f}});
  car.rimFamily = 8;
  car.paint = Shown({.085f, .10f, .06f});
  car.rimPaint = Shown({.06f, .07f, .045f});
  return car;
}

Car MakeTank(const std::string& id) { return TankBuilder().Build(!id.starts_with("td"), id.find("issile") != id.npos); }

}  // namespace content
