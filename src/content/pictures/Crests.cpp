// Emblems of the sides in the story, worn by its characters: "crest/DDS", and "crest/DDS_black" for panels, which is black with a
// bright outline.
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::crests {
namespace {

struct Crest {
  std::string_view name;
  Path (*shape)();
};
const Crest crests[] = {
    {"DDS",
        [] {  // a hexagon with two chevrons: a military unit
          Path crest = Path::Polygon({{32, 2}, {58, 17}, {58, 47}, {32, 62}, {6, 47}, {6, 17}});
          for (float y : {16.f, 32.f})
            crest.Append(Path::Polygon({{32, y}, {48, y + 10}, {48, y + 18}, {32, y + 8}, {16, y + 18}, {16, y + 10}}));
          return crest;
        }},
    {"Halvick",
        [] {  // a shield with a star: the law
          return Path::Polygon({{32, 2}, {58, 10}, {55, 38}, {32, 62}, {9, 38}, {6, 10}}).Append(Path::Star(32, 30, 17, 7.5f));
        }},
    {"Racer_LA",
        [] {  // a chequered disc: drivers who race for fun
          Path crest = Path::Circle(32, 32, 30);
          for (int i = 0; i < 16; ++i)
            if ((i + i / 4) % 2) crest.Append(Path::Rectangle(12 + 10 * float(i % 4), 12 + 10 * float(i / 4), 10, 10));
          return crest;
        }},
    {"Racer_Ghost",
        [] {  // a ghost: agents and assassins, who stay unseen
          return Path::Polygon({{10, 60}, {10, 26}, {14, 14}, {23, 6}, {32, 4}, {41, 6}, {50, 14}, {54, 26}, {54, 60}, {47, 52},
                                   {40, 60}, {32, 52}, {24, 60}, {17, 52}})
              .Append(Path::Circle(23, 27, 5))
              .Append(Path::Circle(41, 27, 5));
        }},
};

Sprite CrestSprite(std::string_view kind, float, Color) {
  constexpr std::string_view black = "_black";
  const bool isBlack = kind.ends_with(black);
  if (isBlack) kind.remove_suffix(black.size());
  for (auto& crest : crests)
    if (crest.name == kind)
      return {.size = {64, 64}, .paint = [shape = crest.shape, isBlack](Drawing& d) {
                if (!isBlack) return d.Fill(shape(), Color{1, 1, 1, 1});
                d.Fill(shape(), Color{0, 0, 0, 1});
                d.Outline(shape(), 3.5f, Color::Hex(0xFFD400));
              }};
  return {};
}

const SpriteFamily crestFamily("crest", &CrestSprite);

}  // namespace
}  // namespace content::crests
