#include "content/tracks/props/HouseRows.h"
#include <algorithm>
#include "content/tracks/Signs.h"

namespace content {

static constexpr float shopWidth = 7;  // m, as surface.frag draws them

static constexpr uint32_t cream = 0xEFE6D4;
static constexpr uint32_t glassColors[] = {0x3C5878, 0x50607E, 0x2F4A66, 0x6A5E70, 0x7C6A66};
static constexpr uint32_t stoneColors[] = {0x9A6450, 0xB49A7C, 0x7E8C88, 0xA88468, 0x8C5A54};
static constexpr uint32_t neonColors[] = {0xFF4FA0, 0xFFB02E, 0x35D8FF, 0xFF5A3C};

// Returns a word for a neon sign. letters: length of the word, 3 to 6
static const char* NeonWord(int letters, uint32_t choice) {
  static constexpr const char* words[][4] = {{"BAR", "GYM", "SPA", "PHO"}, {"CLUB", "FOOD", "TAXI", "ROCK"},
      {"HOTEL", "DINER", "RAMEN", "DISCO"}, {"ARCADE", "CINEMA", "CASINO", "GARAGE"}};
  return words[letters - 3][choice % 4];
}

// The next two functions go along a house from shop to shop. `from` is the distance in m from the house's left end, as seen from
// the street, where surface.frag begins to draw the shops.

// Adds striped awnings over the shops of a house, no wider than the shops.
void HouseRows::AddAwnings(float side, float z, float houseLength) {
  constexpr float width = 6, overhang = 1.5f, bottom = 2.9f, top = 3.6f, hem = .35f;  // m
  constexpr float margin = (shopWidth - width) / 2;                                   // m on each side of an awning
  constexpr int stripes = 3;
  static constexpr uint32_t cloths[] = {0xC8402E, 0x1F7A6C, 0xE0A02C, 0x2C5A9C, 0x8A3A5C};
  const uint32_t cloth = dice.OneOf(cloths);
  SetOriginOnGround(z + houseLength / 2, side * Course::houseDistance);
  for (float from = 0; from + shopWidth <= houseLength; from += shopWidth) {
    const bool hasAwning = !dice.Chance(.4f);
    if (!hasAwning) continue;
    for (int stripe = 0; stripe < stripes; ++stripe) {
      const float startZ = side * (houseLength / 2 - from - margin - float(stripe) * width / stripes);
      const float endZ = startZ - side * width / stripes;
      const Brush brush = Brush::Translucent(stripe % 2 ? cream : cloth, .6f);
      const auto atWall = [&](float pointZ) { return Vector3(0, top, pointZ); };
      const auto atEdge = [&](float pointZ) { return Vector3(-side * overhang, bottom, pointZ); };
      const auto belowEdge = [&](float pointZ) { return Vector3(-side * overhang, bottom - hem, pointZ); };
      props.Quad(atEdge(startZ), atWall(startZ), atWall(endZ), atEdge(endZ), brush);
      props.Quad(belowEdge(startZ), atEdge(startZ), atEdge(endZ), belowEdge(endZ), brush);
    }
  }
}

// Adds piers between the shops of a house, and objects in front of the shop windows. These have random numbers of their own, so
// that changes here don't alter the other houses.
void HouseRows::AddShopFronts(float side, float z, float houseLength, uint32_t color) {
  constexpr float height = 4.4f;  // m
  Dice ownDice(int32_t(course.seed * 977 + uint32_t(z) * 2 + uint32_t(side > 0)));
  const Brush pier{Mix(color, 0xE8DCC8, .25f)};
  SetOriginOnGround(z + houseLength / 2, side * Course::houseDistance);
  for (float from = 0; from <= houseLength; from += shopWidth) {
    const float edge = side * (houseLength / 2 - from);
    props.Box({0, 0, edge}, {.7f, height, .6f}, pier);
    if (from + shopWidth > houseLength) break;
    AddShopThing(side, edge, ownDice);
  }
}

// Adds one of several objects in front of a shop, or none. edge: where the shop begins, relative to the origin
void HouseRows::AddShopThing(float side, float edge, Dice& ownDice) {
  enum class ShopThing { Hedge, Parasols, Sign, FruitCrates, Nothing };
  static constexpr ShopThing things[] = {
      ShopThing::Hedge, ShopThing::Parasols, ShopThing::Sign, ShopThing::FruitCrates, ShopThing::Nothing, ShopThing::Nothing};
  static constexpr uint32_t cloths[] = {0xC8402E, 0x1F7A6C, 0xE0A02C, 0x2C5A9C, cream};
  const uint32_t cloth = ownDice.OneOf(cloths);  // colour
  const Brush wood{0x6A4C38}, leaves{0x4A7048, Surface::Leaves};
  const float middle = edge - side * shopWidth / 2, frontX = -side * 1.1f;
  switch (ownDice.OneOf(things)) {
    case ShopThing::Hedge:
      props.Box({frontX, 0, middle}, {.6f, .45f, 5}, wood);
      props.Box({frontX, .45f, middle}, {.5f, .6f, 4.9f}, leaves);
      break;
    case ShopThing::Parasols:
      for (float offset : {-1.7f, 1.7f}) {
        props.Column({frontX, 0, middle + offset}, .07f, .07f, 2.4f, 3, wood, Ends::Open);
        props.Column({frontX, 2.2f, middle + offset}, 1.1f, .05f, .5f, 6, Brush::Translucent(cloth, .6f), Ends::Open);
      }
      break;
    case ShopThing::Sign:  // a sign that hangs out over the pavement
      props.Box({-side * 1.25f, 4.8f, edge}, {2, .9f, .14f}, SignBrush(cloth, Board::Advert, ownDice.Next()), wood);
      break;
    case ShopThing::FruitCrates: props.Box({-side * .7f, 0, middle}, {.9f, .8f, 3.8f}, wood, {cloth}); break;
    case ShopThing::Nothing: break;
  }
}

// Adds a vertical neon sign that is readable from both directions.
void HouseRows::AddNeonSign(float side, float z, int letterCount, uint32_t light, uint32_t choice) {
  constexpr float letterSpacing = 1.9f;     // m
  constexpr float bottom = 8.8f;            // m; leaves room for the camera when a car flies from a ramp onto the pavement
  constexpr float balconyDistance = 14.6f;  // m from the road's middle; they stand out .9 m from the houses
  constexpr float signOffset = 1.3f;        // m from the balconies to the sign's middle
  SetOriginAtRoadLevel(z, side * balconyDistance);
  const Vector3 base = props.ToMeshSpace(Vector3(-side * signOffset, bottom, 0));
  const float yaw = props.Yaw();
  props.SetOrigin(base, yaw);
  props.Box(Vector3(0), {2.4f, float(letterCount) * letterSpacing + .5f, .4f}, {Mix(0x1A1C28, light, .3f)}, {0x1A1C28});
  const char* const word = NeonWord(letterCount, choice);
  for (int i = 0; i < letterCount; ++i) {
    const float height = letterSpacing * float(letterCount - 1 - i) + .4f;
    const uint32_t color = Shade(light, std::min(1.f, dice.Between(.8f, 1.6f)));  // some letters have faded
    for (const float rotation : {0.f, Pi}) {
      props.SetOrigin(base, yaw + rotation);
      AddNeonLetter(word[i], {0, height, -.22f}, color);
    }
  }
}

// Adds a house and what belongs to its ground floor. Returns whether the house is so low that others are visible behind it. All
// properties use the same random generator, so drawing them in another order would change the houses.
bool HouseRows::AddHouse(float side, float z, float length) {
  constexpr float gap = 1.5f;  // m between two houses
  // m. A third of the houses are low, to let the sky in: values below 30 are reduced to between 7.5 and 13.5.
  float height = dice.Between(0, 88);
  const bool isLow = height < 30;
  if (isLow) height = 7.5f + height / 5;
  const float width = dice.Between(20, 30);
  const bool isStone = dice.Chance(isLow ? .7f : .35f), hasSign = !isLow && dice.Chance(.6f);
  // m towards the road. In a tight bend, the middle of a straight house would otherwise be too far from the road.
  const float shift = course.shape == Shape::S ? .7f : 0;
  SetOriginOnGround(z + length / 2, side * (Course::houseDistance - shift + width / 2));
  const uint32_t color = isStone ? dice.OneOf(stoneColors) : dice.OneOf(glassColors);
  AddTownHouse({.size = {width, height, length - gap},
      .color = color,
      .isStone = isStone,
      .setback = hasSign ? 0 : 1.6f * float(dice.Pick(3))});
  AddShopFronts(side, z + gap / 2, length - gap, color);
  if (dice.Chance(.45f)) AddAwnings(side, z + gap / 2, length - gap);
  if (hasSign) {
    const int letters = 3 + dice.Pick(4);
    constexpr float fromCorner = 4;  // m
    AddNeonSign(side, z + fromCorner, letters, dice.OneOf(neonColors), /*choice=*/course.seed + uint32_t(z));
  }
  return isLow;
}

static constexpr int barriers = 6;         // across a side street
static constexpr float barrierLength = 2;  // m

void HouseRows::CloseSideStreet(float side, float z) {
  constexpr float behindKerb = 13.9f;  // m from the road's middle
  for (int i = 0; i < barriers; ++i) {
    SetOriginOnGround(z + barrierLength * float(i) + barrierLength / 2, side * behindKerb);
    props.Box(Vector3(0), {.6f, 1, 1.9f}, {i % 2 ? 0xEDEAE2u : 0xD8402Cu});
  }
}

// Adds houses along the street with side streets between them, and more houses behind.
void HouseRows::Add() {
  std::vector<BackHouse> backRow;
  for (float side : {-1.f, 1.f}) AddFrontRow(side, backRow);
  AddBackRow(backRow);
}

void HouseRows::AddFrontRow(float side, std::vector<BackHouse>& backRow) {
  float lengthFactor = 1;  // short houses follow a tight bend
  if (course.shape == Shape::S) lengthFactor = .7f;
  else if (course.sweep) lengthFactor = .5f;
  constexpr float minLength = 10;        // m, of a house
  constexpr float overlap = 14;          // m by which a house behind a low one is longer
  constexpr float backHouseLength = 37;  // m, of a house behind a side street
  for (float z = 0; z < course.length - minLength;) {
    float length = dice.Between(20, 34) * lengthFactor;
    if (z + length > course.length) length = course.length - z;
    const bool showsBackRow = AddHouse(side, z, length);
    if (showsBackRow) backRow.push_back({.side = side, .z = z + length / 2, .length = length + overlap});
    z += length;

    const bool hasSideStreet = dice.Chance(.25f);
    if (!hasSideStreet) continue;
    constexpr float sideStreetWidth = barriers * barrierLength;
    CloseSideStreet(side, z);
    backRow.push_back({.side = side, .z = z + sideStreetWidth / 2, .length = backHouseLength});
    z += sideStreetWidth;
  }
}

void HouseRows::AddBackRow(const std::vector<BackHouse>& houses) {
  for (const auto& [side, z, length] : houses) {
    const uint32_t color = dice.OneOf(glassColors);
    const float height = dice.Between(14, 30), d = side * dice.Between(64, 76), facadeStyle = dice.Between(0, 1);
    SetOriginOnGround(z, d);
    props.Box(
        {0, -.5f, 0}, {30, height, length}, Brush::Facade(color, {.style = facadeStyle, .litWindows = .45f}), {Shade(color, .6f)});
  }
}

}  // namespace content
