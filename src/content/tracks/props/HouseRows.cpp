#include "content/tracks/props/HouseRows.h"

namespace content {

static constexpr uint32_t glassColors[] = {0x3C5878, 0x50607E, 0x2F4A66, 0x6A5E70, 0x7C6A66};
static constexpr uint32_t stoneColors[] = {0x9A6450, 0xB49A7C, 0x7E8C88, 0xA88468, 0x8C5A54};
static constexpr uint32_t neonColors[] = {0xFF4FA0, 0xFFB02E, 0x35D8FF, 0xFF5A3C};

// Returns a word for a neon sign. letters: length of the word, 3 to 6
static std::string_view NeonWord(int letters, uint32_t choice) {
  static constexpr std::string_view words[][4] = {
      {"BAR", "GYM", "SPA", "PHO"},
      {"CLUB", "FOOD", "TAXI", "ROCK"},
      {"HOTEL", "DINER", "RAMEN", "DISCO"},
      {"ARCADE", "CINEMA", "CASINO", "GARAGE"},
  };
  return words[letters - 3][choice % 4];
}

// ---- a house

static constexpr float lowHeight = 30;  // m; houses below this are low

// A third of the houses are low, to let the sky in: values below lowHeight are reduced to between 7.5 and 13.5.
float HouseRows::DrawHeight() {
  const float height = dice.Between(0, 88);
  return height < lowHeight ? 7.5f + height / 5 : height;
}

// All properties use the same random generator, so drawing them in another order would change the houses.
bool HouseRows::AddHouse(const Front& front) {
  const auto& [side, z, length] = front;
  constexpr float gap = 1.5f;  // m between two houses
  const float height = DrawHeight(), width = dice.Between(20, 30);
  const bool isLow = height < lowHeight;
  const bool isStone = dice.Chance(isLow ? .7f : .35f);
  const bool hasSign = !isLow && dice.Chance(.6f);
  const uint32_t color = isStone ? dice.OneOf(stoneColors) : dice.OneOf(glassColors);
  const float setback = hasSign ? 0 : 1.6f * float(dice.Pick(3));

  // m towards the road. In a tight bend, the middle of a straight house would otherwise be too far from the road.
  const float shift = course.shape == Shape::S ? .7f : 0;
  SetOriginOnGround(z + length / 2, side * (Course::houseDistance - shift + width / 2));
  AddTownHouse({.size = {width, height, length - gap}, .color = color, .isStone = isStone, .setback = setback});

  const Front groundFloor{.side = side, .z = z + gap / 2, .length = length - gap};
  AddShopFronts(groundFloor, color);
  if (dice.Chance(.45f)) AddAwnings(groundFloor);
  if (hasSign) {
    constexpr float fromCorner = 4;  // m
    const std::string_view word = NeonWord(/*letters=*/3 + dice.Pick(4), /*choice=*/course.seed + uint32_t(z));
    AddNeonSign(side, z + fromCorner, word, dice.OneOf(neonColors));
  }
  return isLow;
}

// ---- rows

static constexpr int barriers = 6;         // across a side street
static constexpr float barrierLength = 2;  // m

void HouseRows::CloseSideStreet(float side, float z) {
  constexpr float behindKerb = 13.9f;  // m from the road's middle
  for (int i = 0; i < barriers; ++i) {
    SetOriginOnGround(z + barrierLength * float(i) + barrierLength / 2, side * behindKerb);
    props.Box(Vector3(0), {.6f, 1, 1.9f}, {i % 2 ? 0xEDEAE2u : 0xD8402Cu});
  }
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
    const bool showsBackRow = AddHouse({.side = side, .z = z, .length = length});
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
    const float height = dice.Between(14, 30), distance = dice.Between(64, 76), facadeStyle = dice.Between(0, 1);
    const Brush face = Brush::Facade(color, {.style = facadeStyle, .litWindows = .45f}), roof{Shade(color, .6f)};
    SetOriginOnGround(z, side * distance);
    props.Box({0, -.5f, 0}, {30, height, length}, face, roof);
  }
}

void HouseRows::Add() {
  std::vector<BackHouse> backRow;
  for (float side : {-1.f, 1.f}) AddFrontRow(side, backRow);
  AddBackRow(backRow);
}

}  // namespace content
