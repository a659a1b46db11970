// Icons of power-ups, which improve a car for one race, "powerup/TopSpeedUp": a plate in the colour of their purpose.
#include "engine/interface/Drawing.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::powerups {
namespace {

constexpr float size = 96, middle = size / 2;
const Colour white{1, 1, 1, 1};
constexpr uint32_t drive = 0x2BACFF, boost = 0xFF7A1E, fight = 0xE23B4E, wealth = 0x3FBF4A, ground = 0x8C6BE0;

Path Chevron(float x) { return Path::Of({{x, 30}, {x + 12, 30}, {x + 26, middle}, {x + 12, 66}, {x, 66}, {x + 14, middle}}); }
Path Flame(float x, float scale) {
  const auto at = [&](float px, float py) { return Vector2(x + px * scale, 70 + (py - 70) * scale); };
  const auto bend = [&](Path& path, Vector2 by, Vector2 to) { path.Curve(by.x, by.y, to.x, to.y); };
  Path path;
  const Vector2 tip = at(0, 22);
  path.Move(tip.x, tip.y);
  bend(path, at(20, 40), at(17, 56));
  bend(path, at(15, 72), at(0, 72));
  bend(path, at(-16, 72), at(-17, 56));
  bend(path, at(-17, 46), at(-8, 40));
  bend(path, at(2, 34), at(0, 22));
  return path;
}
void Bottle(Drawing& d, float x) {
  d.Fill(Path::Rectangle(x - 13, 36, 26, 36, 8), white);
  d.Fill(Path::Rectangle(x - 5, 24, 10, 10, 2), white);
}

struct Sign {
  std::string_view effect;
  uint32_t colour;
  void (*paint)(Drawing&);
};
const Sign signs[] = {
    {"TopSpeedUp", drive,
        [](Drawing& d) {  // a needle far over its dial
          d.Stroke(Path::Arc(middle, 56, 25, 270, 450), 7, white, 0, false);
          d.Stroke(Path().Move(middle, 56).Line(62, 40), 6, white, 0, false);
          d.Fill(Path::Circle(middle, 56, 6), white);
        }},
    {"AccelerationUp", drive,
        [](Drawing& d) {
          for (float x : {18.f, 36.f, 54.f}) d.Fill(Chevron(x), white);
        }},
    {"HandlingUp", drive,
        [](Drawing& d) {  // a steering wheel
          d.Stroke(Path::Circle(middle, middle, 23), 7, white);
          d.Fill(Path::Circle(middle, middle, 7), white);
          for (const Vector2& end : {Vector2(27, 44), Vector2(69, 44), Vector2(middle, 70)})
            d.Stroke(Path().Move(middle, middle).Line(end.x, end.y), 6, white, 0, false);
        }},
    {"BoostSpeedUp", boost,
        [](Drawing& d) {
          d.Fill(Flame(38, 1), white);
          d.Fill(Path::Of({{68, 26}, {82, 44}, {73, 44}, {73, 70}, {63, 70}, {63, 44}, {54, 44}}), white);
        }},
    {"BoostDurationUp", boost,
        [](Drawing& d) {
          d.Fill(Flame(34, 1), white);
          d.Stroke(Path::Circle(67, 50, 13), 5, white);
          d.Stroke(Path().Move(67, 42).Line(67, 50).Line(73, 53), 4, white, 0, false);
        }},
    {"BoostStartsFull", boost,
        [](Drawing& d) {
          Bottle(d, 34);
          d.Fill(Flame(64, .9f), white);
        }},
    {"NitroFull", boost,
        [](Drawing& d) {
          Bottle(d, 34);
          Bottle(d, 64);
        }},
    {"ArmorUp", fight,
        [](Drawing& d) {  // a shield
          d.Fill(Path()
                     .Move(middle, 20)
                     .Curve(60, 30, 74, 30)
                     .Curve(76, 62, middle, 78)
                     .Curve(20, 62, 22, 30)
                     .Curve(36, 30, middle, 20),
              white);
        }},
    {"DamageUp", fight, [](Drawing& d) { d.Fill(Path::Star(middle, middle, 30, 14, 9), white); }},
    {"HeatDown", fight,
        [](Drawing& d) {  // the lights of the police, crossed out
          d.Fill(Path::Rectangle(22, 50, 52, 12, 4), white);
          d.Fill(Path().Move(30, 48).Curve(30, 28, middle, 28).Curve(66, 28, 66, 48), white);
          d.Stroke(Path().Move(22, 76).Line(74, 22), 7, Colour::Hex(fight).Darker(.4f), 0, false);
        }},
    {"Radar", drive,
        [](Drawing& d) {
          for (float radius : {12.f, 22.f, 32.f}) d.Stroke(Path::Arc(30, 68, radius * 1.4f, 0, 90), 6, white, 0, false);
          d.Fill(Path::Circle(30, 68, 7), white);
        }},
    {"CashBoost", wealth,
        [](Drawing& d) {
          d.Fill(Path::Rectangle(18, 32, 60, 34, 5), white);
          d.Fill(Path::Circle(middle, 49, 10), Colour::Hex(wealth).Darker(.3f));
        }},
    {"GoldBoost", wealth,
        [](Drawing& d) {
          for (const Vector2& at : {Vector2(20, 52), Vector2(50, 52), Vector2(35, 32)})
            d.Fill(Path::Of({{at.x + 5, at.y}, {at.x + 21, at.y}, {at.x + 26, at.y + 16}, {at.x, at.y + 16}}), white);
        }},
    {"GripSnow", ground,
        [](Drawing& d) {  // a snowflake
          for (int i = 0; i < 6; ++i) {
            const float turn = float(i) * Deg2Rad * 60;
            const Vector2 out(std::sin(turn), std::cos(turn)), across(out.y, -out.x), centre(middle, middle);
            const auto to = [&](Vector2 from, Vector2 way) {
              d.Stroke(Path().Move(from.x, from.y).Line(from.x + way.x, from.y + way.y), 5, white, 0, false);
            };
            to(centre, out * 30.f);
            for (float side : {-1.f, 1.f}) to(centre + out * 16.f, out * 8.f + across * (8 * side));
          }
        }},
    {"GripDirt", ground,
        [](Drawing& d) {  // hills
          d.Fill(Path::Of({{14, 70}, {36, 32}, {50, 54}, {60, 42}, {82, 70}}), white);
        }},
    {"GripRoad", ground,
        [](Drawing& d) {  // a road to the horizon
          d.Fill(Path::Of({{40, 24}, {56, 24}, {80, 74}, {16, 74}}), white);
          for (float y : {30.f, 44.f, 60.f})
            d.Fill(Path::Rectangle(middle - y / 22, y, y / 11, y / 6), Colour::Hex(ground).Darker(.3f));
        }},
};

Sprite Powerup(std::string_view effect, float, Colour) {
  const auto* sign = std::ranges::find(signs, effect, &Sign::effect);
  if (sign == std::end(signs)) return {};
  return {Sprite::Icon, {size, size}, 0, 1, [sign](Drawing& d) {
            const Colour colour = Colour::Hex(sign->colour);
            d.Fill(Path::Of({{10, 2}, {94, 2}, {94, 78}, {78, 94}, {2, 94}, {2, 10}}),
                Paint::Down(colour.Lighter(.15f), colour.Darker(.45f), 0, size));
            sign->paint(d);
          }};
}

const SpriteFamily powerupFamily("powerup", &Powerup);

}  // namespace
}  // namespace content::powerups
