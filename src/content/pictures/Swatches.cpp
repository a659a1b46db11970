// Samples of paint, on a curved panel under a lamp: "swatch/paint_gloss_reddark".
#include "content/PathParts.h"
#include "content/cars/Colors.h"
#include "engine/core/Random.h"
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::swatches {
namespace {

struct PaintSample {
  Color lit, shaded;
  bool isMatte;
  bool isMetallic;  // has flakes
  bool hasPattern;
};

PaintSample SampleOf(const std::string& paint) {
  const auto [color, glance] = PaintColorsNamed(paint);
  const bool isMatte = HasWord(paint, "_matte_") || HasWord(paint, "camo");
  const bool isPearl = HasWord(paint, "_pearl_");
  PaintSample sample{
      .isMatte = isMatte,
      .isMetallic = HasWord(paint, "_metal") || isPearl,
      .hasPattern = HasWord(paint, "_pattern_"),
  };
  if (isMatte) {
    sample.lit = color.Lighter(.08f);
    sample.shaded = color.Darker(.25f);
  } else {
    sample.lit = (isPearl ? glance : color).Lighter(.22f);
    sample.shaded = color.Darker(.5f);
  }
  return sample;
}

// Paints black and white spots. HashedRandom(i, n) is the n-th random number of spot i.
void PaintPattern(Drawing& d) {
  for (int i = 0; i < 120; ++i) {
    const Color color = i % 2 ? Color{0, 0, 0, 1} : colors::White;
    const float left = d.width * HashedRandom(i, 1) - 9, top = d.height * HashedRandom(i, 2) - 5;
    const float width = 10 + 14 * HashedRandom(i, 3), height = 5 + 8 * HashedRandom(i, 4);
    d.Fill(Path::Rectangle(left, top, width, height, /*radius=*/3), color.TimesAlpha(.13f));
  }
}

// Paints the flakes of metallic paint. Their random numbers begin with 5, since the spots use the first four.
void PaintFlakes(Drawing& d) {
  for (int i = 0; i < 160; ++i) {
    const float x = d.width * HashedRandom(i, 5), y = d.height * HashedRandom(i, 6);
    const float brightness = .1f + .3f * HashedRandom(i, 7);
    d.Fill(Path::Circle(x, y, .8f), colors::White.TimesAlpha(brightness));
  }
}

// Paints the lamp's reflection: an arch that hangs down a little further on the left.
// top, thickness: relative to the picture's height
void PaintReflection(Drawing& d, float top, float thickness, float strength, float blur) {
  constexpr float leftDrop = .16f, rightDrop = .1f;
  const float w = d.width, h = d.height;
  Path arch;
  arch.Move(0, h * (top + leftDrop)).Curve(w * .5f, h * top, w, h * (top + rightDrop));  // upper edge
  arch.Line(w, h * (top + rightDrop + thickness)).Curve(w * .5f, h * (top + thickness * .8f), 0, h * (top + leftDrop + thickness));
  d.Fill(arch, Paint::Across(colors::White.TimesAlpha(strength * .4f), colors::White.TimesAlpha(strength), 0, w * .7f), blur);
}

void PaintSwatch(Drawing& d, const PaintSample& sample) {
  const float w = d.width, h = d.height;
  d.Fill(Path::Rectangle(0, 0, w, h), Paint(sample.lit, sample.shaded, {w * .25f, 0}, {w * .7f, h}));
  if (sample.hasPattern) PaintPattern(d);
  if (sample.isMetallic) PaintFlakes(d);

  // Matt paint reflects the lamp weakly, and without clear edges.
  const float shine = sample.isMatte ? .1f : .62f;
  const float blur = sample.isMatte ? h * .06f : h * .012f;
  PaintReflection(d, .12f, .13f, shine, blur);
  PaintReflection(d, .34f, .03f, shine * .6f, blur);

  // The lower part of the panel bends away from the light.
  const Path lowerPart = Path().Move(0, h * .8f).Curve(w * .5f, h * .66f, w, h * .74f).Line(w, h).Line(0, h);
  d.Fill(lowerPart, Color{0, 0, 0, .28f}, /*blur=*/h * .03f);
}

Sprite Swatch(const std::string& paint) {
  return {.kind = Sprite::Free, .paint = [sample = SampleOf(paint)](Drawing& d) { PaintSwatch(d, sample); }};
}

const SpriteFamily swatchFamily("swatch", &Swatch);

}  // namespace
}  // namespace content::swatches
