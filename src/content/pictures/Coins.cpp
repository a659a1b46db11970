// Coins that turn while they fly: "coin/gold7" is the eighth of twelve frames of a full turn.
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::coins {
namespace {

struct CoinKind {
  std::string_view name;
  Color light, deep;  // colours of its upper and its lower edge
};
const CoinKind coinKinds[] = {
    // Cash is called silver here, and is green.
    {"silver", Color::Hex(0x9BF07A), Color::Hex(0x2E9E3F)},
    {"gold", Color::Hex(0xFFE46B), Color::Hex(0xD97A00)},
    {"star", Color::Hex(0xFFEE66), Color::Hex(0xE08A00)},
    {"power", Color::Hex(0x7AD2FF), Color::Hex(0x0B6FD0)},
    {"respect", Color::Hex(0xD79BFF), Color::Hex(0x7A2FBE)},
};

// Narrows a shape towards the picture's middle, so that it seems to turn about its vertical axis.
Path Turned(Path path, float width) {
  for (auto& point : path.points) point.position.x = 32 + (point.position.x - 32) * width;
  return path;
}

void PaintCoin(Drawing& d, const CoinKind& kind, float angle) {   // angle: radians; 0 shows the coin's face
  const float width = std::max(std::abs(std::cos(angle)), .12f);  // keeps a coin visible when it is seen from its edge
  const float rimOffset = 5 * std::sin(angle);                    // the rim shows from the side
  const Color edge = kind.deep.Darker(.35f);
  const Paint face = Paint::Down(kind.light, kind.deep, 5, 59);
  if (kind.name == "star") {  // stars fly together with gold
    Path star = Turned(Path::Star(32, 33, 30, 13.5f), width);
    d.Outline(star, 5, edge);
    return d.Fill(star, face);
  }
  d.Fill(Path::Ellipse(32 + rimOffset, 32, 27 * width, 27), edge);
  d.Fill(Path::Ellipse(32, 32, 27 * width, 27), face);
  d.Outline(Path::Ellipse(32, 32, 21 * width, 21), 2.5f, kind.deep.Darker(.2f));
  d.Fill(Turned(Path::Star(32, 32, 14, 6.4f), width), kind.deep.Darker(.25f));
  d.Fill(Path::Ellipse(32 - 9 * width, 20, 7 * width, 5), Color{1, 1, 1, .55f}, 2);
}

Sprite Coin(std::string_view name, float frame, Color) {
  constexpr float twelfthTurn = .5236f;  // radians
  for (const CoinKind& kind : coinKinds)
    if (kind.name == name)
      return {.size = {64, 64}, .paint = [kind, angle = frame * twelfthTurn](Drawing& d) { PaintCoin(d, kind, angle); }};
  return {};
}

const SpriteFamily coinFamily("coin", &Coin);

}  // namespace
}  // namespace content::coins
