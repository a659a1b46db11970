// Generates decals from the words in their names. Decals with a paint function of their own are in the files that DecalPainting.h
// lists. The words:
//   decal_redSingle, …Double, …Triple      one, two or three stripes in one colour
//   decal_multi_redWhite, …_double         a stripe in each colour: side by side, or with gaps
//   decal_invertBlackDouble                the car in that colour, with stripes in the car's paint
//   decal_check_red, …_tworow, …_bg        rows of squares: three, two, or on a white background
//   _thin, _med, _thick                    width of the stripes
//   _wide                                  a wide gap between them
//   _border, _inner_border, _outer_border  thin lines beside the stripes: on both sides, only inside, only outside
//   _thin_side                             a thin line along the flank
#include "content/PathParts.h"
#include "content/cars/DecalShapes.h"
#include "engine/core/Text.h"
#include "engine/render/DeferredTexture.h"
#include "engine/storage/ResourceMaker.h"
#include "game/data/sheets/cars/decal.h"

namespace content {

using decals::Ink, decals::inkBlack, decals::inkSilver, decals::inkWhite;

// ---- colours

static constexpr std::pair<std::string_view, Color> inks[] = {
    {"black", inkBlack},
    {"white", inkWhite},
    {"red", Ink(0xD2141E)},
    {"yellow", Ink(0xFFC40A)},
    {"blue", Ink(0x1450DC)},
    {"green", Ink(0x12A046)},
    {"grey", Ink(0x8C939B)},
    {"orange", Ink(0xFF6E0F)},
    {"peach", Ink(0xFF9A6E)},
    {"pink", Ink(0xFF3C96)},
    {"purple", Ink(0x7A22D2)},
    {"teal", Ink(0x0AB4AA)},
};

// Returns the colours in a name, in their order: "multi_red_white_blue", "whiteRed".
static std::vector<Color> InksIn(std::string_view name) {
  const std::string text = ToLower(std::string(name));
  std::vector<std::pair<size_t, Color>> found;
  for (auto [word, ink] : inks)
    for (size_t index = text.find(word); index != text.npos; index = text.find(word, index + 1)) found.emplace_back(index, ink);
  std::ranges::sort(found, {}, [](const auto& one) { return one.first; });
  std::vector<Color> colors;
  for (const auto& [index, ink] : found) {
    const bool isRepeated = !colors.empty() && colors.back() == ink;  // a colour that is named twice comes in two shades
    colors.push_back(isRepeated ? ink.Lighter(.5f) : ink);
  }
  return colors;
}

// Returns the colour of the thin edge that keeps a stripe visible on paint of the same colour.
static Color EdgeColor(Color ink) { return ink.r + ink.g + ink.b < .5f ? inkSilver : ink.Darker(.82f); }

// ---- stripes along a car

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

// Returns the number of stripes in one colour.
static int CountStripes(std::string_view name) {
  if (HasWord(name, "Triple")) return 3;
  return HasWord(name, "Double") ? 2 : 1;
}

// Returns whether stripes in several colours lie apart. The word begins with a small letter, unlike that of CountStripes.
static bool HasGapsBetweenColors(std::string_view name) { return HasWord(name, "double"); }

static float StripeWidth(std::string_view name, int count) {
  struct Width {
    std::string_view word;  // part of the decal's name; the first match in the table applies, and "" matches any name
    float single, each;     // width of a single stripe, and of each of several stripes
  };
  static constexpr Width widths[] = {
      {"_side", .021f, .021f}, {"thin", .075f, .075f}, {"thick", .56f, .36f}, {"med", .18f, .18f}, {"", .4f, .2f}};
  const Width& width = *std::ranges::find_if(widths, [&](const Width& one) { return HasWord(name, one.word); });
  return count == 1 ? width.single : width.each;
}

static float StripeGap(std::string_view name, float width) {
  const bool hasBorders = HasWord(name, "border");
  if (HasWord(name, "wide")) return hasBorders ? .5f : .32f;
  if (hasBorders) return .2f;
  return width < .1f ? .07f : .1f;
}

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
  float width = colors.size() == 2 ? .12f : .1f, gap = 0;
  if (HasGapsBetweenColors(name)) {
    width = .15f;
    gap = .07f;
  }
  const float step = width + gap;
  std::vector<Stripe> stripes;
  for (size_t i = 0; i < colors.size(); ++i) AddStripe(stripes, step * (float(i) - float(colors.size() - 1) / 2), width, colors[i]);
  return stripes;
}

static std::vector<Stripe> Stripes(std::string_view name) {
  const std::vector<Color> colors = InksIn(name);
  if (name == "decal_whiteRed_double") return FramedStripes(colors[0], colors[1]);  // the only decal with framed stripes
  if (HasWord(name, "multi")) return MulticolorStripes(name, colors);
  std::vector<Stripe> stripes;
  const int count = CountStripes(name);
  const float width = StripeWidth(name, count), step = width + StripeGap(name, width);
  const bool hasBorders = HasWord(name, "border");
  const bool hasInnerBorders = hasBorders && !HasWord(name, "outer"), hasOuterBorders = hasBorders && !HasWord(name, "inner");
  for (int i = 0; i < count; ++i) {
    const float middle = step * (float(i) - float(count - 1) / 2);
    if (i == 0) AddStripe(stripes, middle, width, colors.at(0), {.left = hasOuterBorders, .right = hasInnerBorders});
    else AddStripe(stripes, middle, width, colors.at(0), {.left = hasInnerBorders, .right = hasOuterBorders});
  }
  return stripes;
}

// Stripes don't change along the car, so the picture only holds their cross-section. middle: position of the stripes' middle, from
// 0 to 1 across the picture
static void PaintStripes(DecalPainting& decal, std::string_view name, float middle) {
  Drawing& drawing = decal.drawing;
  const float pixelsPerMeter = decal.PixelsAcross();
  const auto fill = [&](float from, float width, Color ink) {
    drawing.Fill(
        Path::Rectangle(middle * drawing.width + from * pixelsPerMeter, -1, width * pixelsPerMeter, drawing.height + 2), ink);
  };
  const std::vector<Stripe> stripes = Stripes(name);
  const float edgeWidth = HasWord(name, "_side") ? .002f : .006f;
  for (const Stripe& stripe : stripes) fill(stripe.from - edgeWidth, stripe.width + edgeWidth * 2, EdgeColor(stripe.ink));
  for (const Stripe& stripe : stripes) fill(stripe.from, stripe.width, stripe.ink);
}

// Fills the whole car with the colour and leaves the stripes in the car's paint.
static void Invert(DecalPainting& decal, Color ink) {
  for (Vector4& pixel : decal.drawing.pixels) pixel = Vector4(ink.r, ink.g, ink.b, 1) * (1 - pixel.a);
}

// ---- along the flanks. These decals lie on the sheet on which both flanks show the same, so they are painted once.

static float ChecksHeight(std::string_view name) {
  if (HasWord(name, "med")) return .3f;
  if (HasWord(name, "bg")) return .24f;
  return HasWord(name, "border") ? .09f : .13f;
}

// Paints rows of squares. middle: position of the rows' middle, from 0 to 1 across the picture
static void PaintChecks(DecalPainting& decal, std::string_view name, float middle) {
  const DecalFace& flank = decal.flanks[0];
  // With a background ("bg"), the squares are black on white.
  const Color ink = HasWord(name, "bg") ? inkBlack : InksIn(name).at(0);
  const int rows = HasWord(name, "tworow") ? 2 : 3;
  const bool hasBorder = HasWord(name, "border");
  const float height = ChecksHeight(name), size = height / float(rows);
  const float top = decal.MetersBelowShoulder(middle * decal.drawing.width) - height / 2;
  const float start = -3.4f, length = 6.8f;  // reaches beyond the car's ends
  const auto line = [&](float y, float thickness, Color color) { flank.Fill(Path::Rectangle(start, y, length, thickness), color); };
  if (HasWord(name, "bg")) line(top - .012f, height + .024f, inkWhite);
  if (hasBorder)
    for (float y : {top - .024f, top + height + .01f}) line(y, .014f, ink);
  Path squares;
  const float step = size * 2;  // stretched, as if by speed
  for (int row = 0; row < rows; ++row)
    for (int i = row % 2; float(i) * step < length; i += 2)
      squares.Append(Path::Rectangle(start + float(i) * step, top + float(row) * size, step, size));
  flank.Fill(squares, ink);
}

// Paints a stripe that is full at the nose, and breaks up into ever thinner slanted bars towards the rear.
static void PaintFadingStripe(DecalPainting& decal, Color ink) {
  const DecalFace& flank = decal.flanks[0];
  // m below the shoulder. The stripe reaches further down than the sill, for the picture in lists of decals.
  constexpr float top = .46f, bottom = 1.3f, lean = .2f;
  constexpr float frontWheel = 1.2f, rearWheel = -1.25f;               // x, approximately
  flank.Fill(Path::Rectangle(frontWheel, top, 4, bottom - top), ink);  // both rectangles reach beyond the car's nose
  flank.Fill(Path::Rectangle(rearWheel, top - .05f, 7, .022f), ink);   // a thin line above the stripe
  for (int i = 0; i < 16; ++i) {
    const float x = frontWheel - .15f * float(i), width = .15f * (1 - float(i) / 16);
    flank.Fill(Path::Polygon({{x, top}, {x - width, top}, {x - width - lean * 2, bottom}, {x - lean * 2, bottom}}), ink);
  }
}

// Paints lines whose colour changes from one to the next, and which get thinner. They fill the picture, which lies over the bonnet
// or on a part of the flanks, as the decal's row decides.
static void PaintGradient(DecalPainting& decal, std::string_view name) {
  Drawing& drawing = decal.drawing;
  const std::vector<Color> colors = InksIn(name);
  const Color from = colors.at(0), to = colors.size() > 1 ? colors[1] : from.Lighter(.8f);
  constexpr int lines = 7;
  const float step = drawing.width * .9f / lines, edgeWidth = drawing.width * .008f;
  for (float outset : {edgeWidth, 0.f})
    for (int i = 0; i < lines; ++i) {
      const Color ink = from.Mix(to, float(i) / (lines - 1));
      const float width = step * (.92f - .085f * float(i)), left = drawing.width * .05f + step * float(i);
      drawing.Fill(Path::Rectangle(left - outset, -1, width + outset * 2, drawing.height + 2), outset > 0 ? EdgeColor(ink) : ink);
    }
}

// ---- the picture of a row

// Returns null if the decal is generated from its name.
static const DecalArt* FindDecalArt(std::string_view name) {
  for (const std::span<const DecalArt> arts :
      {decals::PictureWraps(), decals::PatternWraps(), decals::CarDecals(), decals::BirdDecals(), decals::OffroadDecals()})
    if (const auto found = std::ranges::find(arts, name, &DecalArt::name); found != arts.end()) return &*found;
  return nullptr;
}

enum class DecalKind { Checks, FadingStripe, Gradient, Stripes };
static DecalKind KindOfDecal(const std::string& name) {
  if (HasWord(name, "check_")) return DecalKind::Checks;
  if (HasWord(name, "stripeFade")) return DecalKind::FadingStripe;
  return HasWord(name, "gradient") ? DecalKind::Gradient : DecalKind::Stripes;
}

// piece, isMirrored: see DecalPainting; sideLine: position of a line along a flank, from 0 to 1 across the picture
static Owned<Texture> PaintDecal(const std::string& name, Vector4 piece, bool isMirrored, float sideLine) {
  if (const DecalArt* art = FindDecalArt(name)) {
    DecalPainting painting(art->width, art->height, piece, isMirrored);
    art->paint(painting);
    return painting.ToTexture();
  }
  const DecalKind kind = KindOfDecal(name);
  const bool changesAlongCar = kind == DecalKind::Checks || kind == DecalKind::FadingStripe;
  DecalPainting painting(512, changesAlongCar ? 512 : 4, piece, isMirrored);
  switch (kind) {
    case DecalKind::Checks: PaintChecks(painting, name, sideLine); break;
    case DecalKind::FadingStripe: PaintFadingStripe(painting, InksIn(name).at(0)); break;
    case DecalKind::Gradient: PaintGradient(painting, name); break;
    case DecalKind::Stripes: PaintStripes(painting, name, HasWord(name, "_side") ? sideLine : .5f); break;
  }
  if (HasWord(name, "invert")) Invert(painting, InksIn(name).at(0));
  return painting.ToTexture();
}

static const ResourceMaker decalPictures("Vehicle/Decal/*", [](const std::string& path) -> Owned<Texture> {
  const std::string name = BaseName(path);
  const Row<Data_CarsTypes::Decal> row = Data_Cars::decal().Item(name).Get();
  if (!row) return nullptr;
  const Vector4 piece = row->uv;
  constexpr int sheetWithEqualFlanks = 1;  // see _DecalChannel in paint.frag
  const bool isMirrored = row->uvMap == sheetWithEqualFlanks;
  const float sideLine = row->customiseUV.z + row->customiseUV.x / 2;  // the middle of the part that lists of decals show
  constexpr int expectedSize = 512;                                    // pixels, until the picture is painted; wraps are larger
  return MakeLater(expectedSize, expectedSize, [=] { return PaintDecal(name, piece, isMirrored, sideLine); });
});

}  // namespace content
