// Stripes along a car, as the words in a decal's name describe them.
#include "content/PathParts.h"
#include "content/cars/DecalShapes.h"
#include "content/cars/NamedDecals.h"

namespace content::decals {
namespace {

struct Stripe {
  float from;   // left edge: m to the right of the car's middle; on a flank, of the middle of all stripes
  float width;  // m
  Color ink;
};

struct Borders {
  bool left = false, right = false;
};

}  // namespace

static void AddStripe(std::vector<Stripe>& stripes, float middle, float width, Color ink, Borders borders = {}) {
  constexpr float borderWidth = .02f, borderGap = .035f;  // m
  stripes.push_back({middle - width / 2, width, ink});
  if (borders.left) stripes.push_back({middle - width / 2 - borderGap - borderWidth, borderWidth, ink});
  if (borders.right) stripes.push_back({middle + width / 2 + borderGap, borderWidth, ink});
}

// Returns the middle of a stripe in a row of stripes, whose middle is 0. step: m from one stripe to the next
static float MiddleOfStripe(int index, int count, float step) { return step * (float(index) - float(count - 1) / 2); }

// ---- stripes in one colour

static int CountStripes(std::string_view name) {
  if (HasWord(name, "Triple")) return 3;
  return HasWord(name, "Double") ? 2 : 1;
}

static float StripeWidth(std::string_view name, int count) {
  struct Width {
    std::string_view word;
    float single;  // m; width of a single stripe
    float each;    // m; width of each of several stripes
  };
  static constexpr Width widths[] = {
      // The first of these words that the name contains determines the width. The last word is empty, so it fits any name.
      {"_side", .021f, .021f},
      {"thin", .075f, .075f},
      {"thick", .56f, .36f},
      {"med", .18f, .18f},
      {"", .4f, .2f},
  };
  const Width& width = *std::ranges::find_if(widths, [&](const Width& one) { return HasWord(name, one.word); });
  return count == 1 ? width.single : width.each;
}

// Returns the gap between two stripes in m.
static float StripeGap(std::string_view name, float width) {
  const bool hasBorders = HasWord(name, "border");
  if (HasWord(name, "wide")) return hasBorders ? .5f : .32f;
  if (hasBorders) return .2f;
  return width < .1f ? .07f : .1f;
}

static std::vector<Stripe> PlainStripes(std::string_view name, Color ink) {
  const int count = CountStripes(name);
  const float width = StripeWidth(name, count), step = width + StripeGap(name, width);
  const bool hasBorders = HasWord(name, "border");
  const bool hasInnerBorders = hasBorders && !HasWord(name, "outer");
  const bool hasOuterBorders = hasBorders && !HasWord(name, "inner");

  std::vector<Stripe> stripes;
  for (int i = 0; i < count; ++i) {
    const bool isLeftmost = i == 0;
    const Borders borders{
        .left = isLeftmost ? hasOuterBorders : hasInnerBorders, .right = isLeftmost ? hasInnerBorders : hasOuterBorders};
    AddStripe(stripes, MiddleOfStripe(i, count, step), width, ink, borders);
  }
  return stripes;
}

// ---- stripes in several colours

// Returns two stripes, each within a frame.
static std::vector<Stripe> FramedStripes(Color ink, Color frame) {
  std::vector<Stripe> stripes;
  for (float middle : {-.12f, .12f}) {
    AddStripe(stripes, middle, .19f, frame);
    AddStripe(stripes, middle, .12f, ink);
  }
  return stripes;
}

// Returns a stripe in each of the colours: side by side, or with gaps.
static std::vector<Stripe> MulticolorStripes(std::string_view name, const std::vector<Color>& colors) {
  const bool hasGaps = HasWord(name, "double");  // in lower case; "Double" means two stripes in one colour
  const float widthWithoutGaps = colors.size() == 2 ? .12f : .1f;
  const float width = hasGaps ? .15f : widthWithoutGaps;
  const float step = width + (hasGaps ? .07f : 0);

  const int count = int(colors.size());
  std::vector<Stripe> stripes;
  for (int i = 0; i < count; ++i) AddStripe(stripes, MiddleOfStripe(i, count, step), width, colors[size_t(i)]);
  return stripes;
}

static std::vector<Stripe> StripesNamed(std::string_view name) {
  const std::vector<Color> colors = InksIn(name);
  if (name == "decal_whiteRed_double") return FramedStripes(colors[0], colors[1]);  // the only decal with framed stripes
  return HasWord(name, "multi") ? MulticolorStripes(name, colors) : PlainStripes(name, colors.at(0));
}

// ---- painting

// Returns the colour of the thin edge that keeps a stripe visible on paint of the same colour.
static Color EdgeColor(Color ink) { return ink.r + ink.g + ink.b < .5f ? inkSilver : ink.Darker(.82f); }

void PaintStripes(DecalPainting& decal, std::string_view name, float middle) {
  Drawing& drawing = decal.drawing;
  const float pixelsPerMeter = decal.PixelsAcross();
  const auto fill = [&](float from, float width, Color ink) {
    const float left = middle * drawing.width + from * pixelsPerMeter;
    drawing.Fill(Path::Rectangle(left, -1, width * pixelsPerMeter, drawing.height + 2), ink);
  };
  const std::vector<Stripe> stripes = StripesNamed(name);
  const float edgeWidth = HasWord(name, "_side") ? .002f : .006f;  // m
  for (const Stripe& stripe : stripes) fill(stripe.from - edgeWidth, stripe.width + edgeWidth * 2, EdgeColor(stripe.ink));
  for (const Stripe& stripe : stripes) fill(stripe.from, stripe.width, stripe.ink);
}

void PaintGradient(DecalPainting& decal, std::string_view name) {
  Drawing& drawing = decal.drawing;
  const std::vector<Color> colors = InksIn(name);
  const Color from = colors.at(0), to = colors.size() > 1 ? colors[1] : from.Lighter(.8f);
  constexpr int count = 7;

  struct Line {
    float left, width;  // pixels
    Color ink;
  };
  std::vector<Line> lines;
  const float step = drawing.width * .9f / count;
  for (int i = 0; i < count; ++i)
    lines.push_back({.left = drawing.width * .05f + step * float(i),
        .width = step * (.92f - .085f * float(i)),
        .ink = from.Mix(to, float(i) / (count - 1))});

  const auto fill = [&](float left, float width, Color ink) {
    drawing.Fill(Path::Rectangle(left, -1, width, drawing.height + 2), ink);
  };
  const float edgeWidth = drawing.width * .008f;
  for (const Line& line : lines) fill(line.left - edgeWidth, line.width + edgeWidth * 2, EdgeColor(line.ink));
  for (const Line& line : lines) fill(line.left, line.width, line.ink);
}

}  // namespace content::decals
