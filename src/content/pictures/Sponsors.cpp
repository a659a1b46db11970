// The logos of the companies that sponsor live events: "sponsor/calvex". Each has a symbol of its own beside three stripes.
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::sponsors {
namespace {

void PaintV(Drawing& d, Color c) {
  d.Fill(Path::Polygon({{8, 12}, {30, 12}, {44, 50}, {58, 12}, {80, 12}, {54, 68}, {34, 68}}), c);
}

void PaintM(Drawing& d, Color c) {
  d.Fill(Path::Polygon({{8, 68}, {8, 12}, {26, 12}, {44, 38}, {62, 12}, {80, 12}, {80, 68}, {62, 68}, {62, 40}, {44, 62}, {26, 40},
             {26, 68}}),
      c);
}

void PaintOpenRing(Drawing& d, Color c) { d.Stroke(Path::Arc(44, 40, 25, 125, 415), /*thickness=*/15, c); }

struct Sponsor {
  std::string_view name;
  uint32_t color;
  void (*paintSymbol)(Drawing& d, Color color);
};
constexpr Sponsor sponsors[] = {
    {"vessant", 0x2BACFF, PaintV},
    {"morvena", 0xFF5A36, PaintM},
    {"calvex", 0xFFDA00, PaintOpenRing},
};

void PaintStripes(Drawing& d) {
  constexpr float right = 228, height = 10, slant = 6;
  for (int i = 0; i < 3; ++i) {  // each stripe is shorter and fainter than the one above
    const float left = 106 + 12 * float(i), top = 18 + 17 * float(i);
    const Path stripe = Path::Polygon({{left, top}, {right, top}, {right - slant, top + height}, {left - slant, top + height}});
    d.Fill(stripe, Color{1, 1, 1, 1 - .25f * float(i)});
  }
}

Sprite Logo(std::string_view name, float /*number*/, Color /*color*/) {
  const auto* sponsor = std::ranges::find(sponsors, name, &Sponsor::name);
  if (sponsor == std::end(sponsors)) return {};
  return {.size = {240, 80}, .paint = [sponsor](Drawing& d) {
            sponsor->paintSymbol(d, Color::Hex(sponsor->color));
            PaintStripes(d);
          }};
}

const SpriteFamily sponsorFamily("sponsor", &Logo);

}  // namespace
}  // namespace content::sponsors
