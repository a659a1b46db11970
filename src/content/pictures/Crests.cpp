// The emblems that characters of the story wear: "crest/DDS" is white, "crest/DDS_black" black with a bright outline, for panels.
// The sheet ui/Character lists who wears which.
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::crests {
namespace {

// A hexagon with two chevrons: the military
Path DDS() {
  Path crest = Path::Polygon({{32, 2}, {58, 17}, {58, 47}, {32, 62}, {6, 47}, {6, 17}});
  for (float y : {16.f, 32.f})
    crest.Append(Path::Polygon({{32, y}, {48, y + 10}, {48, y + 18}, {32, y + 8}, {16, y + 18}, {16, y + 10}}));
  return crest;
}

// A shield with a star: the crew that the player joins
Path Halvick() {
  const Path star = Path::Star(32, 30, 17, 7.5f);
  return Path::Polygon({{32, 2}, {58, 10}, {55, 38}, {32, 62}, {9, 38}, {6, 10}}).Append(star);
}

// A chequered disc: street racers
Path Racer() {
  constexpr float boardStart = 12, fieldSize = 10;  // a board of four by four fields
  Path crest = Path::Circle(32, 32, 30);
  for (int row = 0; row < 4; ++row)
    for (int column = 0; column < 4; ++column) {
      const bool isCutOut = (row + column) % 2;
      const float x = boardStart + fieldSize * float(column), y = boardStart + fieldSize * float(row);
      if (isCutOut) crest.Append(Path::Rectangle(x, y, fieldSize, fieldSize));
    }
  return crest;
}

// A ghost: agents and assassins, who stay unseen
Path Ghost() {
  const Path body = Path::Polygon({{10, 60}, {10, 26}, {14, 14}, {23, 6}, {32, 4}, {41, 6}, {50, 14}, {54, 26}, {54, 60}, {47, 52},
      {40, 60}, {32, 52}, {24, 60}, {17, 52}});
  const Path leftEye = Path::Circle(23, 27, 5), rightEye = Path::Circle(41, 27, 5);
  return Path(body).Append(leftEye).Append(rightEye);
}

struct Crest {
  std::string_view name;
  Path (*shape)();
};
constexpr Crest crests[] = {
    {"DDS", DDS},
    {"Halvick", Halvick},
    {"Racer_LA", Racer},
    {"Racer_Ghost", Ghost},
};

void PaintWhite(Drawing& d, const Path& shape) { d.Fill(shape, colors::White); }
void PaintBlack(Drawing& d, const Path& shape) {
  d.Fill(shape, Color{0, 0, 0, 1});
  d.Outline(shape, /*thickness=*/3.5f, Color::Hex(0xFFD400));
}

Sprite CrestSprite(std::string_view name, float /*number*/, Color /*color*/) {
  constexpr std::string_view black = "_black";
  const bool isBlack = name.ends_with(black);
  if (isBlack) name.remove_suffix(black.size());
  const auto* crest = std::ranges::find(crests, name, &Crest::name);
  if (crest == std::end(crests)) return {};
  const auto paint = isBlack ? PaintBlack : PaintWhite;
  return {.size = {64, 64}, .paint = [paint, shape = crest->shape()](Drawing& d) { paint(d, shape); }};
}

const SpriteFamily crestFamily("crest", &CrestSprite);

}  // namespace
}  // namespace content::crests
