// Buildings and boards that several areas have.
#include <algorithm>
#include "content/pictures/Lettering.h"
#include "content/tracks/Signs.h"
#include "content/tracks/props/CommonProps.h"
#include "content/tracks/props/Letters.h"

namespace content {

// Adds a house whose ground floor is one business, or several shops. The upper storeys stand back behind a cornice.
void CommonProps::AddTownHouse(const TownHouse& house) {
  const auto& [size, color, isStone, setback] = house;
  constexpr float shopHeight = 4.9f, buriedDepth = .5f;  // m
  using enum Brush::Trade;
  static constexpr Brush::Trade trades[] = {Mixed, Mixed, Mixed, Mixed, Shops, Bars, Lobbies, Garages};  // half are Mixed
  const float facadeStyle = isStone ? dice.Between(.55f, 1) : dice.Between(0, .45f);
  const Brush::Trade trade = dice.OneOf(trades);
  const float shopSeed = float(dice.Pick(99));
  const Brush shops = Brush::Shop(Shade(color, .8f), {.seed = shopSeed, .trade = trade});
  const Brush face = Brush::Facade(color, {.style = facadeStyle, .litWindows = .45f}), roof{Shade(color, .6f)},
              trim{Mix(color, 0xE8DCC8, .5f)};
  const float base = shopHeight - buriedDepth, height = size.y - shopHeight, width = size.x - 2 * setback;
  props.Box({0, -buriedDepth, 0}, {size.x, shopHeight, size.z}, shops, roof);
  props.Box({0, base, 0}, {size.x + .5f, .45f, size.z + .3f}, trim);
  props.Box({0, base + .4f, 0}, {width, height, size.z}, face, roof);
  if (isStone) props.Box({0, base + height, 0}, {size.x + .8f - 2 * setback, .8f, size.z + .3f}, trim, roof);

  // Details of the lower storeys, which the player passes closely: balconies, or a ledge on each floor.
  constexpr float storeyHeight = 3.4f;  // m; surface.frag draws the windows at this distance
  constexpr float nearHeight = 14;      // m; higher storeys have no details
  // A second random choice from the same number, since another roll of the dice would change all props that follow.
  const bool isOdd = int(facadeStyle * 97) % 2;
  const bool hasBalconies = isStone && isOdd;
  const Vector3 balconySize(width + 1.7f, .95f, size.z * .72f), ledgeSize(width + .4f, .2f, size.z);
  const Vector3 detailSize = hasBalconies ? balconySize : ledgeSize;
  const Brush detailBrush = hasBalconies ? Brush{Mix(color, 0x2C3038, .55f)} : trim;
  for (float y = base + .4f + storeyHeight; y < std::min(nearHeight, height); y += storeyHeight)
    props.Box({0, y - .1f, 0}, detailSize, detailBrush);

  const bool isTower = size.y >= 30;
  if (isTower) AddTowerTop(size, face, roof);
}

// Adds a smaller top to a tall house, and sometimes an antenna. size: of the house
void CommonProps::AddTowerTop(const Vector3& size, const Brush& face, const Brush& roof) {
  props.Box({0, size.y - .5f, 0}, {size.x * .6f, size.y * .12f, size.z * .6f}, face, roof);
  const bool hasAntenna = dice.Chance(.4f);
  if (hasAntenna) props.Beam({0, size.y * 1.1f, 0}, {0, size.y * 1.3f, 0}, .5f, roof);
}

void CommonProps::AddBillboard(const Vector3& base, float mastHeight, Vector2 size, uint32_t choice) {
  static constexpr uint32_t posters[] = {0xD8572A, 0x1C7C8C, 0x7A2E6E, 0x2C5AA8};
  const Brush steel{0x5A5550}, poster = SignBrush(posters[choice % std::size(posters)], Board::Advert, choice);
  const Vector3 mastTop = base + Vector3(0, mastHeight, 0);
  props.Beam(base, mastTop, .6f, steel);
  props.Box(mastTop, {size, .5f}, poster, steel);
}

// Adds a gable roof with its ridge along the road.
void CommonProps::AddGable(Vector3 base, Vector3 size, const Brush& roof, const Brush& wall) {
  constexpr float eaves = .7f;  // how far the roof projects beyond the walls, in m
  const float x = size.x / 2, z = size.z / 2;
  const Vector3 front = base + Vector3(0, size.y, -z - eaves), back = base + Vector3(0, size.y, z + eaves);
  for (float side : {-1.f, 1.f}) {
    const Vector3 toEaves(side * (x + eaves), -size.y - .4f, 0);
    if (side > 0) props.Quad(front + toEaves, front, back, back + toEaves, roof);
    else props.Quad(back + toEaves, back, front, front + toEaves, roof);
  }
  props.Triangle(base + Vector3(-x, 0, -z), base + Vector3(0, size.y, -z), base + Vector3(x, 0, -z), wall);
  props.Triangle(base + Vector3(x, 0, z), base + Vector3(0, size.y, z), base + Vector3(-x, 0, z), wall);
}

// Adds a letter of neon tubes that faces the drivers on the street. base: middle of the letter's lower edge
void CommonProps::AddNeonLetter(char letter, const Vector3& base, uint32_t color, float height) {
  const float tube = height > 2 ? .15f * height : .3f;  // width of the tubes, in m
  const float unit = height / Lettering::letterHeight;  // size of the units in which letters are drawn, in m
  const auto toPlane = [&](Vector2 p) { return Vector2((p.x - 5) * unit, height - p.y * unit); };
  DrawLetter(letter, toPlane, tube / 2, [&](const std::array<Vector2, 4>& corners) {
    const auto corner = [&](int i) { return base + Vector3(corners[size_t(i)], 0); };
    props.Quad(corner(0), corner(1), corner(2), corner(3), {color, Surface::Glow});
  });
}

}  // namespace content
