// Keys of a keyboard, for players who use one: "key/up"; in texts <sprite name=Key_Up>.
#include "content/pictures/Lettering.h"
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::keys {
namespace {

constexpr Color ink = colors::Ink;

// Paints a key without its symbol, seen from above and a little from the front. It fills a square of 64 units.
void PaintBlankKey(Drawing& d) {
  d.Fill(Path::Rectangle(2, 3, 60, 59, 12), ink.TimesAlpha(.85f));
  d.Fill(Path::Rectangle(5, 6, 54, 53, 10), Color::Hex(0x9AA7B4));
  d.Fill(Path::Rectangle(5, 6, 54, 46, 10), Paint::Down(Color::Hex(0xFFFFFF), Color::Hex(0xDCE3EA), 6, 52));
}

void PaintArrow(Drawing& d, Vector2 direction) {
  const Vector2 middle(32, 29), sideways(-direction.y, direction.x);
  const auto pointAt = [&](float along, float across) { return middle + direction * along + sideways * across; };
  const Path arrow = Path::Polygon({pointAt(16, 0), pointAt(0, 15), pointAt(0, 5.5f), pointAt(-14, 5.5f), pointAt(-14, -5.5f),
      pointAt(0, -5.5f), pointAt(0, -15)});
  d.Fill(arrow, ink);
}

void PaintWord(Drawing& d, std::string_view word) {
  const Lettering letters{.size = 1.15f, .thickness = 3.4f, .space = 5};
  letters.Write(d, word, {32 - letters.Width(word) / 2, 19}, ink);
}

// Paints the symbol of the Return key: an arrow that leads down, then to the left.
void PaintReturn(Drawing& d) {
  d.Fill(Path::Polygon({{42, 14}, {48, 14}, {48, 36}, {29, 36}, {29, 44}, {14, 33}, {29, 22}, {29, 30}, {42, 30}}), ink);
}

struct Key {
  std::string_view name;
  void (*paintSymbol)(Drawing&);
};
constexpr Key keys[] = {
    {"up", [](Drawing& d) { PaintArrow(d, Vector2(0, -1)); }},
    {"down", [](Drawing& d) { PaintArrow(d, Vector2(0, 1)); }},
    {"left", [](Drawing& d) { PaintArrow(d, Vector2(-1, 0)); }},
    {"right", [](Drawing& d) { PaintArrow(d, Vector2(1, 0)); }},
    {"enter", &PaintReturn},
    {"turn", [](Drawing& d) { PaintWord(d, "F10"); }},  // turns the game between landscape and portrait
    {"esc", [](Drawing& d) { PaintWord(d, "ESC"); }},
};

Sprite KeySprite(std::string_view name, float /*number*/, Color /*color*/) {
  const Key* key = std::ranges::find(keys, name, &Key::name);
  if (key == std::end(keys)) return {};
  return {.size = {64, 64}, .paint = [key](Drawing& d) {
            PaintBlankKey(d);
            key->paintSymbol(d);
          }};
}

const SpriteFamily keyFamily("key", &KeySprite);

const SpriteAlias namesInTexts[] = {
    {"Key_Up", "key/up"},
    {"Key_Down", "key/down"},
    {"Key_Left", "key/left"},
    {"Key_Right", "key/right"},
    {"Key_Enter", "key/enter"},
    {"Key_F10", "key/turn"},
    {"Key_Esc", "key/esc"},
};

}  // namespace
}  // namespace content::keys
