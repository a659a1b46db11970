#include <cmath>
#include <optional>
#include <string_view>
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

// Adds what surrounds a freeway above the roofs of a city: its piers and lamps, the bridges over it, and the houses beside it.
// Lengths are in m: x to the right, y up, z along the road.
class RaisedFreewayProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  static constexpr float cityGround = -25;  // relative to the road
  static constexpr Brush roofTop{0x8A7C80}, darkSteel{0x4C4044};

  // The freeway
  void AddPiers();
  std::optional<float> AddLandmark();  // returns the z at which a bridge crosses the road, if it adds one
  void AddTiedArch(float from, uint32_t paint);

  // The city
  void AddCity(std::optional<float> crossingZ);
  void AddLowHouse(float side, float z);
  void AddHigherHouse(float side, float z, bool isNearCrossing);
  void AddDistantBlock(float side, float z);
  void AddGlassTower(float z, float d);

  // A house that is seen from above
  struct Roof {
    Vector3 center;
    float width, depth;
  };
  void AddHouse(float z, float d, float roofHeight);  // roofHeight: relative to the road
  void AddRoofSign(const Vector3& center);
  void AddThingsOnRoof(const Roof& roof, float side, const Brush& wall);
  void AddWaterTank(const Vector3& base);
};

}  // namespace

// ---- the freeway

// Adds the piers that carry the road.
void RaisedFreewayProps::AddPiers() {
  PlaceEvery(20, 40, [&](float z) {
    props.SetOrigin(course.At(z, 0, cityGround - 1));
    props.Box(Vector3(0), {4, 23, 2.4f}, {0xB8ACA8, Surface::Concrete});
  });
}

std::optional<float> RaisedFreewayProps::AddLandmark() {
  enum class Landmark { Overpass, TiedArch, Railway };
  const bool hasRoom = course.shape != Shape::Tunnel && !course.HasRamp() && !course.sweep;
  if (!hasRoom) return std::nullopt;
  const Landmark landmark = Landmark(PickKind(course, 3));
  if (landmark == Landmark::TiedArch) {
    const bool hasRoomForArch = course.shape != Shape::Fork && course.shape != Shape::Crest;
    if (hasRoomForArch) AddTiedArch(course.length * .55f, dice.Chance(.5f) ? 0xC8502F : 0x2F7F86);
    return std::nullopt;
  }

  constexpr float fraction = .82f;  // place of the bridge, as a share of the piece's length
  // On a crest, the bridge needs a special place, so that no car flies into it. All other roads fit below the bridge anywhere.
  const float z = course.shape == Shape::Crest ? LandmarkZ(course, fraction) : course.length * fraction;
  const Crossing crossing{.height = 9.5f, .ground = cityGround - 1};
  if (landmark == Landmark::Overpass) AddOverpass(z, crossing);
  else AddRailway(z, crossing);
  return z;
}

// Adds an arch on each side of the road, from which the road hangs.
void RaisedFreewayProps::AddTiedArch(float from, uint32_t paint) {
  constexpr float span = 84, rise = 15;
  constexpr float distance = 11;  // from the road's middle
  constexpr int segments = 14;
  const Brush steel{paint}, hanger{0xE8E4DC};
  piece.bridges.push_back({.z = from + span / 2, .top = rise + 2});
  props.SetOrigin(Vector3(0));

  // Return the place of a joint above the road's edge. i: the joint's number from the beginning of the arch
  const auto pointAbove = [&](int i, float side, float h) {
    const float z = from + span * float(i) / segments;
    return course.At(z, side * (distance + course.ExtraWidth(z)), h);
  };
  const auto archPoint = [&](int i, float side) {
    const float t = float(i) / segments;
    return pointAbove(i, side, rise * 4 * t * (1 - t) - 1.2f);
  };
  for (float side : {-1.f, 1.f})
    for (int i = 0; i < segments; ++i) {
      props.Beam(archPoint(i, side), archPoint(i + 1, side), 1.2f, steel);
      if (i > 0) props.Beam(pointAbove(i, side, -.6f), archPoint(i, side), .2f, hanger);
    }

  // Struts between the arches, high above the road, with diagonals in a zigzag
  constexpr int firstStrut = 4, lastStrut = segments - 4;
  for (int i = firstStrut; i <= lastStrut; ++i) {
    props.Beam(archPoint(i, -1), archPoint(i, 1), .6f, steel);
    const float diagonalSide = i % 2 ? 1.f : -1.f;  // where it begins
    if (i < lastStrut) props.Beam(archPoint(i, diagonalSide), archPoint(i + 1, -diagonalSide), .35f, steel);
  }
}

// ---- the city

// Adds three rows of houses on each side. crossingZ: of a bridge over the road, near which houses are low
void RaisedFreewayProps::AddCity(std::optional<float> crossingZ) {
  const size_t firstTriangle = piece.scenery->triangles.size();
  const std::optional<SweepCenter> tower = FindSweepCenter(course);  // place of the glass tower, if there is one
  for (float side : {-1.f, 1.f}) {
    const auto isClearOfTower = [&](float z) { return !tower || side != tower->side || std::abs(z - tower->z) > 60; };
    for (float z = 8; z < course.length; z += 28) AddLowHouse(side, z);
    for (float z = 12; z < course.length; z += 40) {
      const bool isNearCrossing = crossingZ && std::abs(z - *crossingZ) < 20;
      if (isClearOfTower(z)) AddHigherHouse(side, z, isNearCrossing);
    }
    for (float z = 22; z < course.length; z += 40)
      if (isClearOfTower(z)) AddDistantBlock(side, z);
  }
  // Cars that fall off land on the houses, so that the camera never gets inside one.
  AppendTriangles(*piece.outside, *piece.scenery, firstTriangle);
}

// Adds a house beside the road. Its roof is lower than the road.
void RaisedFreewayProps::AddLowHouse(float side, float z) {
  const float roofHeight = dice.Between(-13, -3), distance = dice.Between(22, 26);
  AddHouse(z, side * distance, roofHeight);
}

void RaisedFreewayProps::AddHigherHouse(float side, float z, bool isNearCrossing) {
  const float roofHeight = dice.Between(-4, isNearCrossing ? 2 : 17), distance = dice.Between(46, 54);
  AddHouse(z, side * distance, roofHeight);
}

void RaisedFreewayProps::AddDistantBlock(float side, float z) {
  props.SetOrigin(course.At(z, side * dice.Between(94, 106), cityGround));
  const uint32_t color = Mix(0x5C5A7C, 0x98787C, dice.Between(0, 1));
  const Brush wall = Brush::Facade(color, {.style = dice.Between(0, 1), .litWindows = .3f});
  const float height = dice.Between(16, 74);
  props.Box(Vector3(0), {26, height, 26}, wall, roofTop);
}

// Adds a glass tower, round which the road winds.
void RaisedFreewayProps::AddGlassTower(float z, float d) {
  constexpr float radius = 13;
  const float height = dice.Between(72, 95);
  props.SetOrigin(course.At(z, d, cityGround));
  props.Column(Vector3(0), radius, radius, height, 18, Brush::Facade(0x4C6C90, {.style = .2f, .litWindows = .6f}));
  for (float y = 18; y < height; y += 16)  // rings of light
    props.Column({0, y, 0}, radius + .4f, radius + .4f, .7f, 18, {0xFFC890, Surface::Glow}, Ends::Open);
  props.Column({0, height, 0}, radius * .7f, radius * .5f, 7, 12, roofTop);
  props.Beam({0, height + 7, 0}, {0, height + 22, 0}, .5f, darkSteel);  // antenna
}

// ---- houses that are seen from above

void RaisedFreewayProps::AddHouse(float z, float d, float roofHeight) {
  static constexpr uint32_t walls[] = {0xC07A5C, 0x8E6C84, 0xD2A27C, 0x6F7C9C, 0xA85E54, 0xB9A08C};
  const uint32_t color = dice.OneOf(walls);
  const float width = dice.Between(14, 20), depth = dice.Between(12, 22), height = roofHeight - cityGround;
  const Brush wall = Brush::Facade(color, {.style = dice.Between(.55f, 1), .litWindows = .4f});
  const Brush trim{Mix(color, 0xF4E2C8, .6f)};
  props.SetOrigin(course.At(z, course.Widened(z, d), cityGround), course.Heading(z));
  props.Box(Vector3(0), {width, height, depth}, wall, roofTop);
  props.Box({0, height - .2f, 0}, {width + .9f, 1, depth + .9f}, trim, roofTop);  // edge of the roof
  const bool isHigh = roofHeight > 6;
  if (isHigh) props.Box({0, height - 5.2f, 0}, {width + .5f, .5f, depth + .5f}, trim);  // ledge below the top floor

  // Half of the roof on which things stand. Chosen even for a roof with a sign, so that later random numbers stay the same.
  const float side = dice.Side();
  const Vector3 roofCenter(0, height + .6f, 0);
  const bool isRoofVisible = roofHeight > -4;  // from the road, so that a sign can be read
  const bool hasSign = isRoofVisible && dice.Chance(.16f);
  if (hasSign) AddRoofSign(roofCenter - Vector3(0, 0, depth * .4f));
  else AddThingsOnRoof({.center = roofCenter, .width = width, .depth = depth}, side, wall);
}

// Adds a word in large neon letters on a frame.
void RaisedFreewayProps::AddRoofSign(const Vector3& center) {
  static constexpr std::string_view words[] = {"HOTEL", "VEXA", "RADIO", "STAR", "LUX", "PALACE", "MOTOR", "NOVA"};
  static constexpr uint32_t lights[] = {0xFF4FA0, 0xFFB02E, 0x35D8FF, 0xFF5A3C, 0xF6E6C0};
  constexpr float letterHeight = 4.4f, letterSpacing = 4.8f;
  constexpr float lowerRail = 1, upperRail = 6.2f, railZ = .4f;  // of the frame behind the letters
  const std::string_view word = dice.OneOf(words);
  const uint32_t light = dice.OneOf(lights);
  const float width = letterSpacing * float(word.size());
  const Brush steel{0x3A3F48};
  for (const float y : {lowerRail, upperRail})
    props.Beam(center + Vector3(-width / 2, y, railZ), center + Vector3(width / 2, y, railZ), .25f, steel);
  for (size_t i = 0; i < word.size(); ++i) {
    const float x = (float(i) + .5f) * letterSpacing - width / 2;
    props.Beam(center + Vector3(x, 0, railZ), center + Vector3(x, upperRail, railZ), .25f, steel);
    AddNeonLetter(word[i], center + Vector3(x, 1.3f, 0), light, letterHeight);
  }
}

// Adds one of several things to a roof. side: half of the roof on which it stands; wall: that of the house
void RaisedFreewayProps::AddThingsOnRoof(const Roof& roof, float side, const Brush& wall) {
  const Vector3& center = roof.center;
  const auto addAirConditioning = [&] {
    for (int i = 0; i < 2; ++i)
      props.Box(center + Vector3(side * (float(i) * 3.4f - 3), 0, roof.depth * .2f), {2.4f, 1.5f, 2}, {0xB0A8A4});
  };
  enum class OnRoof { WaterTank, TopFloor, Billboard, AirConditioning };
  switch (OnRoof(dice.Pick(4))) {
    case OnRoof::WaterTank: AddWaterTank(center + Vector3(side * roof.width * .2f, 0, 0)); break;
    case OnRoof::TopFloor:  // with an antenna, and a warning light at its tip
      props.Box(center, {roof.width * .6f, 4, roof.depth * .6f}, wall, roofTop);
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

void RaisedFreewayProps::AddWaterTank(const Vector3& base) {
  props.Beam(base, base + Vector3(0, 2.6f, 0), 2, darkSteel);                            // stand
  props.Column(base + Vector3(0, 2.5f, 0), 2, 2, 3.6f, 6, {0x8A5F48}, Ends::Open);       // tank
  props.Column(base + Vector3(0, 6.1f, 0), 2.3f, .1f, 1.4f, 6, {0x5A4A44}, Ends::Open);  // roof
}

void RaisedFreewayProps::Add() {
  if (course.sweep) {
    const SweepCenter center = *FindSweepCenter(course);
    AddBendLights({.d = 9.5f, .h = .8f, .height = .16f, .color = 0xFF70A0});
    AddGlassTower(center.z, center.side * 50);
  }
  const std::optional<float> crossingZ = AddLandmark();
  PlaceEvery(10, 20, [&](float z) {
    for (float side : {-1.f, 1.f}) AddLampPost(z, side, /*distance=*/9.75f, {.height = 9, .color = 0xFFD9A0, .lightsRoad = true});
  });
  AddPiers();
  AddReflectors(9.72f, .75f);
  AddGantry(LandmarkZ(course, .4f), {.steel = 0x5A5A66, .signs = 3});
  AddCity(crossingZ);
}

void AddRaisedFreewayProps(const Site& site) { RaisedFreewayProps(site).Add(); }

}  // namespace content
