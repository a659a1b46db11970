// Coins that turn while they fly: "coin/gold7" is the eighth of twelve frames of a full turn.
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::coins {
namespace {

struct Coin {
  std::string_view name;
  Color light;  // at the upper edge
  Color deep;   // at the lower edge
  // angle: radians by which the coin has turned about its vertical axis; 0 shows its face
  void (*paint)(Drawing& d, const Coin& coin, float angle);

  Paint Face() const { return Paint::Down(light, deep, 5, 59); }
};

constexpr float middle = 32;  // x and y of a coin's centre

// Returns the width of a coin that has turned, as a share of its full width.
float VisibleWidth(float angle) {
  constexpr float edgeWidth = .12f;  // keeps a coin visible when only its edge is seen
  return std::max(std::abs(std::cos(angle)), edgeWidth);
}

// Returns a star that is narrowed like a coin that has turned. width: see VisibleWidth
Path TurnedStar(float y, float radius, float innerRadius, float width) {
  Path star = Path::Star(middle, y, radius, innerRadius);
  for (auto& point : star.points) point.position.x = middle + (point.position.x - middle) * width;
  return star;
}

void PaintCoin(Drawing& d, const Coin& coin, float angle) {
  const float width = VisibleWidth(angle);
  const float rimX = middle + 5 * std::sin(angle);  // the rim shows from the side
  const Path rim = Path::Ellipse(rimX, middle, 27 * width, 27);
  const Path face = Path::Ellipse(middle, middle, 27 * width, 27);
  const Path groove = Path::Ellipse(middle, middle, 21 * width, 21);
  const Path gleam = Path::Ellipse(middle - 9 * width, 20, 7 * width, 5);
  d.Fill(rim, coin.deep.Darker(.35f));
  d.Fill(face, coin.Face());
  d.Outline(groove, /*thickness=*/2.5f, coin.deep.Darker(.2f));
  d.Fill(TurnedStar(middle, 14, 6.4f, width), coin.deep.Darker(.25f));
  d.Fill(gleam, Color{1, 1, 1, .55f}, /*blur=*/2);
}

void PaintStar(Drawing& d, const Coin& coin, float angle) {
  const Path star = TurnedStar(/*y=*/33, 30, 13.5f, VisibleWidth(angle));
  d.Outline(star, /*thickness=*/5, coin.deep.Darker(.35f));
  d.Fill(star, coin.Face());
}

const Coin coins[] = {
    {"silver", Color::Hex(0x9BF07A), Color::Hex(0x2E9E3F), PaintCoin},  // cash, which is green
    {"gold", Color::Hex(0xFFE46B), Color::Hex(0xD97A00), PaintCoin},
    {"star", Color::Hex(0xFFEE66), Color::Hex(0xE08A00), PaintStar},
    {"power", Color::Hex(0x7AD2FF), Color::Hex(0x0B6FD0), PaintCoin},
    {"respect", Color::Hex(0xD79BFF), Color::Hex(0x7A2FBE), PaintCoin},
};

Sprite CoinSprite(std::string_view name, float frame, Color /*color*/) {
  const auto* coin = std::ranges::find(coins, name, &Coin::name);
  if (coin == std::end(coins)) return {};
  constexpr float twelfthTurn = .5236f;  // radians
  return {.size = {64, 64}, .paint = [coin, angle = frame * twelfthTurn](Drawing& d) { coin->paint(d, *coin, angle); }};
}

const SpriteFamily coinFamily("coin", &CoinSprite);

}  // namespace
}  // namespace content::coins
