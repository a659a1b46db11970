// Sprites of the race's instruments: markers on the map, the dial of the start, pointers.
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
    const bool isMajor = i % 4 == 0;
    const float angle = (float(i) / 32 * 180 - 90) * Deg2Rad, length = isMajor ? 22 : 10;
    const Vector2 direction(std::sin(angle), -std::cos(angle)), centre(256, 256);
    d.Stroke(Path::Polygon({centre + direction * (250 - length), centre + direction * 250.f}), isMajor ? 5.f : 2.5f, white);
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
        [](Drawing&
                d) {  // two rows of a chequered line, upright, since the map turns it with the finish, which points across the road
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
        [](Drawing& d) {  // the background of a dial: a disc, cut off below its middle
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
        [](Drawing& d) {  // points down at a car that has to be taken down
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

const SpriteFamily gaugeFamily("gauge", &Gauge);

}  // namespace
}  // namespace content::gauges
