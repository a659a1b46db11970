// Icons of power-ups, which improve a car for one race, "powerup/TopSpeedUp": a plate in the colour of their purpose.
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::powerups {
namespace {

constexpr Color white = colors::White;

// The colour of a plate tells what the power-up improves.
constexpr uint32_t driveColor = 0x2BACFF;
constexpr uint32_t boostColor = 0xFF7A1E;
constexpr uint32_t fightColor = 0xE23B4E;
constexpr uint32_t wealthColor = 0x3FBF4A;
constexpr uint32_t gripColor = 0x8C6BE0;

// ---- symbols, in a square of 96 by 96 units; x points right, y down

constexpr float size = 96;
constexpr float middle = size / 2;

// Returns a chevron that points to the right. x: of its left edge
Path Chevron(float x) { return Path::Polygon({{x, 30}, {x + 12, 30}, {x + 26, middle}, {x + 12, 66}, {x, 66}, {x + 14, middle}}); }

// Returns a flame. x: of its middle; scale: 1 for the usual size
Path Flame(float x, float scale) {
  constexpr float fixedY = 70;  // stays where it is in flames of all sizes
  const auto pointAt = [&](float fromMiddle, float y) { return Vector2(x + fromMiddle * scale, fixedY + (y - fixedY) * scale); };
  const Vector2 tip = pointAt(0, 22);
  Path flame;
  const auto curveTo = [&](Vector2 control, Vector2 end) { flame.Curve(control.x, control.y, end.x, end.y); };
  flame.Move(tip.x, tip.y);
  curveTo(pointAt(20, 40), pointAt(17, 56));
  curveTo(pointAt(15, 72), pointAt(0, 72));
  curveTo(pointAt(-16, 72), pointAt(-17, 56));
  curveTo(pointAt(-17, 46), pointAt(-8, 40));
  curveTo(pointAt(2, 34), tip);
  return flame;
}

// Paints a bottle of nitro. x: of its middle
void PaintBottle(Drawing& d, float x) {
  d.Fill(Path::Rectangle(x - 13, 36, 26, 36, 8), white);
  d.Fill(Path::Rectangle(x - 5, 24, 10, 10, 2), white);
}

struct Symbol {
  std::string_view effect;  // name in DPowerup::eEffect
  uint32_t color;
  void (*paint)(Drawing&);
};

const Symbol symbols[] = {
    {"TopSpeedUp", driveColor,
        [](Drawing& d) {  // a needle far over its dial
          d.Stroke(Path::Arc(middle, 56, 25, 270, 450), 7, white);
          d.Stroke(Path().Move(middle, 56).Line(62, 40), 6, white);
          d.Fill(Path::Circle(middle, 56, 6), white);
        }},
    {"AccelerationUp", driveColor,
        [](Drawing& d) {
          for (float x : {18.f, 36.f, 54.f}) d.Fill(Chevron(x), white);
        }},
    {"HandlingUp", driveColor,
        [](Drawing& d) {  // a steering wheel
          d.Outline(Path::Circle(middle, middle, 23), 7, white);
          d.Fill(Path::Circle(middle, middle, 7), white);
          for (const Vector2& end : {Vector2(27, 44), Vector2(69, 44), Vector2(middle, 70)})
            d.Stroke(Path().Move(middle, middle).Line(end.x, end.y), 6, white);
        }},
    {"BoostSpeedUp", boostColor,
        [](Drawing& d) {
          const Path arrowUp = Path::Polygon({{68, 26}, {82, 44}, {73, 44}, {73, 70}, {63, 70}, {63, 44}, {54, 44}});
          d.Fill(Flame(38, 1), white);
          d.Fill(arrowUp, white);
        }},
    {"BoostDurationUp", boostColor,
        [](Drawing& d) {
          const Path clock = Path::Circle(67, 50, 13), hands = Path().Move(67, 42).Line(67, 50).Line(73, 53);
          d.Fill(Flame(34, 1), white);
          d.Outline(clock, 5, white);
          d.Stroke(hands, 4, white);
        }},
    {"BoostStartsFull", boostColor,
        [](Drawing& d) {
          PaintBottle(d, 34);
          d.Fill(Flame(64, .9f), white);
        }},
    {"NitroFull", boostColor,
        [](Drawing& d) {
          PaintBottle(d, 34);
          PaintBottle(d, 64);
        }},
    {"ArmorUp", fightColor,
        [](Drawing& d) {  // a shield
          Path shield;
          shield.Move(middle, 20).Curve(60, 30, 74, 30).Curve(76, 62, middle, 78);  // right half
          shield.Curve(20, 62, 22, 30).Curve(36, 30, middle, 20);                   // left half
          d.Fill(shield, white);
        }},
    {"DamageUp", fightColor, [](Drawing& d) { d.Fill(Path::Star(middle, middle, 30, 14, 9), white); }},
    {"HeatDown", fightColor,
        [](Drawing& d) {  // the lights of the police, crossed out
          const Path base = Path::Rectangle(22, 50, 52, 12, 4);
          const Path dome = Path().Move(30, 48).Curve(30, 28, middle, 28).Curve(66, 28, 66, 48);
          const Path diagonal = Path().Move(22, 76).Line(74, 22);
          d.Fill(base, white);
          d.Fill(dome, white);
          d.Stroke(diagonal, 7, Color::Hex(fightColor).Darker(.4f));
        }},
    {"Radar", driveColor,
        [](Drawing& d) {  // waves from a transmitter
          for (float radius : {12.f, 22.f, 32.f}) d.Stroke(Path::Arc(30, 68, radius * 1.4f, 0, 90), 6, white);
          d.Fill(Path::Circle(30, 68, 7), white);
        }},
    {"CashBoost", wealthColor,
        [](Drawing& d) {  // a note
          d.Fill(Path::Rectangle(18, 32, 60, 34, 5), white);
          d.Fill(Path::Circle(middle, 49, 10), Color::Hex(wealthColor).Darker(.3f));
        }},
    {"GoldBoost", wealthColor,
        [](Drawing& d) {  // three bars
          const Path bar = Path::Polygon({{5, 0}, {21, 0}, {26, 16}, {0, 16}});
          for (Vector2 position : {Vector2(20, 52), Vector2(50, 52), Vector2(35, 32)})
            d.Fill(bar.Moved(position.x, position.y), white);
        }},
    {"GripSnow", gripColor,
        [](Drawing& d) {  // a snowflake
          constexpr Vector2 center(middle, middle);
          const auto drawLine = [&](Vector2 from, Vector2 offset) {
            d.Stroke(Path().Move(from.x, from.y).Line(from.x + offset.x, from.y + offset.y), 5, white);
          };
          for (int i = 0; i < 6; ++i) {
            const float angle = float(i) * Deg2Rad * 60;
            const Vector2 outward(std::sin(angle), std::cos(angle)), sideways(outward.y, -outward.x);
            drawLine(center, outward * 30.f);
            for (float side : {-1.f, 1.f}) drawLine(center + outward * 16.f, outward * 8.f + sideways * (8 * side));
          }
        }},
    {"GripDirt", gripColor,
        [](Drawing& d) {  // hills
          d.Fill(Path::Polygon({{14, 70}, {36, 32}, {50, 54}, {60, 42}, {82, 70}}), white);
        }},
    {"GripRoad", gripColor,
        [](Drawing& d) {  // a road to the horizon
          d.Fill(Path::Polygon({{40, 24}, {56, 24}, {80, 74}, {16, 74}}), white);
          for (float y : {30.f, 44.f, 60.f}) {  // dashes, which are larger the nearer they are
            const float width = y / 11, length = y / 6;
            d.Fill(Path::Rectangle(middle - width / 2, y, width, length), Color::Hex(gripColor).Darker(.3f));
          }
        }},
};

void PaintPowerup(Drawing& d, const Symbol& symbol) {
  const Color color = Color::Hex(symbol.color);
  const Path plate = Path::Polygon({{10, 2}, {94, 2}, {94, 78}, {78, 94}, {2, 94}, {2, 10}});
  d.Fill(plate, Paint::Down(color.Lighter(.15f), color.Darker(.45f), 0, size));
  symbol.paint(d);
}

Sprite Powerup(std::string_view effect, float /*number*/, Color /*color*/) {
  const auto* symbol = std::ranges::find(symbols, effect, &Symbol::effect);
  if (symbol == std::end(symbols)) return {};
  return {.size = {size, size}, .paint = [symbol](Drawing& d) { PaintPowerup(d, *symbol); }};
}

const SpriteFamily powerupFamily("powerup", &Powerup);

}  // namespace
}  // namespace content::powerups
