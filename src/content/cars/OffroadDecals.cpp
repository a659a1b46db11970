// Liveries of off-road cars: a start number over a pattern in three colours. Lengths are in metres on the car, see DecalPainting.h:
// on a flank, x runs to the nose and y down from the shoulder; from above, the nose points down.
#include "content/cars/DecalShapes.h"

namespace content::decals {

struct Livery {
  Color ground;
  Color figure;  // colour of the pattern, and of a stripe along the car's middle
  Color accent;
  std::string_view number;
  void (*paintPattern)(const DecalFace& flank, const Livery& livery);
};

// Paints a stripe along the car's middle, which gets wider on the bonnet, with a thin line on each side.
static void PaintMiddleStripe(const DecalFace& top, const Livery& livery) {
  constexpr float nose = 3, bonnetEnd = .8f, tail = -3;  // y; both ends lie beyond the car
  top.Fill(Path::Polygon({{-.5f, nose}, {.5f, nose}, {.36f, bonnetEnd}, {-.36f, bonnetEnd}}), livery.figure);
  top.Fill(Path::Rectangle(-.36f, tail, .72f, bonnetEnd - tail), livery.figure);
  for (float side : {-1.f, 1.f}) {
    const Path line = Path::Polygon({{.56f * side, nose}, {.66f * side, nose}, {.5f * side, bonnetEnd}, {.5f * side, tail},
        {.42f * side, tail}, {.42f * side, bonnetEnd}});
    top.Fill(line, livery.accent);
  }
}

static void PaintLivery(DecalPainting& decal, const Livery& livery) {
  FillAll(decal, livery.ground);
  for (const DecalFace& flank : decal.flanks) {
    livery.paintPattern(flank.FacingRight(), livery);
    PaintRoundel(flank, {0, .3f}, .25f, livery.number, livery.accent);
  }
  PaintMiddleStripe(decal.top, livery);
  PaintTopNumbers(decal, livery.number, livery.accent);
}

// ---- patterns

// Paints bolts of lightning.
static void PaintBolts(const DecalFace& flank, const Livery& livery) {
  for (int i = 0; i < 4; ++i) {
    const float x = -2.2f + 1.15f * float(i);
    const Path bolt = Path::Polygon({
        {x, -.1f},  // the upper end
        {x + .5f, -.1f},
        {x + .32f, .26f},
        {x + .56f, .26f},
        {x - .1f, 1},  // the tip
        {x + .12f, .44f},
        {x - .14f, .44f},
    });
    flank.Fill(bolt, i % 2 ? livery.accent : livery.figure);
  }
}

// Paints a mountain range from the tail to the nose. shift: m by which it lies further ahead; top: y of its highest peaks
static void PaintRange(const DecalFace& flank, float shift, float top, Color ink) {
  constexpr float tail = -3, foot = 1.2f;
  constexpr float heightLoss[] = {0, .24f, .12f};  // m by which peaks are lower than the highest, in turn
  Path range;
  range.Move(tail, foot);
  for (int i = 0; i < 9; ++i) {
    const float start = shift + .68f * float(i);
    const float valley = tail + start, peak = -2.66f + start;  // x
    range.Line(valley, .62f).Line(peak, top + heightLoss[i % 3]);
  }
  flank.Fill(range.Line(3.2f, .6f).Line(3.2f, foot), ink);
}

static void PaintPeaks(const DecalFace& flank, const Livery& livery) {
  PaintRange(flank, /*shift=*/.3f, /*top=*/.1f, livery.figure);  // the mountain range in the background
  PaintRange(flank, /*shift=*/0, /*top=*/.28f, livery.accent);
}

// Paints hills as on a map, with contour lines.
static void PaintContours(const DecalFace& flank, const Livery& livery) {
  for (Vector2 hill : {Vector2(-1.9f, .5f), {1.1f, .1f}, {-.3f, .9f}, {2.3f, .8f}}) {
    flank.Fill(Path::Ellipse(hill.x + .27f, hill.y, 1.44f, .81f), livery.ground);  // covers the lines of the previous hill
    for (int ring = 9; ring > 0; --ring) {
      const bool isThick = ring % 3 == 0;
      const Path line = Path::Ellipse(hill.x + .03f * float(ring), hill.y, .16f * float(ring), .09f * float(ring));
      flank.Outline(line, isThick ? .034f : .016f, isThick ? livery.accent : livery.figure);
    }
  }
}

static void PaintMiniOffroad(DecalPainting& decal) {
  PaintLivery(
      decal, {.ground = Ink(0xFFC40A), .figure = inkBlack, .accent = Ink(0xD2141E), .number = "64", .paintPattern = PaintBolts});
}

static void PaintChargerOffroad(DecalPainting& decal) {
  PaintLivery(decal,
      {.ground = Ink(0xE8DCC0), .figure = Ink(0xC8501A), .accent = Ink(0x2E3A30), .number = "07", .paintPattern = PaintPeaks});
}

static void PaintCrownOffroad(DecalPainting& decal) {
  PaintLivery(decal,
      {.ground = Ink(0x0E4A52), .figure = Ink(0x3EC8B4), .accent = Ink(0xFF7A1E), .number = "35", .paintPattern = PaintContours});
}

static const DecalArt offroadDecals[] = {
    {"decal_custom_miniOffroad", 768, 768, PaintMiniOffroad},
    {"decal_custom_chargerOffroad", 768, 768, PaintChargerOffroad},
    {"decal_custom_crownOffroad", 768, 768, PaintCrownOffroad},
};
std::span<const DecalArt> OffroadDecals() { return offroadDecals; }

}  // namespace content::decals
