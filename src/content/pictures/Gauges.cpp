// Sprites of the race's instruments: markers on the map, the dial of the start, targets over rivals, dirt on the lens.
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::gauges {
namespace {

static const Color white, ink = Color::Hex(0x0A0D12);

struct PaintedGauge {
  std::string_view name;
  Vector2 size;
  void (*paint)(Drawing&);
};

static Path Arrow(float inset) {  // points up; inset: from the edge
  return Path::Polygon(
      {{32, 3 + inset * 1.7f}, {57 - inset, 59 - inset * .9f}, {32, 47 - inset * .3f}, {7 + inset, 59 - inset * .9f}});
}

static void PaintDialMarks(Drawing& d) {  // over half a circle, from the left to the right
  for (int i = 0; i <= 32; ++i) {
    const float angle = (float(i) / 32 * 180 - 90) * Deg2Rad, length = i % 4 ? 10 : 22;
    const Vector2 direction(std::sin(angle), -std::cos(angle)), centre(256, 256);
    d.Stroke(Path::Polygon({centre + direction * (250 - length), centre + direction * 250.f}), i % 4 ? 2.5f : 5.f, white);
  }
}

static const PaintedGauge gauges[] = {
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

static Sprite Gauge(std::string_view kind, float, Color) {
  for (const PaintedGauge& gauge : gauges)
    if (gauge.name == kind) return {.size = gauge.size, .paint = gauge.paint};
  return {};
}

// ---- targets of takedowns

static Sprite Target(std::string_view kind, float, Color) {
  static constexpr std::pair<std::string_view, uint32_t> kinds[] = {
      {"racer", 0xF40446}, {"brakmor", 0xFB6E07}, {"shield", 0x46A3F4}, {"boss", 0xB950FF}};
  const auto* found = std::ranges::find(kinds, kind, &std::pair<std::string_view, uint32_t>::first);
  if (found == std::end(kinds)) return {};
  const Color c = Color::Hex(found->second);
  return {.size = {64, 64}, .paint = [c, index = found - kinds](Drawing& d) {
            auto plate = [](float inset) {
              return Path::Polygon({{32, 1 + inset}, {63 - inset, 32}, {32, 63 - inset}, {1 + inset, 32}});
            };
            d.Fill(plate(0), ink);
            d.Fill(plate(4), Paint::Down(c.Lighter(.2f), c.Shade(.35f), 4, 60));
            if (index == 0) {  // a cross in a ring
              d.Outline(Path::Circle(32, 32, 11), 4, white);
              for (Vector2 direction : {Vector2(1, 0), Vector2(0, 1)})
                for (float side : {-1.f, 1.f})
                  d.Stroke(Path::Polygon({Vector2(32, 32) + direction * side * 6.f, Vector2(32, 32) + direction * side * 18.f}), 4,
                      white);
            } else if (index == 1) {  // three scratches
              for (float x : {-9.f, 0.f, 9.f})
                d.Fill(Path::Polygon({{35 + x, 17}, {33 + x, 34}, {26 + x, 47}, {29 + x, 31}}), white);
            } else if (index == 2) d.Fill(Path::Polygon({{32, 16}, {45, 21}, {44, 36}, {32, 48}, {20, 36}, {19, 21}}), white);
            else d.Fill(Path::Polygon({{18, 42}, {16, 22}, {25, 30}, {32, 18}, {39, 30}, {48, 22}, {46, 42}}), white);
          }};
}

// ---- dirt that has splashed on the lens, white to be tinted; each number looks different

static Vector2 DirectionOf(float angle) { return {std::cos(angle), std::sin(angle)}; }

// A soft blot that burst as it hit the lens: parts of its rim shot out, with drops beyond them.
static Sprite Dirt(std::string_view, float number, Color) {
  const int seed = int(number) + 1;
  return {.size = {256, 256}, .detail = .5f, .paint = [seed](Drawing& d) {
            constexpr int corners = 26;
            constexpr float size = 30;
            const Vector2 centre(128);
            const auto random = [&](int index) { return HashedRandom(seed, index); };
            const auto rimRadius = [&](int i) {  // radius of the rim, relative to the size
              const float burst = i % 2 ? 0 : random(i % corners);
              return .82f + .2f * random(50 + i % corners) + .9f * burst * burst * burst;
            };
            const auto corner = [&](int i, float scale) {
              return centre +
                  DirectionOf(float(i) / corners * 2 * Pi) * (size * Lerp(.8f, rimRadius(i), scale) * (.45f + .55f * scale));
            };
            for (float scale : {1.f, .4f}) {  // thicker inside
              const auto midpoint = [&](int i) { return (corner(i, scale) + corner(i + 1, scale)) / 2.f; };
              Path blot;
              blot.Move(midpoint(0).x, midpoint(0).y);
              for (int i = 1; i <= corners; ++i) blot.Curve(corner(i, scale).x, corner(i, scale).y, midpoint(i).x, midpoint(i).y);
              d.Fill(blot, Color(1, 1, 1, .5f), scale > .5f ? 3.f : 9.f);
            }
            for (int i = 0; i < corners; i += 2) {
              if (rimRadius(i) < 1.15f) continue;
              const float radius = Lerp(2.f, 5.5f, random(100 + i)),
                          distance = size * (rimRadius(i) + .25f + .9f * random(130 + i));
              const Vector2 position = centre + DirectionOf(float(i) / corners * 2 * Pi) * distance;
              d.Fill(Path::Circle(position.x, position.y, radius), Color(1, 1, 1, .6f), radius * .7f);
            }
          }};
}

static const SpriteFamily gaugeFamily("gauge", &Gauge);
static const SpriteFamily targetFamily("target", &Target);
static const SpriteFamily dirtFamily("dirt", &Dirt);

}  // namespace
}  // namespace content::gauges
