#include <algorithm>
#include <cmath>
#include "content/tracks/Signs.h"
#include "content/tracks/props/CommonProps.h"

namespace content {
namespace {

// Houses with shops and neon signs.
class DowntownProps : public CommonProps {
 public:
  using CommonProps::CommonProps;
  void Add();

 private:
  void AddTower(float z, float d, Vector3 size, uint32_t color, float lit);
  void AddTree(float z, float d, float crownHeight);
  void AddAwnings(int side, float z, float houseLength);
  void AddShopFronts(int side, float z, float houseLength, uint32_t color);
  void AddNeonSign(int side, float z, int letters, uint32_t light);
  bool AddHouse(int side, float z, float length);
  void CloseSideStreet(int side, float z);
  void AddHouseRows();
  void AddNeonArrows();
  void AddLanterns(float from);
  void AddSkywalk(float z);
  void AddStreetGate(float z);
};

}  // namespace

void DowntownProps::AddTower(float z, float d, Vector3 size, uint32_t color, float lit) {
  SetOrigin(z, d);
  float facadeStyle = dice.Between(0, 1);
  const Brush face{color, Surface::Facade, facadeStyle, lit}, roof{Shade(color, 0.6f)};
  props.Box(Vector3(0, -0.5f, 0), size, face, roof);
  if (size.y > 30) {
    props.Box(Vector3(0, size.y - 0.5f, 0), Vector3(size.x * 0.6f, size.y * 0.12f, size.z * 0.6f), face, roof);
    if (dice.Chance(0.4f)) props.Beam(Vector3(0, size.y * 1.1f, 0), Vector3(0, size.y * 1.3f, 0), 0.5f, roof);
  }
}

// A tree that hides no car: for cars below it on the pavement, the camera passes below the crown, too; after a leap, it passes
// through.
void DowntownProps::AddTree(float z, float d, float crownHeight) {
  constexpr float trunkHeight = 6.4f;
  SetOrigin(z, d);
  const size_t trunkStart = props.Target().vertices.size();
  props.Column(Vector3(0), 0.16f, 0.12f, trunkHeight + crownHeight * 0.2f, 5, {0x4A3E38}, Ends::Open);
  FadeNearCamera(props, trunkStart);
  AddSolidBox(Vector3(0), Vector3(0.4f, trunkHeight, 0.4f));
  const size_t crownStart = props.Target().vertices.size();
  const uint32_t random = course.seed * 41 + uint32_t(z);
  const float offset = random % 2 ? 0.2f : -0.2f;
  const auto leaves = [&](Vector3 position, Vector3 size, uint32_t color) {  // the sun shines through
    props.Puff(Vector3(0, trunkHeight, 0) + position * crownHeight, size * crownHeight, random + color,
        {color, Surface::Leaves, 0.15f}, {.sides = 6, .rings = 4});
  };
  leaves({-offset, 0.34f, 0.1f}, {1, 0.7f, 1}, 0x456641);
  leaves({offset * 1.2f, 0.46f, offset}, {0.84f, 0.62f, 0.84f}, 0x517446);
  leaves({-offset * 0.2f, 0.64f, 0}, {0.7f, 0.6f, 0.7f}, 0x5F834B);
  FadeAtCameraHeight(props, crownStart);
}

static const char* NeonWord(int letters, uint32_t choice) {
  static constexpr const char* words[][4] = {{"BAR", "GYM", "SPA", "PHO"}, {"CLUB", "FOOD", "TAXI", "ROCK"},
      {"HOTEL", "DINER", "RAMEN", "DISCO"}, {"ARCADE", "CINEMA", "CASINO", "GARAGE"}};
  return words[letters - 3][choice % 4];
}

// Awnings over the shops of a house that begins at `z`, no wider than the shops.
void DowntownProps::AddAwnings(int side, float z, float houseLength) {
  constexpr float shopWidth = 7, width = 6, overhang = 1.5f, bottom = 2.9f, top = 3.6f;  // m; surface.frag draws the shops
  static constexpr uint32_t cloths[] = {0xC8402E, 0x1F7A6C, 0xE0A02C, 0x2C5A9C, 0x8A3A5C};
  const uint32_t cloth = cloths[dice.Pick(5)];
  const float s = float(side);
  SetOrigin(z + houseLength / 2, s * Course::houseDistance);
  for (float from = 0; from + shopWidth <= houseLength; from += shopWidth) {
    if (dice.Chance(0.4f)) continue;
    for (int stripe = 0; stripe < 3; ++stripe) {
      const float a = s * (houseLength / 2 - from - 0.5f - float(stripe) * width / 3), b = a - s * width / 3;
      const Brush brush{stripe % 2 ? 0xEFE6D4 : cloth, Surface::Leaves, .6f};
      const Vector3 edge(-s * overhang, bottom, 0), hem(-s * overhang, bottom - 0.35f, 0), wall(0, top, 0), first(0, 0, a),
          last(0, 0, b);
      props.Quad(edge + first, wall + first, wall + last, edge + last, brush);
      props.Quad(hem + first, edge + first, edge + last, hem + last, brush);
    }
  }
}

// Piers between the shops of a house that begins at `z`, and things in front of the shop windows. Uses random numbers of its own,
// so that the rest of the road stays as it is.
void DowntownProps::AddShopFronts(int side, float z, float houseLength, uint32_t color) {
  constexpr float shopWidth = 7, height = 4.4f;  // m; surface.frag draws the shops
  static constexpr uint32_t cloths[] = {0xC8402E, 0x1F7A6C, 0xE0A02C, 0x2C5A9C, 0xEFE6D4};
  enum class Thing { Hedge, Parasols, Sign, FruitCrates };  // higher numbers: nothing
  Dice ownDice(int32_t(course.seed * 977 + uint32_t(z) * 2 + uint32_t(side > 0)));
  const float s = float(side);
  const Brush pier{Mix(color, 0xE8DCC8, 0.25f)}, wood{0x6A4C38}, leaves{0x4A7048, Surface::Leaves};
  SetOrigin(z + houseLength / 2, s * Course::houseDistance);
  for (float from = 0; from <= houseLength; from += shopWidth) {
    const float edge = s * (houseLength / 2 - from);
    props.Box(Vector3(0, 0, edge), Vector3(0.7f, height, 0.6f), pier);
    if (from + shopWidth > houseLength) break;
    const float middle = edge - s * shopWidth / 2, frontX = -s * 1.1f;
    const uint32_t cloth = cloths[ownDice.Pick(5)];
    switch (Thing(ownDice.Pick(6))) {
      case Thing::Hedge:
        props.Box(Vector3(frontX, 0, middle), Vector3(0.6f, 0.45f, 5), wood);
        props.Box(Vector3(frontX, 0.45f, middle), Vector3(0.5f, 0.6f, 4.9f), leaves);
        break;
      case Thing::Parasols:
        for (float offset : {-1.7f, 1.7f}) {
          props.Column(Vector3(frontX, 0, middle + offset), 0.07f, 0.07f, 2.4f, 3, wood, Ends::Open);
          props.Column(Vector3(frontX, 2.2f, middle + offset), 1.1f, 0.05f, 0.5f, 6, {cloth, Surface::Leaves, .6f}, Ends::Open);
        }
        break;
      case Thing::Sign:  // it hangs out over the pavement
        props.Box(Vector3(-s * 1.25f, 4.8f, edge), Vector3(2, 0.9f, 0.14f),
            {cloth, Surface::Sign, SignNumber(Board::Advert, ownDice.Next())}, wood);
        break;
      case Thing::FruitCrates: props.Box(Vector3(-s * 0.7f, 0, middle), Vector3(0.9f, 0.8f, 3.8f), wood, {cloth}); break;
      default: break;
    }
  }
}

// A vertical neon sign that is readable from both directions.
void DowntownProps::AddNeonSign(int side, float z, int letters, uint32_t light) {
  constexpr float bottom = 8.8f;  // m; leaves room for the camera when a car flies from a ramp onto the pavement
  SetOriginAtRoadLevel(z, float(side) * 14.6f);
  const Vector3 base = props.ToMeshSpace(Vector3(-float(side) * 1.3f, bottom, 0));
  const float yaw = props.Yaw();
  props.SetOrigin(base, yaw);
  props.Box(Vector3(0), Vector3(2.4f, float(letters) * 1.9f + 0.5f, 0.4f), {Mix(0x1A1C28, light, 0.3f)}, {0x1A1C28});
  const char* const word = NeonWord(letters, course.seed + uint32_t(z - 4));
  for (int i = 0; i < letters; ++i) {
    const float height = .4f + float(letters - 1 - i) * 1.9f;
    const uint32_t color = Shade(light, std::min(1.f, dice.Between(0.8f, 1.6f)));  // some letters have faded
    for (const float rotation : {0.f, Pi}) {
      props.SetOrigin(base, yaw + rotation);
      AddNeonLetter(word[i], Vector3(0, height, -0.22f), color);
    }
  }
}

static constexpr uint32_t glassColors[] = {0x3C5878, 0x50607E, 0x2F4A66, 0x6A5E70, 0x7C6A66};
static constexpr uint32_t stoneColors[] = {0x9A6450, 0xB49A7C, 0x7E8C88, 0xA88468, 0x8C5A54};
static constexpr uint32_t neonColors[] = {0xFF4FA0, 0xFFB02E, 0x35D8FF, 0xFF5A3C};

// Adds a house and what belongs to its ground floor. Returns whether the house is so low that others show behind it.
bool DowntownProps::AddHouse(int side, float z, float length) {
  constexpr float gap = 1.5f;  // m between two houses
  float height = dice.Between(0, 88);
  const bool isLow = height < 30;  // lets the sky in
  if (isLow) height = 7.5f + height / 5;
  const float width = dice.Between(20, 30);
  const bool isStone = dice.Chance(isLow ? 0.7f : 0.35f), hasSign = !isLow && dice.Chance(0.6f);
  const float shift = course.shape == Shape::S ? .7f : 0;  // m; straight houses would stand too far off in a tight bend
  SetOrigin(z + length / 2, float(side) * (Course::houseDistance - shift + width / 2));
  const uint32_t color = isStone ? stoneColors[dice.Pick(5)] : glassColors[dice.Pick(5)];
  AddTownHouse({.size = {width, height, length - gap},
      .color = color,
      .isStone = isStone,
      .setback = hasSign ? 0 : 1.6f * float(dice.Pick(3))});
  AddShopFronts(side, z + gap / 2, length - gap, color);
  if (dice.Chance(0.45f)) AddAwnings(side, z + gap / 2, length - gap);
  if (hasSign) {
    const int letters = 3 + dice.Pick(4);
    AddNeonSign(side, z + 4, letters, neonColors[dice.Pick(4)]);
  }
  return isLow;
}

static constexpr int barriers = 6;         // across a side street
static constexpr float barrierLength = 2;  // m

void DowntownProps::CloseSideStreet(int side, float z) {
  for (int i = 0; i < barriers; ++i) {
    SetOrigin(z + barrierLength * float(i) + 1, float(side) * 13.9f);
    props.Box(Vector3(0), Vector3(0.6f, 1, 1.9f), {i % 2 ? 0xEDEAE2u : 0xD8402Cu});
  }
}

// Houses along the street with side streets between them, and more houses behind.
void DowntownProps::AddHouseRows() {
  struct BackHouse {
    float side;
    float z;  // of its middle
    float length;
  };
  std::vector<BackHouse> backRow;  // shows over low houses and in side streets
  float lengthFactor = 1;          // short houses follow a tight bend
  if (course.shape == Shape::S) lengthFactor = .7f;
  else if (course.sweep) lengthFactor = .5f;
  for (int side : {-1, 1})
    for (float z = 0; z < course.length - 10;) {
      float length = dice.Between(20, 34) * lengthFactor;
      if (z + length > course.length) length = course.length - z;
      if (AddHouse(side, z, length)) backRow.push_back({float(side), z + length / 2, length + 14});
      z += length;
      if (!dice.Chance(0.25f)) continue;
      CloseSideStreet(side, z);
      backRow.push_back({float(side), z + barriers * barrierLength / 2, 37});
      z += barriers * barrierLength;
    }
  for (const auto& [side, z, length] : backRow) {
    const uint32_t color = glassColors[dice.Pick(5)];
    const float height = dice.Between(14, 30), d = side * dice.Between(64, 76);
    AddTower(z, d, {30, height, length}, color, /*lit=*/0.45f);
  }
}

// Arrows of light on the houses at the outside.
void DowntownProps::AddNeonArrows() {
  for (const Course::Bend& bend : course.Bends())
    for (float z = bend.from; z < bend.to; z += 8) {
      const float fraction = (z - bend.from) / (bend.to - bend.from);
      const Brush light{Mix(0xFF3C9C, 0x28C8FF, fraction), Surface::Glow};
      SetOriginAtRoadLevel(z, bend.outerSide * 14.8f);
      for (const float up : {-1.5f, 1.5f}) props.Beam(Vector3(0, 6.7f + up, -1), Vector3(0, 6.7f, 0.9f), 0.34f, light);
    }
}

// Lanterns over the street, from house to house.
void DowntownProps::AddLanterns(float from) {
  static constexpr uint32_t lights[][2] = {{0xFF5A2C, 0xFFB43C}, {0xFF4FA0, 0x35C8FF}, {0xFFD890, 0xFFD890}};
  const uint32_t* light = lights[dice.Pick(3)];
  for (int row = 0; row < 6; ++row) {
    const float halfWidth = 15.4f + course.ExtraWidth(from + 9 * float(row));  // m
    SetOriginAtRoadLevel(from + 9 * float(row), 0);
    const auto ropePoint = [&](int i) {
      return Vector3(halfWidth * (float(i) / 4 - 1), 10.6f + 2.2f * std::pow(float(i) / 4 - 1, 2.f), 0);
    };
    for (int i = 0; i < 8; ++i) {
      props.Beam(ropePoint(i), ropePoint(i + 1), 0.06f, {0x2C3038});
      if (i == 0) continue;
      const Brush lantern{light[(row + i) % 2], Surface::Glow};
      props.Column(ropePoint(i) - Vector3(0, 1, 0), 0.15f, 0.46f, 0.45f, 6, lantern, Ends::Open);
      props.Column(ropePoint(i) - Vector3(0, 0.55f, 0), 0.46f, 0.15f, 0.45f, 6, lantern, Ends::Open);
    }
  }
}

// A closed footbridge between two houses.
void DowntownProps::AddSkywalk(float z) {
  const float width = 34 + 2 * course.ExtraWidth(z);  // m
  SetOriginAtRoadLevel(z, 0);
  props.Box(Vector3(0, 14, 0), Vector3(width, 5, 6), {0x3C5878, Surface::Facade, 0.3f, 0.8f}, {0x39424C});
  props.Box(Vector3(0, 13.8f, 0), Vector3(width, 0.2f, 6.2f), {0xC4C6CE, Surface::Concrete});  // visible from below
  for (float x : {-6.f, 0.f, 6.f}) props.Box(Vector3(x, 13.7f, 0), Vector3(3.2f, 0.1f, 0.5f), {0xFFE6BE, Surface::Glow});
}

// The gate of a city quarter: red pillars, and roofs with upturned ends.
void DowntownProps::AddStreetGate(float z) {
  const Brush red{0xB8321E}, roof{0x1F7A6C}, gold{0xE8B040};
  const float extraWidth = course.ExtraWidth(z);
  SetOriginAtRoadLevel(z, 0);
  for (const float x : {-14.2f - extraWidth, 14.2f + extraWidth}) {
    props.Column(Vector3(x, 0, 0), 0.7f, 0.7f, 13, 8, red);
    props.Box(Vector3(x, 0, 0), Vector3(2, 1.2f, 2), {0xB4A898, Surface::Concrete});
  }
  props.Box(Vector3(0, 10.4f, 0), Vector3(30 + 2 * extraWidth, 1, 1), red);
  props.Box(Vector3(0, 12.4f, 0), Vector3(32 + 2 * extraWidth, 0.7f, 1.2f), gold);
  for (const float x : {-9.f, -3.f, 3.f, 9.f}) props.Box(Vector3(x, 11.4f, 0), Vector3(0.8f, 1, 0.6f), red);
  for (const auto& [halfWidth, base] : {std::pair(17 + extraWidth, 13.1f), {8.f, 15.6f}}) {
    if (halfWidth < 10) props.Box(Vector3(0, 14, 0), Vector3(2 * halfWidth - 3, 1.8f, 1), red);
    constexpr int segments = 8;
    for (int i = 0; i < segments; ++i) {
      const auto roofPoint = [&, halfWidth = halfWidth, base = base](int segment, float height, float w) {
        const float x = 2 * float(segment) / segments - 1;
        return Vector3(x * halfWidth, base + height + 1.9f * std::pow(std::abs(x), 3.f), w);
      };
      for (const float w : {-1.f, 1.f}) {
        const int a = w < 0 ? i : i + 1, b = w < 0 ? i + 1 : i;
        props.Quad(roofPoint(a, 0, w * 2.4f), roofPoint(a, 1.3f, 0), roofPoint(b, 1.3f, 0), roofPoint(b, 0, w * 2.4f), roof);
        props.Quad(roofPoint(a, -0.4f, w * 2.4f), roofPoint(a, 0, w * 2.4f), roofPoint(b, 0, w * 2.4f),
            roofPoint(b, -0.4f, w * 2.4f), gold);
      }
      props.Quad(roofPoint(i, -0.4f, 2.4f), roofPoint(i, -0.4f, -2.4f), roofPoint(i + 1, -0.4f, -2.4f),
          roofPoint(i + 1, -0.4f, 2.4f), red);
    }
  }
  for (const float x : {-10.f, 10.f}) props.Column(Vector3(x, 8.7f, 0), 0.8f, 0.8f, 1.5f, 8, {0xFF5A2C, Surface::Glow});
}

void DowntownProps::Add() {
  if (course.sweep) AddNeonArrows();
  AddHouseRows();
  PlaceEvery(10, 20, [&](float z) {
    for (int side : {-1, 1}) AddLampPost(z, side, 9.4f, {.height = 8, .color = 0xFFCF8A, .lightsRoad = true});
  });
  PlaceEvery(20, 20, [&](float z) {
    for (float s : {-1.f, 1.f}) {
      const float crown = dice.Between(2.8f, 3.7f);
      if (course.IsCovered(z)) continue;
      AddTree(z, s * 11.2f, crown);
      SetOrigin(z + 5, s * 9.2f);
      props.Column(Vector3(0), 0.14f, 0.12f, 0.9f, 4, {0x2C3038}, Ends::Open);
    }
  });
  const float landmark = course.LandmarkZ(0.55f);
  enum class Landmark { Skywalk, Lanterns, Gate };
  switch (course.HasCover() ? Landmark::Skywalk : Landmark(course.PickKind(3))) {
    case Landmark::Skywalk: AddSkywalk(landmark); break;
    case Landmark::Lanterns: AddLanterns(std::max(landmark - 24, 6.f)); break;
    case Landmark::Gate: AddStreetGate(landmark); break;
  }
  AddGantry(course.LandmarkZ(0.25f), {.steel = 0x39424C, .signs = 2});
}

void AddDowntownProps(const Site& site) { DowntownProps(site).Add(); }

}  // namespace content
