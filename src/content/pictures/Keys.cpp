// Keys of a keyboard, for players who use one: "key/up", "key/left", "key/turn" for F10; in texts <sprite name=Key_Up>.
#include "content/pictures/Lettering.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::keys {
namespace {

const Color ink = Color::Hex(0x10151C);

// Paints a key's cap, seen from above, a little from the front, in a square of 64.
void PaintCap(Drawing& d) {
  d.Fill(Path::Rectangle(2, 3, 60, 59, 12), ink.Alpha(.85f));
  d.Fill(Path::Rectangle(5, 6, 54, 53, 10), Color::Hex(0x9AA7B4));
  d.Fill(Path::Rectangle(5, 6, 54, 46, 10), Paint::Down(Color::Hex(0xFFFFFF), Color::Hex(0xDCE3EA), 6, 52));
}

void PaintArrow(Drawing& d, Vector2 direction) {
  const Vector2 middle(32, 29), sideways(-direction.y, direction.x);
  auto pointAt = [&](float along, float across) { return middle + direction * along + sideways * across; };
  d.Fill(Path::Polygon({pointAt(16, 0), pointAt(0, 15), pointAt(0, 5.5f), pointAt(-14, 5.5f), pointAt(-14, -5.5f),
             pointAt(0, -5.5f), pointAt(0, -15)}),
      ink);
}

void PaintWord(Drawing& d, std::string_view word) {
  const Lettering letters{.size = 1.15f, .thickness = 3.4f, .space = 5};
  letters.Write(d, word, {32 - letters.Width(word) / 2, 19}, ink);
}

void PaintEnter(Drawing& d) {  // down and back to the left
  d.Fill(Path::Polygon({{42, 14}, {48, 14}, {48, 36}, {29, 36}, {29, 44}, {14, 33}, {29, 22}, {29, 30}, {42, 30}}), ink);
}

struct Key {
  std::string_view name, textName;
  void (*paintSymbol)(Drawing&);
};
constexpr Key keys[] = {
    {"up", "Key_Up", [](Drawing& d) { PaintArrow(d, Vector2(0, -1)); }},
    {"down", "Key_Down", [](Drawing& d) { PaintArrow(d, Vector2(0, 1)); }},
    {"left", "Key_Left", [](Drawing& d) { PaintArrow(d, Vector2(-1, 0)); }},
    {"right", "Key_Right", [](Drawing& d) { PaintArrow(d, Vector2(1, 0)); }},
    {"enter", "Key_Enter", &PaintEnter},
    {"turn", "Key_F10", [](Drawing& d) { PaintWord(d, "F10"); }},
    {"esc", "Key_Esc", [](Drawing& d) { PaintWord(d, "ESC"); }},
};

Sprite KeySprite(std::string_view kind, float, Color) {
  for (const Key& key : keys)
    if (key.name == kind)
      return {.size = {64, 64}, .paint = [&key](Drawing& d) {
                PaintCap(d);
                key.paintSymbol(d);
              }};
  return {};
}

const SpriteFamily keyFamily("key", &KeySprite);

struct Aliases {
  Aliases() {
    for (const Key& key : keys) Sprites::AddAlias(std::string(key.textName), "key/" + std::string(key.name));
  }
};
const Aliases aliases;

}  // namespace
}  // namespace content::keys
