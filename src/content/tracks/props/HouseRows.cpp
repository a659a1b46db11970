#include "content/tracks/props/HouseRows.h"
#include <algorithm>
#include "content/tracks/Signs.h"

namespace content {

static const char* NeonWord(int letters, uint32_t choice) {
  static constexpr const char* words[][4] = {{"BAR", "GYM", "SPA", "PHO"}, {"CLUB", "FOOD", "TAXI", "ROCK"},
      {"HOTEL", "DINER", "RAMEN", "DISCO"}, {"ARCADE", "CINEMA", "CASINO", "GARAGE"}};
  return words[letters - 3][choice % 4];
}

// Awnings over the shops of a house that begins at `z`, no wider than the shops.
void HouseRows::AddAwnings(int side, float z, float houseLength) {
  constexpr float shopWidth = 7, width = 6, overhang = 1.5f, bottom = 2.9f, top = 3.6f;  // m; surface.frag draws the shops
  static constexpr uint32_t cloths[] = {0xC8402E, 0x1F7A6C, 0xE0A02C, 0x2C5A9C, 0x8A3A5C};
  const uint32_t cloth = dice.OneOf(cloths);
  const float s = float(side);
  SetOrigin(z + houseLength / 2, s * Course::houseDistance);
  for (float from = 0; from + shopWidth <= houseLength; from += shopWidth) {
    if (dice.Chance(0.4f)) continue;
    for (int stripe = 0; stripe < 3; ++stripe) {
      const float startZ = s * (houseLength / 2 - from - 0.5f - float(stripe) * width / 3), endZ = startZ - s * width / 3;
      const Brush brush{stripe % 2 ? 0xEFE6D4 : cloth, Surface::Leaves, .6f};
      const Vector3 edge(-s * overhang, bottom, 0), hem(-s * overhang, bottom - 0.35f, 0), wall(0, top, 0), first(0, 0, startZ),
          last(0, 0, endZ);
      props.Quad(edge + first, wall + first, wall + last, edge + last, brush);
      props.Quad(hem + first, edge + first, edge + last, hem + last, brush);
    }
  }
}

// Piers between the shops of a house that begins at `z`, and things in front of the shop windows. Uses random numbers of its own,
// so that the rest of the road stays as it is.
void HouseRows::AddShopFronts(int side, float z, float houseLength, uint32_t color) {
  constexpr float shopWidth = 7, height = 4.4f;  // m; surface.frag draws the shops
  static constexpr uint32_t cloths[] = {0xC8402E, 0x1F7A6C, 0xE0A02C, 0x2C5A9C, 0xEFE6D4};
  enum class Thing { Hedge, Parasols, Sign, FruitCrates, Nothing };
  static constexpr Thing things[] = {
      Thing::Hedge, Thing::Parasols, Thing::Sign, Thing::FruitCrates, Thing::Nothing, Thing::Nothing};
  Dice ownDice(int32_t(course.seed * 977 + uint32_t(z) * 2 + uint32_t(side > 0)));
  const float s = float(side);
  const Brush pier{Mix(color, 0xE8DCC8, 0.25f)}, wood{0x6A4C38}, leaves{0x4A7048, Surface::Leaves};
  SetOrigin(z + houseLength / 2, s * Course::houseDistance);
  for (float from = 0; from <= houseLength; from += shopWidth) {
    const float edge = s * (houseLength / 2 - from);
    props.Box(Vector3(0, 0, edge), Vector3(0.7f, height, 0.6f), pier);
    if (from + shopWidth > houseLength) break;
    const float middle = edge - s * shopWidth / 2, frontX = -s * 1.1f;
    const uint32_t cloth = ownDice.OneOf(cloths);
    switch (ownDice.OneOf(things)) {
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
      case Thing::Nothing: break;
    }
  }
}

// A vertical neon sign that is readable from both directions.
void HouseRows::AddNeonSign(int side, float z, int letters, uint32_t light) {
  constexpr float letterSpacing = 1.9f;  // m
  constexpr float bottom = 8.8f;         // m; leaves room for the camera when a car flies from a ramp onto the pavement
  SetOriginAtRoadLevel(z, float(side) * 14.6f);
  const Vector3 base = props.ToMeshSpace(Vector3(-float(side) * 1.3f, bottom, 0));
  const float yaw = props.Yaw();
  props.SetOrigin(base, yaw);
  props.Box(Vector3(0), Vector3(2.4f, float(letters) * letterSpacing + 0.5f, 0.4f), {Mix(0x1A1C28, light, 0.3f)}, {0x1A1C28});
  const char* const word = NeonWord(letters, course.seed + uint32_t(z - 4));
  for (int i = 0; i < letters; ++i) {
    const float height = letterSpacing * float(letters - 1 - i) + .4f;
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
bool HouseRows::AddHouse(int side, float z, float length) {
  constexpr float gap = 1.5f;  // m between two houses
  float height = dice.Between(0, 88);
  const bool isLow = height < 30;         // a third of the houses, to let the sky in
  if (isLow) height = 7.5f + height / 5;  // 7.5 to 13.5 m
  const float width = dice.Between(20, 30);
  const bool isStone = dice.Chance(isLow ? 0.7f : 0.35f), hasSign = !isLow && dice.Chance(0.6f);
  const float shift = course.shape == Shape::S ? .7f : 0;  // m; straight houses would stand too far off in a tight bend
  SetOrigin(z + length / 2, float(side) * (Course::houseDistance - shift + width / 2));
  const uint32_t color = isStone ? dice.OneOf(stoneColors) : dice.OneOf(glassColors);
  AddTownHouse({.size = {width, height, length - gap},
      .color = color,
      .isStone = isStone,
      .setback = hasSign ? 0 : 1.6f * float(dice.Pick(3))});
  AddShopFronts(side, z + gap / 2, length - gap, color);
  if (dice.Chance(0.45f)) AddAwnings(side, z + gap / 2, length - gap);
  if (hasSign) {
    const int letters = 3 + dice.Pick(4);
    AddNeonSign(side, z + 4, letters, dice.OneOf(neonColors));
  }
  return isLow;
}

static constexpr int barriers = 6;         // across a side street
static constexpr float barrierLength = 2;  // m

void HouseRows::CloseSideStreet(int side, float z) {
  for (int i = 0; i < barriers; ++i) {
    SetOrigin(z + barrierLength * float(i) + 1, float(side) * 13.9f);
    props.Box(Vector3(0), Vector3(0.6f, 1, 1.9f), {i % 2 ? 0xEDEAE2u : 0xD8402Cu});
  }
}

// Houses along the street with side streets between them, and more houses behind.
void HouseRows::Add() {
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
    const uint32_t color = dice.OneOf(glassColors);
    const float height = dice.Between(14, 30), d = side * dice.Between(64, 76), facadeStyle = dice.Between(0, 1);
    SetOrigin(z, d);
    props.Box(Vector3(0, -0.5f, 0), {30, height, length}, {color, Surface::Facade, facadeStyle, 0.45f}, {Shade(color, 0.6f)});
  }
}

}  // namespace content
