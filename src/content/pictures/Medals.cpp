// Medals for the first three places of a leaderboard: "medal/gold", "medal/silver", "medal/bronze".
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::medals {
namespace {

void PaintMedal(Drawing& d, Color metal) {
  constexpr float middle = 32;
  const Path jaggedEdge = Path::Star(middle, middle, 31, 26.5f, /*tips=*/12);
  d.Fill(jaggedEdge, Paint::Down(metal.Darker(.15f), metal.Darker(.5f), 0, 64));
  d.Fill(Path::Circle(middle, middle, 24), Paint::Down(metal.Lighter(.55f), metal, 8, 56));
  d.Outline(Path::Circle(middle, middle, 22), /*thickness=*/1.6f, metal.Darker(.3f));
}

Sprite Medal(std::string_view kind, float /*number*/, Color /*color*/) {
  static constexpr std::pair<std::string_view, uint32_t> metals[] = {
      {"gold", 0xFFC81E},
      {"silver", 0xC4D0DC},
      {"bronze", 0xD98A4E},
  };
  for (const auto& [name, color] : metals)
    if (name == kind) return {.size = {64, 64}, .paint = [metal = Color::Hex(color)](Drawing& d) { PaintMedal(d, metal); }};
  return {};
}

const SpriteFamily medalFamily("medal", &Medal);

}  // namespace
}  // namespace content::medals
