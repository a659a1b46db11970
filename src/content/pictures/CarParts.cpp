// Icons for each kind of car part: "icon/part-wing".
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::carparts {
namespace {

constexpr Color white = colors::White;
const Color faint = white.TimesAlpha(.38f);  // colour of everything except the part that the picture shows

// ---- parts of the body, on a car that is seen from the side, with its nose on the right

void PaintCar(Drawing& d) {
  constexpr float rearWheelX = 15, frontWheelX = 49, wheelY = 46;
  Path body = Path::Polygon({{3, 46}, {3, 35}, {7, 31}, {17, 30}, {25, 20}, {40, 20}, {49, 30}, {58, 32}, {61, 37}, {61, 46}});
  const Path windows = Path::Polygon({{24, 30}, {28, 24}, {38, 24}, {43, 30}});
  body.Append(windows);  // cuts the windows out of the body
  for (float x : {rearWheelX, frontWheelX}) body.Append(Path::Circle(x, wheelY, 9));
  d.Clip(Path::Rectangle(0, 0, 64, wheelY));
  d.Fill(body, faint);
  d.Clip({});
  for (float x : {rearWheelX, frontWheelX}) d.Outline(Path::Circle(x, wheelY, 5), /*thickness=*/4, faint);
}

void PaintOnCar(Drawing& d, const Path& part) {
  PaintCar(d);
  d.Fill(part, white);
}

void PaintFront(Drawing& d) {
  PaintOnCar(d, Path::Polygon({{51, 28}, {60, 30}, {64, 36}, {64, 50}, {60, 50}, {58, 41}, {51, 36}}));
}
void PaintRear(Drawing& d) { PaintOnCar(d, Path::Polygon({{14, 28}, {4, 30}, {0, 35}, {0, 50}, {4, 50}, {6, 41}, {14, 36}})); }
void PaintHood(Drawing& d) { PaintOnCar(d, Path::Polygon({{44, 26}, {49, 29}, {64, 14}, {60, 9}})); }
void PaintSide(Drawing& d) { PaintOnCar(d, Path::Polygon({{23, 42}, {41, 42}, {39, 52}, {25, 52}})); }
void PaintWing(Drawing& d) {
  const Path blade = Path::Polygon({{0, 10}, {20, 14}, {20, 20}, {1, 18}});
  const Path strut = Path::Polygon({{8, 18}, {13, 18}, {15, 29}, {9, 30}});
  PaintOnCar(d, blade);
  d.Fill(strut, white);
}

// ---- other parts

// Paints a rim with spokes in the shape of a V, within a tyre.
void PaintRim(Drawing& d) {
  constexpr float middle = 32;
  const Path tyre = Path::Circle(middle, middle, 30).Append(Path::Circle(middle, middle, 24));
  d.Fill(tyre, faint);
  d.Outline(Path::Circle(middle, middle, 20), /*thickness=*/4, white);

  const auto pointAt = [](float angle, float radius) {
    return Vector2(middle + radius * std::sin(angle), middle - radius * std::cos(angle));
  };
  constexpr int spokes = 5;
  constexpr float spokeAngle = 1.2566f, halfSpread = .16f;  // radians; a fifth of a turn, and half the opening of a V
  for (int i = 0; i < spokes; ++i) {
    const float angle = float(i) * spokeAngle;
    const Vector2 hub = pointAt(angle, 5);
    for (float end : {angle - halfSpread, angle + halfSpread}) d.Stroke(Path::Polygon({hub, pointAt(end, 19)}), 3.4f, white);
  }
  d.Fill(Path::Circle(middle, middle, 5.5f), white);
}

void PaintTyre(Drawing& d) {
  const Path rim = Path::Circle(32, 32, 13).Append(Path::Circle(32, 32, 4));
  d.Outline(Path::Circle(32, 32, 23), /*thickness=*/12, white);
  d.Fill(rim, faint);
}

void PaintSprayGun(Drawing& d) {
  const Path gun = Path::Polygon({{20, 14}, {52, 14}, {52, 26}, {38, 26}, {42, 56}, {30, 56}, {27, 30}, {20, 26}});
  const Path cup = Path::Rectangle(32, 3, 16, 9, /*radius=*/2);
  d.Fill(gun, white);
  d.Fill(cup, white);
  for (float endY : {10.f, 20.f, 30.f}) {  // three jets of paint, which fly to the left
    const Path jet = Path::Polygon({{15, 17 + endY * .15f}, {15, 21 + endY * .1f}, {2, endY + 5}, {2, endY - 3}});
    d.Fill(jet, faint);
  }
}

// Paints a car with two stripes, seen from above.
void PaintStripes(Drawing& d) {
  const Path body = Path::Rectangle(15, 2, 34, 60, /*radius=*/11);
  const Path windscreen = Path::Polygon({{20, 20}, {44, 20}, {41, 27}, {23, 27}});
  const Path rearWindow = Path::Polygon({{23, 47}, {41, 47}, {43, 52}, {21, 52}});
  d.Fill(Path(body).Append(windscreen).Append(rearWindow), faint);
  d.Clip(body);
  for (float x : {25.f, 33.f}) d.Fill(Path::Rectangle(x, 0, 6, 64), white);
  d.Clip({});
}

// ---- the icons

struct Part {
  std::string_view name;
  void (*paint)(Drawing&);
};
constexpr Part parts[] = {
    {"front", PaintFront},
    {"rear", PaintRear},
    {"hood", PaintHood},
    {"side", PaintSide},
    {"wing", PaintWing},
    {"rim", PaintRim},
    {"tyre", PaintTyre},
    {"paint", PaintSprayGun},
    {"decal", PaintStripes},
};

Sprite PartIcon(std::string_view kind, float /*number*/, Color /*color*/) {
  const auto* part = std::ranges::find(parts, kind, &Part::name);
  return part == std::end(parts) ? Sprite{} : Sprite{.size = {64, 64}, .paint = part->paint, .takesTextColor = true};
}

const SpriteFamily partFamily("part", &PartIcon);

// The family "icon" belongs to Icons.cpp, so these icons get their names as aliases.
struct Aliases {
  Aliases() {
    for (const Part& part : parts) Sprites::AddAlias("icon/part-" + std::string(part.name), "part/" + std::string(part.name));
  }
};
const Aliases aliases;

}  // namespace
}  // namespace content::carparts
