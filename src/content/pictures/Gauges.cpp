// Sprites of the race's instruments: markers on the map, the dial of the start, targets over rivals, dirt on the lens.
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::gauges {
namespace {

const Color white, ink = Color::Hex(0x0A0D12);

struct PaintedGauge {
  std::string_view name;
  Vector2 size;
  void (*paint)(Drawing&);
};

Path Arrow(float inset) {  // points up; inset: from the edge
  return Path::Polygon(
      {{32, 3 + inset * 1.7f}, {57 - inset, 59 - inset * .9f}, {32, 47 - inset * .3f}, {7 + inset, 59 - inset * .9f}});
}

void PaintDialMarks(Drawing& d) {  // over half a circle, from the left to the right
  for (int i = 0; i <= 32; ++i) {
    const float angle = (float(i) / 32 * 180 - 90) * Deg2Rad, length = i % 4 ? 10 : 22;
    const Vector2 direction(std::sin(angle), -std::cos(angle)), centre(256, 256);
    d.Stroke(Path::Polygon({centre + direction * (250 - length), centre + direction * 250.f}), i % 4 ? 2.5f : 5.f, white);
  }
}

const PaintedGauge gauges[] = {
    {"player", {64, 64},
        [](Drawing& d) {
          d.Fill(Arrow(0), ink.Alpha(.85f));
          d.Fill(Arrow(5), white);
        }},
    {"rival", {64, 64},
        [](Drawing& d) {
          d.Fill(Path::Circle(32, 32, 31), ink.Alpha(.85f));
          d.Fill(Path::Circle(32, 32, 23), white);
        }},
    {"finish", {24, 96},
        [](Drawing& d) {  // two rows of a chequered line, upright, since the finish's node points across the road
          d.Fill(Path::Rectangle(0, 0, 24, 96, 3), ink);
          for (int i = 0; i < 8; ++i) d.Fill(Path::Rectangle(i % 2 ? 12.f : 0.f, float(i) * 12, 12, 12), white);
        }},
    {"gate", {64, 64},
        [](Drawing& d) {  // a flag in a drop
          d.Fill(Path::Polygon({{32, 62}, {12, 36}, {52, 36}}), white);
          d.Fill(Path::Circle(32, 26, 24), white);
          d.Fill(Path::Polygon({{24, 14}, {44, 22}, {27, 30}, {27, 40}, {24, 40}}), ink);
        }},
    {"dial", {512, 264},
        [](Drawing& d) {
          d.Stroke(Path::Arc(256, 256, 252, -90, 90), 3, white);
          PaintDialMarks(d);
        }},
    {"half", {600, 324},
        [](Drawing& d) {  // disc, cut off below its middle
          d.Clip(Path::Rectangle(0, 0, 600, 324, 18));
          d.Fill(Path::Circle(300, 300, 300), white);
        }},
    {"needle", {32, 256},
        [](Drawing& d) {  // stands on its lower end
          d.Fill(Path::Polygon({{13, 4}, {19, 4}, {25, 240}, {7, 240}}), Paint::Down(white, white.Darker(.15f), 0, 240));
          d.Fill(Path::Circle(16, 240, 15), white);
        }},
    {"pedal", {96, 128},
        [](Drawing& d) {
          d.Fill(Path::Rectangle(8, 4, 80, 120, 16), Paint::Down(Color::Hex(0x8D99A6), Color::Hex(0x3A4552), 4, 124));
          for (float y = 22; y < 108; y += 18) d.Fill(Path::Rectangle(20, y, 56, 8, 4), ink.Alpha(.65f));
        }},
    {"down", {64, 48},
        [](Drawing& d) {  // points down at a target
          d.Fill(Path::Polygon({{2, 2}, {62, 2}, {32, 46}}), ink.Alpha(.8f));
          d.Fill(Path::Polygon({{11, 7}, {53, 7}, {32, 38}}), white);
        }},
    {"flame", {64, 64},
        [](Drawing& d) {
          auto flame = [](float scale) {
            return Path()
                .Move(32, 3)
                .Curve(50, 18, 50, 36)
                .Curve(50, 61, 32, 61)
                .Curve(14, 61, 14, 40)
                .Curve(14, 28, 22, 20)
                .Curve(22, 30, 28, 32)
                .Curve(26, 16, 32, 3)
                .Moved(32 * (1 - scale), 61 * (1 - scale), scale);
          };
          d.Fill(flame(1), Paint::Down(Color::Hex(0xFF5A1F), Color::Hex(0xF40446), 3, 61));
          d.Fill(flame(.62f), Paint::Down(colors::Accent, Color::Hex(0xFF8A00), 25, 61));
        }},
};

Sprite Gauge(std::string_view kind, float, Color) {
  for (const PaintedGauge& gauge : gauges)
    if (gauge.name == kind) return {.size = gauge.size, .paint = gauge.paint};
  return {};
}

// ---- targets of takedowns

void PaintSights(Drawing& d) {  // a cross in a ring
  const Vector2 centre(32, 32);
  d.Outline(Path::Circle(centre.x, centre.y, 11), 4, white);
  for (Vector2 direction : {Vector2(1, 0), Vector2(0, 1)})
    for (float side : {-1.f, 1.f})
      d.Stroke(Path::Polygon({centre + direction * side * 6.f, centre + direction * side * 18.f}), 4, white);
}
void PaintScratches(Drawing& d) {
  for (float x : {-9.f, 0.f, 9.f}) d.Fill(Path::Polygon({{35 + x, 17}, {33 + x, 34}, {26 + x, 47}, {29 + x, 31}}), white);
}
void PaintShield(Drawing& d) { d.Fill(Path::Polygon({{32, 16}, {45, 21}, {44, 36}, {32, 48}, {20, 36}, {19, 21}}), white); }
void PaintCrown(Drawing& d) {
  d.Fill(Path::Polygon({{18, 42}, {16, 22}, {25, 30}, {32, 18}, {39, 30}, {48, 22}, {46, 42}}), white);
}

Sprite Target(std::string_view name, float, Color) {
  struct Kind {
    std::string_view name;
    uint32_t color;
    void (*paint)(Drawing&);
  };
  static constexpr Kind kinds[] = {{"racer", 0xF40446, PaintSights}, {"brakmor", 0xFB6E07, PaintScratches},
      {"shield", 0x46A3F4, PaintShield}, {"boss", 0xB950FF, PaintCrown}};
  const Kind* kind = std::ranges::find(kinds, name, &Kind::name);
  if (kind == std::end(kinds)) return {};
  return {.size = {64, 64}, .paint = [kind](Drawing& d) {
            const Color c = Color::Hex(kind->color);
            const auto plate = [](float inset) {
              return Path::Polygon({{32, 1 + inset}, {63 - inset, 32}, {32, 63 - inset}, {1 + inset, 32}});
            };
            d.Fill(plate(0), ink);
            d.Fill(plate(4), Paint::Down(c.Lighter(.2f), c.Shade(.35f), 4, 60));
            kind->paint(d);
          }};
}

// ---- dirt that has splashed on the lens, white to be tinted; each number looks different

Vector2 DirectionOf(float angle) { return {std::cos(angle), std::sin(angle)}; }

// A soft blot that burst as it hit the lens: parts of its rim shot out, with drops beyond them.
class Blot {
 public:
  explicit Blot(int seed) : seed(seed) {}
  void Paint(Drawing& d) const {
    for (float scale : {1.f, .4f}) PaintLayer(d, scale);  // thicker inside
    for (int i = 0; i < corners; i += 2)
      if (RimRadius(i) >= 1.15f) PaintDrop(d, i);
  }

 private:
  static constexpr int corners = 26;
  static constexpr float size = 30;
  static constexpr Vector2 centre{128, 128};

  float Random(int index) const { return HashedRandom(seed, index); }
  float RimRadius(int i) const {  // relative to the size
    const float burst = i % 2 ? 0 : Random(i % corners);
    return .82f + .2f * Random(50 + i % corners) + .9f * burst * burst * burst;
  }
  Vector2 Corner(int i, float scale) const {
    return centre + DirectionOf(float(i) / corners * 2 * Pi) * (size * Lerp(.8f, RimRadius(i), scale) * (.45f + .55f * scale));
  }
  void PaintLayer(Drawing& d, float scale) const {
    const auto midpoint = [&](int i) { return (Corner(i, scale) + Corner(i + 1, scale)) / 2.f; };
    Path outline;
    outline.Move(midpoint(0).x, midpoint(0).y);
    for (int i = 1; i <= corners; ++i) outline.Curve(Corner(i, scale).x, Corner(i, scale).y, midpoint(i).x, midpoint(i).y);
    d.Fill(outline, Color(1, 1, 1, .5f), scale > .5f ? 3.f : 9.f);
  }
  void PaintDrop(Drawing& d, int i) const {
    const float radius = Lerp(2.f, 5.5f, Random(100 + i)), distance = size * (RimRadius(i) + .25f + .9f * Random(130 + i));
    const Vector2 position = centre + DirectionOf(float(i) / corners * 2 * Pi) * distance;
    d.Fill(Path::Circle(position.x, position.y, radius), Color(1, 1, 1, .6f), radius * .7f);
  }

  const int seed;
};

Sprite Dirt(std::string_view, float number, Color) {
  return {.size = {256, 256}, .detail = .5f, .paint = [blot = Blot(int(number) + 1)](Drawing& d) { blot.Paint(d); }};
}

const SpriteFamily gaugeFamily("gauge", &Gauge);
const SpriteFamily targetFamily("target", &Target);
const SpriteFamily dirtFamily("dirt", &Dirt);

}  // namespace
}  // namespace content::gauges
