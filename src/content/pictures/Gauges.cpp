// Sprites of the race's instruments: "gauge/needle". Positions are in units of each picture; x points right, y down from its top.
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::gauges {
namespace {

constexpr Color white = colors::White;
constexpr Color ink = Color::Hex(0x0A0D12);

struct PaintedGauge {
  std::string_view name;
  Vector2 size;
  void (*paint)(Drawing&);
};

// Returns an arrow that points up. inset: distance from the edge
Path Arrow(float inset) {
  return Path::Polygon(
      {{32, 3 + inset * 1.7f}, {57 - inset, 59 - inset * .9f}, {32, 47 - inset * .3f}, {7 + inset, 59 - inset * .9f}});
}

// Paints the upper half of a round dial, with marks from the left to the right.
void PaintDial(Drawing& d) {
  constexpr Vector2 middle{256, 256};
  d.Stroke(Path::Arc(middle.x, middle.y, 252, -90, 90), 3, white);

  constexpr int steps = 32;
  constexpr float radius = 250;  // of the marks' outer ends
  for (int i = 0; i <= steps; ++i) {
    const bool isMajor = i % 4 == 0;
    const float angle = (float(i) / steps * 180 - 90) * Deg2Rad, length = isMajor ? 22 : 10;
    const Vector2 direction(std::sin(angle), -std::cos(angle));
    const Path mark = Path::Polygon({middle + direction * (radius - length), middle + direction * radius});
    d.Stroke(mark, isMajor ? 5.f : 2.5f, white);
  }
}

// Returns a flame. scale: relative to the picture; the flame's foot stays where it is
Path Flame(float scale) {
  constexpr float middle = 32, foot = 61;
  return Path()
      .Move(middle, 3)
      .Curve(50, 18, 50, 36)
      .Curve(50, foot, middle, foot)
      .Curve(14, foot, 14, 40)
      .Curve(14, 28, 22, 20)
      .Curve(22, 30, 28, 32)
      .Curve(26, 16, middle, 3)
      .Moved(middle * (1 - scale), foot * (1 - scale), scale);
}

const PaintedGauge gauges[] = {
    // ---- on the map
    {"player", {64, 64},
        [](Drawing& d) {
          d.Fill(Arrow(0), ink.TimesAlpha(.85f));
          d.Fill(Arrow(5), white);
        }},
    {"rival", {64, 64},
        [](Drawing& d) {
          d.Fill(Path::Circle(32, 32, 31), ink.TimesAlpha(.85f));
          d.Fill(Path::Circle(32, 32, 23), white);
        }},
    {"finish", {24, 96},
        [](Drawing& d) {  // a chequered line, upright, since the map turns it with the finish
          constexpr float square = 12;
          d.Fill(Path::Rectangle(0, 0, 24, 96, 3), ink);
          for (int i = 0; i < 8; ++i) d.Fill(Path::Rectangle(i % 2 ? square : 0, float(i) * square, square, square), white);
        }},
    {"gate", {64, 64},
        [](Drawing& d) {  // a flag in a drop
          const Path tip = Path::Polygon({{32, 62}, {12, 36}, {52, 36}}), disc = Path::Circle(32, 26, 24);
          const Path flag = Path::Polygon({{24, 14}, {44, 22}, {27, 30}, {27, 40}, {24, 40}});
          d.Fill(tip, white);
          d.Fill(disc, white);
          d.Fill(flag, ink);
        }},

    // ---- the rev counter at the start
    {"dial", {512, 264}, &PaintDial},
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
          for (float y = 22; y < 108; y += 18) d.Fill(Path::Rectangle(20, y, 56, 8, 4), ink.TimesAlpha(.65f));
        }},

    // ---- elsewhere on the screen
    {"down", {64, 48},
        [](Drawing& d) {  // points down at a car that has to be taken down
          d.Fill(Path::Polygon({{2, 2}, {62, 2}, {32, 46}}), ink.TimesAlpha(.8f));
          d.Fill(Path::Polygon({{11, 7}, {53, 7}, {32, 38}}), white);
        }},
    {"flame", {64, 64},
        [](Drawing& d) {
          d.Fill(Flame(1), Paint::Down(Color::Hex(0xFF5A1F), Color::Hex(0xF40446), 3, 61));
          d.Fill(Flame(.62f), Paint::Down(colors::Accent, Color::Hex(0xFF8A00), 25, 61));
        }},
};

Sprite Gauge(std::string_view name, float /*number*/, Color /*color*/) {
  for (const PaintedGauge& gauge : gauges)
    if (gauge.name == name) return {.size = gauge.size, .paint = gauge.paint};
  return {};
}

const SpriteFamily gaugeFamily("gauge", &Gauge);

}  // namespace
}  // namespace content::gauges
