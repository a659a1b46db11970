// Liveries of off-road cars: a start number over a pattern in three colours. Lengths are in metres on the car, see DecalPainting.h.
#include "content/cars/DecalShapes.h"

namespace content::decals {

struct Livery {
  Color ground;
  Color figure;  // colour of the pattern, and of a stripe along the car's middle
  Color accent;
  std::string_view number;
  void (*paint)(const DecalFace& flank, const Livery& livery);  // paints the pattern on a flank
};

static void PaintLivery(DecalPainting& decal, const Livery& livery) {
  FillAll(decal, livery.ground);
  for (const DecalFace& flank : decal.flanks) {
    livery.paint(flank.FacingRight(), livery);
    PaintRoundel(flank, {0, .3f}, .25f, livery.number, livery.accent);
  }
  decal.top.Fill(Path::Polygon({{-.5f, 3}, {.5f, 3}, {.36f, .8f}, {-.36f, .8f}}), livery.figure);
  decal.top.Fill(Path::Rectangle(-.36f, -3, .72f, 3.8f), livery.figure);
  for (float side : {-1.f, 1.f})  // a thin line on each side of the middle stripe
    decal.top.Fill(Path::Polygon({{.56f * side, 3}, {.66f * side, 3}, {.5f * side, .8f}, {.5f * side, -3}, {.42f * side, -3},
                       {.42f * side, .8f}}),
        livery.accent);
  PaintTopNumbers(decal, livery.number, livery.accent);
}

// Paints bolts of lightning.
static void PaintBolts(const DecalFace& flank, const Livery& livery) {
  for (int i = 0; i < 4; ++i) {
    const float x = -2.2f + 1.15f * float(i);
    flank.Fill(Path::Polygon({{x, -.1f}, {x + .5f, -.1f}, {x + .32f, .26f}, {x + .56f, .26f}, {x - .1f, 1}, {x + .12f, .44f},
                   {x - .14f, .44f}}),
        i % 2 ? livery.accent : livery.figure);
  }
}

// Paints two mountain ranges, first the further one.
static void PaintPeaks(const DecalFace& flank, const Livery& livery) {
  for (const auto& [shift, peakY, ink] : {std::tuple(.3f, .0f, livery.figure), {0.f, .18f, livery.accent}}) {
    Path peaks;
    peaks.Move(-3, 1.2f);
    for (int i = 0; i < 9; ++i) {
      const float start = shift + .68f * float(i);  // where this mountain begins, from the left end of the range
      const float lower = .12f * float(i * 5 % 3);  // m below the highest mountains: in turn 0, .24 and .12
      peaks.Line(-3 + start, .62f).Line(-2.66f + start, peakY + .1f + lower);
    }
    flank.Fill(peaks.Line(3.2f, .6f).Line(3.2f, 1.2f), ink);
  }
}

// Paints hills as on a map, with contour lines.
static void PaintContours(const DecalFace& flank, const Livery& livery) {
  for (Vector2 hill : {Vector2(-1.9f, .5f), {1.1f, .1f}, {-.3f, .9f}, {2.3f, .8f}}) {
    flank.Fill(Path::Ellipse(hill.x + .27f, hill.y, 1.44f, .81f), livery.ground);  // covers the lines of the hill behind
    for (int ring = 9; ring > 0; --ring) {
      const bool isThick = ring % 3 == 0;
      const Path line = Path::Ellipse(hill.x + .03f * float(ring), hill.y, .16f * float(ring), .09f * float(ring));
      flank.Outline(line, isThick ? .034f : .016f, isThick ? livery.accent : livery.figure);
    }
  }
}

static void PaintMiniOffroad(DecalPainting& decal) {
  PaintLivery(decal, {.ground = Ink(0xFFC40A), .figure = inkBlack, .accent = Ink(0xD2141E), .number = "64", .paint = PaintBolts});
}

static void PaintChargerOffroad(DecalPainting& decal) {
  PaintLivery(
      decal, {.ground = Ink(0xE8DCC0), .figure = Ink(0xC8501A), .accent = Ink(0x2E3A30), .number = "07", .paint = PaintPeaks});
}

static void PaintCrownOffroad(DecalPainting& decal) {
  PaintLivery(
      decal, {.ground = Ink(0x0E4A52), .figure = Ink(0x3EC8B4), .accent = Ink(0xFF7A1E), .number = "35", .paint = PaintContours});
}

static const DecalArt offroadDecals[] = {
    {"decal_custom_miniOffroad", 768, 768, PaintMiniOffroad},
    {"decal_custom_chargerOffroad", 768, 768, PaintChargerOffroad},
    {"decal_custom_crownOffroad", 768, 768, PaintCrownOffroad},
};
std::span<const DecalArt> OffroadDecals() { return offroadDecals; }

}  // namespace content::decals
