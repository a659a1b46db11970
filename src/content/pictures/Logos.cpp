// The game's name in letters of its own, and its logo: a road that runs to the horizon.
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::logos {
namespace {

const Color yellow = Color::Hex(0xFFDA00);

constexpr float letterHeight = 14;

// Returns the outline of a letter on a field 11 wide and 14 high, with straight edges and cut corners. Unlike the letters of
// Lettering.h, it is a filled shape. Appended paths are holes in it.
Path LetterPath(char letter) {
  switch (letter) {
    case 'V': return Path::Polygon({{0, 0}, {3.6f, 0}, {5.5f, 9}, {7.4f, 0}, {11, 0}, {7.4f, 14}, {3.6f, 14}});
    case 'E':
      return Path::Polygon({{0, 0}, {10, 0}, {10, 3}, {3.4f, 3}, {3.4f, 5.5f}, {9, 5.5f}, {9, 8.5f}, {3.4f, 8.5f}, {3.4f, 11},
          {10, 11}, {10, 14}, {0, 14}});
    case 'X':
      return Path::Polygon({{0, 0}, {3.9f, 0}, {5.5f, 3.9f}, {7.1f, 0}, {11, 0}, {7.6f, 7}, {11, 14}, {7.1f, 14}, {5.5f, 10.1f},
          {3.9f, 14}, {0, 14}, {3.4f, 7}});
    case 'A':
      return Path::Polygon({{3.6f, 0}, {7.4f, 0}, {11, 14}, {7.5f, 14}, {6.9f, 11.2f}, {4.1f, 11.2f}, {3.5f, 14}, {0, 14}})
          .Append(Path::Polygon({{5.5f, 4}, {6.4f, 8.6f}, {4.6f, 8.6f}}));
    case 'R':
      return Path::Polygon({{0, 0}, {7.5f, 0}, {10.5f, 2.6f}, {10.5f, 6}, {8.6f, 8.2f}, {10.8f, 14}, {7.2f, 14}, {5.4f, 8.8f},
                               {3.4f, 8.8f}, {3.4f, 14}, {0, 14}})
          .Append(Path::Polygon({{3.4f, 3}, {6.6f, 3}, {7.2f, 3.6f}, {7.2f, 5.3f}, {6.6f, 5.9f}, {3.4f, 5.9f}}));
    case 'O':
      return Path::Polygon({{2.6f, 0}, {8, 0}, {10.6f, 2.6f}, {10.6f, 11.4f}, {8, 14}, {2.6f, 14}, {0, 11.4f}, {0, 2.6f}})
          .Append(Path::Polygon(
              {{3.9f, 3}, {6.7f, 3}, {7.2f, 3.5f}, {7.2f, 10.5f}, {6.7f, 11}, {3.9f, 11}, {3.4f, 10.5f}, {3.4f, 3.5f}}));
    case 'D':
      return Path::Polygon({{0, 0}, {7.6f, 0}, {10.6f, 3}, {10.6f, 11}, {7.6f, 14}, {0, 14}})
          .Append(Path::Polygon({{3.4f, 3}, {6.5f, 3}, {7.2f, 3.8f}, {7.2f, 10.2f}, {6.5f, 11}, {3.4f, 11}}));
    default: throw std::invalid_argument(std::string("the game's name has no letter ") + letter);
  }
}

// Writes a word with its upper left corner at x, y. Returns the x at which a further letter would begin.
// scale: units of the drawing for each unit of LetterPath
float Write(Drawing& d, std::string_view word, float x, float y, float scale, const Paint& paint) {
  constexpr float lean = .2f, advance = 12.2f;
  for (char letter : word) {
    Path path = LetterPath(letter);
    for (Path::Point& point : path.points) {
      const Vector2 inLetter = point.position;
      point.position = {x + (inLetter.x + (letterHeight - inLetter.y) * lean) * scale, y + inLetter.y * scale};
    }
    d.Fill(path, paint);
    x += advance * scale;
  }
  return x;
}

constexpr float vexaTop = 8, vexaScale = 10, roadTop = 168, roadScale = 6;

// Paints "VEXA", and "ROAD" below it, followed by the line in the middle of a road.
// shift: distance to the right and down, for the shadow
void PaintNameLayer(Drawing& d, float shift, const Paint& vexaPaint, const Paint& roadPaint) {
  Write(d, "VEXA", 12 + shift, vexaTop + shift, vexaScale, vexaPaint);
  const float end = Write(d, "ROAD", 34 + shift, roadTop + shift, roadScale, roadPaint);
  for (int i = 0; i < 3; ++i) {
    const float x = end + 14 + float(i) * 62, y = 202 + shift;
    const Path dash = Path::Polygon({{x + 3, y}, {x + 47, y}, {x + 44, y + 15}, {x, y + 15}});
    d.Fill(dash, roadPaint);
  }
}

void PaintName(Drawing& d) {
  const Color white = Color::Hex(0xFFFFFF), shadow{0, 0, 0, .45f};
  PaintNameLayer(d, /*shift=*/5, shadow, shadow);
  PaintNameLayer(d, /*shift=*/0, Paint::Down(white, white.Darker(.22f), vexaTop, vexaTop + letterHeight * vexaScale),
      Paint::Down(yellow.Lighter(.25f), yellow.Darker(.2f), roadTop, roadTop + letterHeight * roadScale));
}

// Paints the dashes in the middle of the road, which grow as they come nearer.
void PaintDashes(Drawing& d, float middle) {
  constexpr float horizon = 30;  // y, where the dashes' edges would meet
  const auto halfWidthAt = [](float y) { return (y - horizon) * .055f; };
  constexpr struct { float top, bottom; } dashes[] = {{56, 64}, {70, 84}, {93, 120}};
  for (const auto& [top, bottom] : dashes) {
    const float upper = halfWidthAt(top), lower = halfWidthAt(bottom);
    const Path dash =
        Path::Polygon({{middle - upper, top}, {middle + upper, top}, {middle + lower, bottom}, {middle - lower, bottom}});
    d.Fill(dash, yellow);
  }
}

void PaintEmblem(Drawing& d) {
  constexpr float middle = 64;  // x
  const Color ink = Color::Hex(0x10151C);
  const Path plate = Path::CutRectangle(4, 4, 120, 120, /*radius=*/18, /*cut=*/36);
  const Path road = Path::Polygon({{middle - 9, 50}, {middle + 9, 50}, {middle + 52, 126}, {middle - 52, 126}});
  const Path sun = Path::Circle(middle, 27, 12);
  d.Fill(plate, Paint::Down(yellow.Lighter(.15f), yellow.Darker(.12f), 4, 124));
  d.Clip(plate);
  d.Fill(road, ink);
  PaintDashes(d, middle);
  d.Fill(sun, ink);
  d.Clip({});  // everywhere again
}

Sprite Logo(std::string_view kind, float, Color) {
  if (kind == "name") return {.size = {560, 270}, .paint = PaintName};
  if (kind == "sign") return {.size = {128, 128}, .paint = PaintEmblem};
  return {};
}

const SpriteFamily logoFamily("logo", &Logo);

}  // namespace
}  // namespace content::logos
