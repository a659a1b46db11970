#include <algorithm>
#include <cmath>
#include <optional>
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

constexpr float cityGround = -25;  // m, relative to the road
constexpr Brush roofTop{0x8A7C80}, darkSteel{0x4C4044};

// A freeway above the roofs of a city.
class RaisedFreewayProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddTiedArch(float from, uint32_t paint);
  void AddRoofSign(const Vector3& center);
  void AddWaterTank(const Vector3& base);
  void AddRoofHouse(float z, float d, float roofHeight);
  void AddThingsOnRoof(const Vector3& center, Vector2 size, float side, const Brush& wall);
  void AddGlassTower(float z, float d);
  std::optional<float> AddLandmark();
  void AddPiers();
  void AddHouses(std::optional<float> crossingZ);
};

}  // namespace

// Adds two arches that carry the road, one on each side of it.
void RaisedFreewayProps::AddTiedArch(float from, uint32_t paint) {
  constexpr float span = 84, rise = 15, offset = 11;  // m
  constexpr int segments = 14;
  const Brush steel{paint}, hanger{0xE8E4DC};
  const auto sidePoint = [&](int i, float side, float h) {
    const float z = from + span * float(i) / segments;
    return course.At(z, side * (offset + course.ExtraWidth(z)), h);
  };
  const auto archPoint = [&](int i, float side) {
    const float t = float(i) / segments;
    return sidePoint(i, side, rise * 4 * t * (1 - t) - 1.2f);
  };

  piece.bridges.push_back({from + span / 2, rise + 2});
  props.SetOrigin(Vector3(0));
  for (float side : {-1.f, 1.f})
    for (int i = 0; i < segments; ++i) {
      props.Beam(archPoint(i, side), archPoint(i + 1, side), 1.2f, steel);
      if (i > 0) props.Beam(sidePoint(i, side, -.6f), archPoint(i, side), .2f, hanger);
    }

  // Struts between the arches, high above the road, with diagonals in a zigzag.
  constexpr int firstStrut = 4, lastStrut = segments - 4;
  for (int i = firstStrut; i <= lastStrut; ++i) {
    props.Beam(archPoint(i, -1), archPoint(i, 1), .6f, steel);
    const float diagonalSide = i % 2 ? 1.f : -1.f;  // where it begins
    if (i < lastStrut) props.Beam(archPoint(i, diagonalSide), archPoint(i + 1, -diagonalSide), .35f, steel);
  }
}

// Adds large neon letters on a frame, readable from the freeway.
void RaisedFreewayProps::AddRoofSign(const Vector3& center) {
  static constexpr std::string_view words[] = {"HOTEL", "VEXA", "RADIO", "STAR", "LUX", "PALACE", "MOTOR", "NOVA"};
  static constexpr uint32_t lights[] = {0xFF4FA0, 0xFFB02E, 0x35D8FF, 0xFF5A3C, 0xF6E6C0};
  constexpr float height = 4.4f, step = 4.8f;  // m
  const std::string_view word = dice.OneOf(words);
  const uint32_t light = dice.OneOf(lights);
  const float width = step * float(word.size());
  const Brush steel{0x3A3F48};
  // The frame behind the letters: two rails, and a post for each letter.
  for (const float h : {1.f, 6.2f})
    props.Beam(center + Vector3(-width / 2, h, .4f), center + Vector3(width / 2, h, .4f), .25f, steel);
  for (size_t i = 0; i < word.size(); ++i) {
    const float x = (float(i) + .5f) * step - width / 2;
    props.Beam(center + Vector3(x, 0, .4f), center + Vector3(x, 6.2f, .4f), .25f, steel);
    AddNeonLetter(word[i], center + Vector3(x, 1.3f, 0), light, height);
  }
}

void RaisedFreewayProps::AddWaterTank(const Vector3& base) {
  props.Beam(base, base + Vector3(0, 2.6f, 0), 2, darkSteel);                            // stand
  props.Column(base + Vector3(0, 2.5f, 0), 2, 2, 3.6f, 6, {0x8A5F48}, Ends::Open);       // tank
  props.Column(base + Vector3(0, 6.1f, 0), 2.3f, .1f, 1.4f, 6, {0x5A4A44}, Ends::Open);  // roof
}

// Adds a house that is seen from above, so it has objects on its roof. roofHeight: m, relative to the road
void RaisedFreewayProps::AddRoofHouse(float z, float d, float roofHeight) {
  static constexpr uint32_t walls[] = {0xC07A5C, 0x8E6C84, 0xD2A27C, 0x6F7C9C, 0xA85E54, 0xB9A08C};
  const uint32_t color = dice.OneOf(walls);
  const float width = dice.Between(14, 20), depth = dice.Between(12, 22), height = roofHeight - cityGround;
  const Brush face = Brush::Facade(color, {.style = dice.Between(.55f, 1), .litWindows = .4f});
  const Brush trim{Mix(color, 0xF4E2C8, .6f)};

  // The walls, the edge of the roof, and on high houses a ledge below the top floor.
  props.SetOrigin(course.At(z, course.Widened(z, d), cityGround), course.Heading(z));
  props.Box(Vector3(0), {width, height, depth}, face, roofTop);
  props.Box({0, height - .2f, 0}, {width + .9f, 1, depth + .9f}, trim, roofTop);
  if (roofHeight > 6) props.Box({0, height - 5.2f, 0}, {width + .5f, .5f, depth + .5f}, trim);

  // Side of the roof on which objects stand. Drawn even if there is a sign, so that the houses after it stay the same.
  const float side = dice.Side();
  const Vector3 roofCenter(0, height + .6f, 0);
  const bool hasSign = roofHeight > -4 && dice.Chance(.16f);  // only on roofs that are visible from the road
  if (hasSign) AddRoofSign(roofCenter - Vector3(0, 0, depth * .4f));
  else AddThingsOnRoof(roofCenter, {width, depth}, side, face);
}

// Adds one of several things to a roof, such as a water tank or a billboard. center: of the roof; size: its width and depth
void RaisedFreewayProps::AddThingsOnRoof(const Vector3& center, Vector2 size, float side, const Brush& wall) {
  const auto addAirConditioning = [&] {
    for (int i = 0; i < 2; ++i)
      props.Box(center + Vector3(side * (float(i) * 3.4f - 3), 0, size.y * .2f), {2.4f, 1.5f, 2}, {0xB0A8A4});
  };
  enum class OnRoof { WaterTank, TopFloor, Billboard, AirConditioning };
  switch (OnRoof(dice.Pick(4))) {
    case OnRoof::WaterTank: AddWaterTank(center + Vector3(side * size.x * .2f, 0, 0)); break;
    case OnRoof::TopFloor:  // a top floor with an antenna, and a warning light at the antenna's tip
      props.Box(center, {size.x * .6f, 4, size.y * .6f}, wall, roofTop);
      props.Beam(center + Vector3(0, 4, 0), center + Vector3(0, 10, 0), .25f, darkSteel);
      props.Box(center + Vector3(0, 10, 0), {.5f, .5f, .5f}, {0xFF3020, Surface::Glow});
      break;
    case OnRoof::Billboard:
      AddBillboard(center, /*mastHeight=*/4, {11, 4.6f}, dice.Next());
      addAirConditioning();
      break;
    case OnRoof::AirConditioning: addAirConditioning(); break;
  }
}

// Adds a glass tower, round which the road winds.
void RaisedFreewayProps::AddGlassTower(float z, float d) {
  constexpr float radius = 13;  // m
  const float height = dice.Between(72, 95);
  props.SetOrigin(course.At(z, d, cityGround));
  props.Column(Vector3(0), radius, radius, height, 18, Brush::Facade(0x4C6C90, {.style = .2f, .litWindows = .6f}));
  for (float h = 18; h < height; h += 16)  // rings of light
    props.Column({0, h, 0}, radius + .4f, radius + .4f, .7f, 18, {0xFFC890, Surface::Glow}, Ends::Open);
  // The top, with an antenna.
  props.Column({0, height, 0}, radius * .7f, radius * .5f, 7, 12, roofTop);
  props.Beam({0, height + 7, 0}, {0, height + 22, 0}, .5f, darkSteel);
}

// Adds a bridge or arches to some pieces. Returns the z at which a bridge crosses the road, if there is one.
std::optional<float> RaisedFreewayProps::AddLandmark() {
  enum class Landmark { Overpass, TiedArch, Railway };
  const bool hasRoom = course.shape != Shape::Tunnel && !course.HasRamp() && !course.sweep;
  if (!hasRoom) return std::nullopt;
  const Landmark landmark = Landmark(PickKind(course, 3));
  if (landmark == Landmark::TiedArch) {
    if (course.shape != Shape::Fork && course.shape != Shape::Crest)
      AddTiedArch(course.length * .55f, dice.Chance(.5f) ? 0xC8502F : 0x2F7F86);
    return std::nullopt;
  }
  constexpr float fraction = .82f;  // position of the bridge, as a share of the piece's length
  // On a crest, the bridge needs a special place, so that no car flies into it. All other roads fit below the bridge anywhere.
  const float z = course.shape == Shape::Crest ? LandmarkZ(course, fraction) : course.length * fraction;
  const Crossing crossing{.height = 9.5f, .ground = cityGround - 1};
  if (landmark == Landmark::Overpass) AddOverpass(z, crossing);
  else AddRailway(z, crossing);
  return z;
}

void RaisedFreewayProps::Add() {
  if (course.sweep) {
    const SweepCenter center = *FindSweepCenter(course);
    AddBendLights({.d = 9.5f, .h = .8f, .height = .16f, .color = 0xFF70A0});
    AddGlassTower(center.z, center.side * 50);
  }
  const std::optional<float> crossingZ = AddLandmark();
  PlaceEvery(10, 20, [&](float z) {
    for (float side : {-1.f, 1.f}) AddLampPost(z, side, 9.75f, {.height = 9, .color = 0xFFD9A0, .lightsRoad = true});
  });
  AddPiers();
  AddReflectors(9.72f, .75f);
  AddGantry(LandmarkZ(course, .4f), {.steel = 0x5A5A66, .signs = 3});
  AddHouses(crossingZ);
}

// Adds the piers that carry the road.
void RaisedFreewayProps::AddPiers() {
  PlaceEvery(20, 40, [&](float z) {
    props.SetOrigin(course.At(z, 0, cityGround - 1));
    props.Box(Vector3(0), {4, 23, 2.4f}, {0xB8ACA8, Surface::Concrete});
  });
}

// Adds three rows of houses on each side. crossingZ: of a bridge over the road, near which houses are low
void RaisedFreewayProps::AddHouses(std::optional<float> crossingZ) {
  const size_t firstTriangle = piece.scenery->triangles.size();
  const std::optional<SweepCenter> towerPlace = FindSweepCenter(course);  // only sweeps have a glass tower
  for (float side : {-1.f, 1.f}) {
    const auto isClearOfTower = [&](float z) {
      return !towerPlace || side != towerPlace->side || std::abs(z - towerPlace->z) > 60;
    };

    // Houses beside the road, whose roofs are below it.
    for (float z = 8; z < course.length; z += 28) {
      const float roofHeight = dice.Between(-13, -3), d = side * dice.Between(22, 26);
      AddRoofHouse(z, d, roofHeight);
    }

    // Higher houses behind them.
    for (float z = 12; z < course.length; z += 40) {
      if (!isClearOfTower(z)) continue;
      const bool isNearCrossing = crossingZ && std::abs(z - *crossingZ) < 20;
      const float roofHeight = dice.Between(-4, isNearCrossing ? 2 : 17), d = side * dice.Between(46, 54);
      AddRoofHouse(z, d, roofHeight);
    }

    // Blocks in the distance.
    for (float z = 22; z < course.length; z += 40) {
      if (!isClearOfTower(z)) continue;
      props.SetOrigin(course.At(z, side * dice.Between(94, 106), cityGround));
      const uint32_t color = Mix(0x5C5A7C, 0x98787C, dice.Between(0, 1));
      const Brush wall = Brush::Facade(color, {.style = dice.Between(0, 1), .litWindows = .3f});
      const float height = dice.Between(16, 74);
      props.Box(Vector3(0), {26, height, 26}, wall, roofTop);
    }
  }

  // Cars that fall off land on the houses, so that the camera never gets inside one.
  AppendTriangles(*piece.outside, *piece.scenery, firstTriangle);
}

void AddRaisedFreewayProps(const Site& site) { RaisedFreewayProps(site).Add(); }

}  // namespace content
