// Badges of the crews to which characters of the story belong: "Textures/CharacterBadges/Badge_Racer_LA", and "…_black" for panels.
#include "content/pictures/Lettering.h"
#include "content/pictures/Painted.h"
#include "engine/interface/Sprites.h"
#include "engine/storage/Resources.h"

using namespace engine;

namespace content::badges {
namespace {

struct Crew {
  std::string_view name;
  const char* letters;
  uint32_t colour;
  int corners;  // 0: round
};
constexpr Crew crews[] = {
    {"DDS", "DDS", 0x2E5FA8, 6},
    {"Halvick", "H", 0xD9A520, 0},
    {"Racer_LA", "LA", 0xC8283C, 4},
    {"Racer_Ghost", "G", 0x7B8794, 8},
};

void Paint(Drawing& d, const Crew& crew, bool isBlack) {
  auto plate = [&](float radius) {
    if (!crew.corners) return Path::Circle(64, 64, radius);
    Path path;
    for (int i = 0; i < crew.corners; ++i) {
      const float angle = (float(i) + .5f) * 2 * Pi / float(crew.corners);
      const Vector2 at{64 + std::sin(angle) * radius, 64 - std::cos(angle) * radius};
      i ? path.Line(at.x, at.y) : path.Move(at.x, at.y);
    }
    return path;
  };
  const Colour colour = Colour::Hex(crew.colour), ink = Colour::Hex(0x10151B), white;
  d.Fill(plate(62), isBlack ? ink : white);
  d.Fill(plate(55), isBlack ? colour.Darker(.2f) : ink);
  d.Fill(plate(50), isBlack ? ink : colour);
  Lettering hand{3.6f, 3.4f, .15f};
  hand.size = std::min(hand.size, hand.size * 74 / hand.Width(crew.letters));
  hand.Write(d, crew.letters, {64 - hand.Width(crew.letters) / 2, 64 - hand.size * 8.5f}, white);
}

Sprite BadgeOf(std::string_view name, float, Colour) {
  const bool isBlack = name.ends_with("_black");
  if (isBlack) name.remove_suffix(6);
  const auto crew = std::ranges::find(crews, name, &Crew::name);
  return crew == std::end(crews) ? Sprite{} : Sprite{Sprite::Icon, {128, 128}, 0, 1, [=](Drawing& d) { Paint(d, *crew, isBlack); }};
}

const SpriteFamily crewFamily("crew", &BadgeOf);

constexpr std::string_view prefix = "Textures/CharacterBadges/Badge_";
const ResourceMaker badges("Textures/CharacterBadges/*", [](const std::string& path) {
  return path.starts_with(prefix) ? Painted("crew/" + path.substr(prefix.size()), 128, 128) : nullptr;
});

}  // namespace
}  // namespace content::badges
