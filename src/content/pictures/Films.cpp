// Titles of films, for the cars that star in them: "film/ombrel6" is the sixth film of its series.
#include "content/pictures/Lettering.h"
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::films {
namespace {

// name, number: "ombrel" and 6 for "film/ombrel6"; Sprites splits the names of all families in this way
Sprite Film(std::string_view name, float number, Color) {
  const std::string title(name), sequel = std::to_string(int(number));
  if (title.empty()) return {};
  return {.size = {360, 120}, .paint = [=](Drawing& d) {
            constexpr float left = 10, baseline = 90, maxWidth = 230;
            const Color yellow = Color::Hex(0xFFDA00), white = colors::White;
            Lettering lettering{.size = 3.4f, .thickness = 3, .lean = .22f};
            lettering.size = std::min(lettering.size, lettering.size * maxWidth / lettering.Width(title));
            const float top = baseline - lettering.Height(), end = left + lettering.Width(title);
            lettering.Write(d, title, {left, top}, Paint::Down(white, white.Darker(.25f), top, baseline));
            const Lettering large{.size = 4.6f, .thickness = 3.4f, .lean = .22f};
            large.Write(d, sequel, {end + 8, 8}, Paint::Down(yellow, yellow.Darker(.2f), 8, baseline));
            constexpr float numberWidth = 62;  // room for the sequel's number
            const Path underline = Path::Polygon({{6, 104}, {end + numberWidth, 104}, {end + numberWidth - 2, 111}, {4, 111}});
            d.Fill(underline, yellow);
          }};
}

const SpriteFamily filmFamily("film", &Film);

}  // namespace
}  // namespace content::films
