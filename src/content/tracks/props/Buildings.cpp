// Buildings and boards that several areas have. Lengths are in m: x to the right, y up, z along the road.
#include <algorithm>
#include "content/pictures/Lettering.h"
#include "content/tracks/Signs.h"
#include "content/tracks/props/CommonProps.h"
#include "content/tracks/props/Letters.h"

namespace content {

// ---- town houses

// The ground floor is one business, or several shops. The upper storeys stand back behind a cornice.
static constexpr float groundFloorHeight = 4.9f, buriedDepth = .5f;
static constexpr float corniceY = groundFloorHeight - buriedDepth, upperStoreysY = corniceY + .4f;

namespace {
struct HousePaint {
  Brush shops, face, trim, roof;
};
}  // namespace

static void BuildTownHouse(MeshBuilder& builder, const TownHouse& house, const HousePaint& paint) {
  const Vector3& size = house.size;
  const float upperHeight = size.y - groundFloorHeight, upperWidth = size.x - 2 * house.setback;
  builder.Box({0, -buriedDepth, 0}, {size.x, groundFloorHeight, size.z}, paint.shops, paint.roof);
  builder.Box({0, corniceY, 0}, {size.x + .5f, .45f, size.z + .3f}, paint.trim);
  builder.Box({0, upperStoreysY, 0}, {upperWidth, upperHeight, size.z}, paint.face, paint.roof);
  if (!house.isStone) return;
  const Vector3 upperCornice(size.x + .8f - 2 * house.setback, .8f, size.z + .3f);
  const float roofY = size.y - buriedDepth;
  builder.Box({0, roofY, 0}, upperCornice, paint.trim, paint.roof);
}

// Builds a balcony or a ledge at each of the lower storeys, which the player passes closely.
static void BuildLedges(MeshBuilder& builder, const TownHouse& house, const Vector3& ledgeSize, const Brush& brush) {
  constexpr float storeyHeight = 3.4f;  // surface.frag draws the windows with this spacing
  constexpr float nearHeight = 14;      // higher storeys have no ledges
  const float top = std::min(nearHeight, house.size.y - groundFloorHeight);
  for (float y = upperStoreysY + storeyHeight; y < top; y += storeyHeight) builder.Box({0, y - .1f, 0}, ledgeSize, brush);
}

// Builds a smaller top on a tall house.
static void BuildTowerTop(MeshBuilder& builder, const Vector3& houseSize, const HousePaint& paint, bool hasAntenna) {
  const Vector3 topSize(houseSize.x * .6f, houseSize.y * .12f, houseSize.z * .6f);
  builder.Box({0, houseSize.y - buriedDepth, 0}, topSize, paint.face, paint.roof);
  if (hasAntenna) builder.Beam({0, houseSize.y * 1.1f, 0}, {0, houseSize.y * 1.3f, 0}, .5f, paint.roof);
}

void CommonProps::AddTownHouse(const TownHouse& house) {
  using enum Brush::Trade;
  static constexpr Brush::Trade trades[] = {Mixed, Mixed, Mixed, Mixed, Shops, Bars, Lobbies, Garages};  // half are Mixed
  constexpr uint32_t sandstone = 0xE8DCC8, iron = 0x2C3038;
  const float facadeStyle = house.isStone ? dice.Between(.55f, 1) : dice.Between(0, .45f);
  const Brush::Trade trade = dice.OneOf(trades);
  const float shopSeed = float(dice.Pick(99));
  const HousePaint paint{
      .shops = Brush::Shop(Shade(house.color, .8f), {.seed = shopSeed, .trade = trade}),
      .face = Brush::Facade(house.color, {.style = facadeStyle, .litWindows = .45f}),
      .trim = {Mix(house.color, sandstone, .5f)},
      .roof = {Shade(house.color, .6f)},
  };
  BuildTownHouse(props, house, paint);

  // Half of the stone houses have balconies. An additional random number would change all props that follow, so the choice depends
  // on facadeStyle, which is random, too.
  const bool hasBalconies = house.isStone && int(facadeStyle * 97) % 2 == 1;
  const float upperWidth = house.size.x - 2 * house.setback, depth = house.size.z;
  if (hasBalconies) BuildLedges(props, house, {upperWidth + 1.7f, .95f, depth * .72f}, {Mix(house.color, iron, .55f)});
  else BuildLedges(props, house, {upperWidth + .4f, .2f, depth}, paint.trim);

  const bool isTower = house.size.y >= 30;
  if (isTower) BuildTowerTop(props, house.size, paint, /*hasAntenna=*/dice.Chance(.4f));
}

// ---- parts of other buildings

void CommonProps::AddGable(Vector3 base, Vector3 size, const Brush& roof, const Brush& wall) {
  constexpr float eaves = .7f;      // how far the roof projects beyond the walls
  constexpr float eavesDrop = .4f;  // how far it reaches below their upper edge
  const float x = size.x / 2, z = size.z / 2;
  const Vector3 frontRidge = base + Vector3(0, size.y, -z - eaves), backRidge = base + Vector3(0, size.y, z + eaves);
  const Vector3 toLeftEaves(-(x + eaves), -size.y - eavesDrop, 0), toRightEaves(x + eaves, -size.y - eavesDrop, 0);
  props.Quad(backRidge + toLeftEaves, backRidge, frontRidge, frontRidge + toLeftEaves, roof);
  props.Quad(frontRidge + toRightEaves, frontRidge, backRidge, backRidge + toRightEaves, roof);

  // The walls below both ends of the ridge
  props.Triangle(base + Vector3(-x, 0, -z), base + Vector3(0, size.y, -z), base + Vector3(x, 0, -z), wall);
  props.Triangle(base + Vector3(x, 0, z), base + Vector3(0, size.y, z), base + Vector3(-x, 0, z), wall);
}

void CommonProps::AddBillboard(const Vector3& base, float mastHeight, Vector2 size, uint32_t posterNumber) {
  static constexpr uint32_t colors[] = {0xD8572A, 0x1C7C8C, 0x7A2E6E, 0x2C5AA8};
  const Brush steel{0x5A5550}, poster = SignBrush(colors[posterNumber % std::size(colors)], Board::Advert, posterNumber);
  const Vector3 mastTop = base + Vector3(0, mastHeight, 0);
  props.Beam(base, mastTop, .6f, steel);
  props.Box(mastTop, {size, .5f}, poster, steel);
}

void CommonProps::AddNeonLetter(char letter, const Vector3& base, uint32_t color, float height) {
  const float tubeWidth = std::max(.3f, .15f * height);
  const float unit = height / Lettering::letterHeight;  // m for each unit of the letter's drawing
  constexpr float middle = 5;                           // units from the drawing's left edge, where x is 0, to the letter's middle
  const auto toPlane = [&](Vector2 p) { return Vector2((p.x - middle) * unit, height - p.y * unit); };
  for (const StrokePart& part : PaintedStrokes(letter, toPlane, tubeWidth / 2)) {
    const auto corner = [&](size_t i) { return base + Vector3(part[i], 0); };
    props.Quad(corner(0), corner(1), corner(2), corner(3), {color, Surface::Glow});
  }
}

}  // namespace content
