// The ground floors of the houses. Lengths are in m. The origin is the foot of a house's front, in its middle: x to the right of
// the road, y up, z along the road. Shops are counted from the left end of the front, as seen from the street.
#include <algorithm>
#include "content/tracks/Signs.h"
#include "content/tracks/props/HouseRows.h"

namespace content {

static constexpr float shopWidth = 7;  // must match the shops that surface.frag draws
static constexpr uint32_t cream = 0xEFE6D4;

void HouseRows::SetOriginAt(const Front& front) {
  SetOriginOnGround(front.z + front.length / 2, front.side * Course::houseDistance);
}

// Adds piers between the shops of a house, and decorations in front of the shop windows.
void HouseRows::AddShopFronts(const Front& front, uint32_t color) {
  // Shop fronts have their own random numbers, so that changes here don't alter the other houses.
  Dice shopDice(int32_t(course.seed * 977 + uint32_t(front.z) * 2 + uint32_t(front.side > 0)));
  const Brush pier{Mix(color, 0xE8DCC8, .25f)};
  SetOriginAt(front);
  for (float fromLeft = 0; fromLeft <= front.length; fromLeft += shopWidth) {
    const float leftEdge = front.side * (front.length / 2 - fromLeft);
    props.Box({0, 0, leftEdge}, {.7f, 4.4f, .6f}, pier);
    const bool hasRoomForShop = fromLeft + shopWidth <= front.length;
    if (hasRoomForShop) AddShopDecoration(front.side, leftEdge, shopDice);
  }
}

// Adds one of several decorations in front of a shop, or none. leftEdge: z where the shop begins
void HouseRows::AddShopDecoration(float side, float leftEdge, Dice& shopDice) {
  enum class Decoration { Hedge, Parasols, Sign, FruitCrates, None };
  using enum Decoration;
  static constexpr Decoration decorations[] = {Hedge, Parasols, Sign, FruitCrates, None, None};
  static constexpr uint32_t colors[] = {0xC8402E, 0x1F7A6C, 0xE0A02C, 0x2C5A9C, cream};
  const uint32_t color = shopDice.OneOf(colors);
  const Brush wood{0x6A4C38}, leaves{0x4A7048, Surface::Leaves};
  const float middle = leftEdge - side * shopWidth / 2, pavementX = -side * 1.1f;
  switch (shopDice.OneOf(decorations)) {
    case Hedge:
      props.Box({pavementX, 0, middle}, {.6f, .45f, 5}, wood);
      props.Box({pavementX, .45f, middle}, {.5f, .6f, 4.9f}, leaves);
      break;
    case Parasols:
      for (float offset : {-1.7f, 1.7f}) {
        props.Column({pavementX, 0, middle + offset}, .07f, .07f, 2.4f, 3, wood, Ends::Open);
        props.Column({pavementX, 2.2f, middle + offset}, 1.1f, .05f, .5f, 6, Brush::Translucent(color, .6f), Ends::Open);
      }
      break;
    case Sign:  // hangs out over the pavement
      props.Box({-side * 1.25f, 4.8f, leftEdge}, {2, .9f, .14f}, SignBrush(color, Board::Advert, shopDice.Next()), wood);
      break;
    case FruitCrates: props.Box({-side * .7f, 0, middle}, {.9f, .8f, 3.8f}, wood, {color}); break;
    case None: break;
  }
}

static constexpr float awningWidth = 6;

// Adds awnings over some of the shops of a house, all in the same colour.
void HouseRows::AddAwnings(const Front& front) {
  constexpr float margin = (shopWidth - awningWidth) / 2;  // on each side of an awning
  static constexpr uint32_t cloths[] = {0xC8402E, 0x1F7A6C, 0xE0A02C, 0x2C5A9C, 0x8A3A5C};
  const uint32_t cloth = dice.OneOf(cloths);
  SetOriginAt(front);
  for (float fromLeft = 0; fromLeft + shopWidth <= front.length; fromLeft += shopWidth) {
    const bool hasAwning = !dice.Chance(.4f);
    if (hasAwning) AddAwning(front.side, /*left=*/front.length / 2 - fromLeft - margin, cloth);
  }
}

// Adds a striped awning. left: distance of its left end from the middle of the front
void HouseRows::AddAwning(float side, float left, uint32_t cloth) {
  constexpr float overhang = 1.5f, wallY = 3.6f, edgeY = 2.9f;
  const Vector3 hem(0, -.35f, 0);  // hangs down from the edge
  constexpr int stripes = 3;
  for (int stripe = 0; stripe < stripes; ++stripe) {
    const float startZ = side * (left - float(stripe) * awningWidth / stripes);
    const float endZ = startZ - side * awningWidth / stripes;
    const Vector3 wallStart(0, wallY, startZ), wallEnd(0, wallY, endZ);
    const Vector3 edgeStart(-side * overhang, edgeY, startZ), edgeEnd(-side * overhang, edgeY, endZ);
    const Brush brush = Brush::Translucent(stripe % 2 ? cream : cloth, .6f);
    props.Quad(edgeStart, wallStart, wallEnd, edgeEnd, brush);
    props.Quad(edgeStart + hem, edgeStart, edgeEnd, edgeEnd + hem, brush);
  }
}

// Adds a vertical neon sign that is readable from both directions.
void HouseRows::AddNeonSign(float side, float z, std::string_view word, uint32_t color) {
  constexpr float letterSpacing = 1.9f;
  constexpr float bottom = 8.8f;            // leaves room for the camera when a car flies from a ramp onto the pavement
  constexpr float balconyDistance = 14.6f;  // from the road's middle; balconies stand out .9 m from the houses
  constexpr float signOffset = 1.3f;        // from the balconies to the sign's middle
  SetOriginAtRoadLevel(z, side * balconyDistance);
  const Vector3 base = props.ToMeshSpace(Vector3(-side * signOffset, bottom, 0));
  const float yaw = props.Yaw();
  props.SetOrigin(base, yaw);
  const float height = float(word.size()) * letterSpacing;
  props.Box(Vector3(0), {2.4f, height + .5f, .4f}, {Mix(0x1A1C28, color, .3f)}, {0x1A1C28});
  for (size_t i = 0; i < word.size(); ++i) {
    const float letterY = letterSpacing * float(word.size() - 1 - i) + .4f;
    const uint32_t letterColor = Shade(color, std::min(1.f, dice.Between(.8f, 1.6f)));  // some letters have faded
    for (const float rotation : {0.f, Pi}) {
      props.SetOrigin(base, yaw + rotation);
      AddNeonLetter(word[i], {0, letterY, -.22f}, letterColor);
    }
  }
}

}  // namespace content
