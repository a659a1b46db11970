// Titles of films, for the cars that star in them: "film/ombrel6" is the sixth film of its series.
#include "content/pictures/Lettering.h"
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::films {
namespace {

constexpr float width = 360, height = 120;
constexpr float baseline = 90;  // y on which the title stands

// Writes the title in white, as large as there is room beside the number. Returns the x at which it ends.
float WriteTitle(Drawing& d, std::string_view title) {
  constexpr float left = 10, maxWidth = 230;
  Lettering lettering{.size = 3.4f, .thickness = 3, .lean = .22f};
  const float fittingSize = lettering.size * maxWidth / lettering.Width(title);  // the width is proportional to the size
  lettering.size = std::min(lettering.size, fittingSize);
  const float top = baseline - lettering.Height();
  lettering.Write(d, title, {left, top}, Paint::Down(colors::White, colors::White.Darker(.25f), top, baseline));
  return left + lettering.Width(title);
}

void PaintFilm(Drawing& d, std::string_view title, int number) {
  constexpr Color yellow = colors::Accent;
  const float titleEnd = WriteTitle(d, title);

  constexpr float gap = 8, numberTop = 8, numberWidth = 54;
  const Lettering large{.size = 4.6f, .thickness = 3.4f, .lean = .22f};
  large.Write(d, std::to_string(number), {titleEnd + gap, numberTop}, Paint::Down(yellow, yellow.Darker(.2f), numberTop, baseline));

  const float lineEnd = titleEnd + (gap + numberWidth);
  const Path underline = Path::Polygon({{6, 104}, {lineEnd, 104}, {lineEnd - 2, 111}, {4, 111}});
  d.Fill(underline, yellow);
}

// The name of a sprite ends with its number: `title` is "ombrel" and `number` 6 for "film/ombrel6".
Sprite Film(std::string_view title, float number, Color /*color*/) {
  if (title.empty()) return {};
  const auto paint = [title = std::string(title), number](Drawing& d) { PaintFilm(d, title, int(number)); };
  return {.size = {width, height}, .paint = paint};
}

const SpriteFamily filmFamily("film", &Film);

}  // namespace
}  // namespace content::films
