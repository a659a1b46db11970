// Icons for each kind of car part: "icon/part-wing".
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::carparts {
namespace {

constexpr Color white = colors::White;
const Color faint = white.Alpha(.38f);
void FillFaint(Drawing& d, const Path& path) { d.Fill(path, faint); }

// Paints a car from the side, its nose to the right; the part in question is painted over it in full white.
void PaintSideView(Drawing& d) {
  Path body = Path::Polygon({{3, 46}, {3, 35}, {7, 31}, {17, 30}, {25, 20}, {40, 20}, {49, 30}, {58, 32}, {61, 37}, {61, 46}});
  body.Append(Path::Polygon({{24, 30}, {28, 24}, {38, 24}, {43, 30}}));  // cuts out the windows
  for (float x : {15.f, 49.f}) body.Append(Path::Circle(x, 46, 9));
  d.Clip(Path::Rectangle(0, 0, 64, 46));
  FillFaint(d, body);
  d.Clip({});
  for (float x : {15.f, 49.f}) d.Outline(Path::Circle(x, 46, 5), 4, faint);
}

struct Part {
  std::string_view name;
  void (*paint)(Drawing&);
};
const Part parts[] = {
    {"front",
        [](Drawing& d) {
          PaintSideView(d);
          d.Fill(Path::Polygon({{51, 28}, {60, 30}, {64, 36}, {64, 50}, {60, 50}, {58, 41}, {51, 36}}), white);
        }},
    {"rear",
        [](Drawing& d) {
          PaintSideView(d);
          d.Fill(Path::Polygon({{14, 28}, {4, 30}, {0, 35}, {0, 50}, {4, 50}, {6, 41}, {14, 36}}), white);
        }},
    {"hood",
        [](Drawing& d) {
          PaintSideView(d);
          d.Fill(Path::Polygon({{44, 26}, {49, 29}, {64, 14}, {60, 9}}), white);
        }},
    {"side",
        [](Drawing& d) {
          PaintSideView(d);
          d.Fill(Path::Polygon({{23, 42}, {41, 42}, {39, 52}, {25, 52}}), white);
        }},
    {"wing",
        [](Drawing& d) {
          PaintSideView(d);
          const Path wing = Path::Polygon({{0, 10}, {20, 14}, {20, 20}, {1, 18}});
          const Path strut = Path::Polygon({{8, 18}, {13, 18}, {15, 29}, {9, 30}});
          d.Fill(wing, white);
          d.Fill(strut, white);
        }},
    {"rim",
        [](Drawing& d) {
          FillFaint(d, Path::Circle(32, 32, 30).Append(Path::Circle(32, 32, 24)));
          d.Outline(Path::Circle(32, 32, 20), 4, white);
          const auto pointAt = [](float angle, float radius) {
            return Vector2(32 + radius * std::sin(angle), 32 - radius * std::cos(angle));
          };
          constexpr float fifthOfTurn = 1.2566f, halfSpread = .16f;  // radians
          for (int i = 0; i < 5; ++i)                                // spokes in the shape of a V
            for (float spread : {-halfSpread, halfSpread}) {
              const float angle = float(i) * fifthOfTurn;
              d.Stroke(Path::Polygon({pointAt(angle, 5), pointAt(angle + spread, 19)}), 3.4f, white);
            }
          d.Fill(Path::Circle(32, 32, 5.5f), white);
        }},
    {"tyre",
        [](Drawing& d) {
          d.Outline(Path::Circle(32, 32, 23), 12, white);
          FillFaint(d, Path::Circle(32, 32, 13).Append(Path::Circle(32, 32, 4)));
        }},
    {"paint",
        [](Drawing& d) {  // a spray gun
          const Path gun = Path::Polygon({{20, 14}, {52, 14}, {52, 26}, {38, 26}, {42, 56}, {30, 56}, {27, 30}, {20, 26}});
          const Path cup = Path::Rectangle(32, 3, 16, 9, 2);
          d.Fill(gun, white);
          d.Fill(cup, white);
          for (float y : {10.f, 20.f, 30.f}) {
            const Path jet = Path::Polygon({{15, 17 + y * .15f}, {15, 21 + y * .1f}, {2, y + 5}, {2, y - 3}});
            FillFaint(d, jet);
          }
        }},
    {"decal",
        [](Drawing& d) {  // a car with stripes, seen from above
          const Path body = Path::Rectangle(15, 2, 34, 60, 11);
          const Path windscreen = Path::Polygon({{20, 20}, {44, 20}, {41, 27}, {23, 27}});
          const Path rearWindow = Path::Polygon({{23, 47}, {41, 47}, {43, 52}, {21, 52}});
          FillFaint(d, Path(body).Append(windscreen).Append(rearWindow));
          d.Clip(body);
          for (float x : {25.f, 33.f}) d.Fill(Path::Rectangle(x, 0, 6, 64), white);
          d.Clip({});
        }},
};

Sprite PartIcon(std::string_view kind, float, Color) {
  const auto part = std::ranges::find(parts, kind, &Part::name);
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
