// Makes the pictures of decals. Most are generated from the words in their names; others have a paint function of their own, in the
// files that DecalPainting.h lists. The words:
//   decal_redSingle, …Double, …Triple      one, two or three stripes in one colour
//   decal_multi_redWhite, …_double         a stripe in each colour: side by side, or with gaps
//   decal_invertBlackDouble                the car in that colour, with stripes in the car's paint
//   decal_check_red, …_tworow, …_bg        rows of squares: three, two, or on a white background
//   _thin, _med, _thick                    width of the stripes
//   _wide                                  a wide gap between them
//   _border, _inner_border, _outer_border  thin lines beside the stripes: on both sides, only inside, only outside
//   _thin_side                             a thin line along the flank
//   _stripeFade, _gradient                 a stripe that breaks up into bars, lines that change their colour
#include <map>
#include "content/PathParts.h"
#include "content/cars/DecalShapes.h"
#include "content/cars/NamedDecals.h"
#include "engine/core/Text.h"
#include "engine/render/DeferredTexture.h"
#include "engine/storage/ResourceMaker.h"
#include "game/data/sheets/cars/decal.h"

namespace content::decals {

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

std::vector<Color> InksIn(std::string_view name) {
  const std::string text = ToLower(name);
  std::map<size_t, Color> found;  // by their position in the name
  for (auto [word, ink] : inks)
    for (size_t index = text.find(word); index != text.npos; index = text.find(word, index + 1)) found[index] = ink;

  std::vector<Color> colors;
  for (const auto& [index, ink] : found) {
    const bool isRepeated = !colors.empty() && colors.back() == ink;  // a colour that is named twice comes in two shades
    colors.push_back(isRepeated ? ink.Lighter(.5f) : ink);
  }
  return colors;
}

// ---- pictures

// Returns null if the decal is generated from its name.
static const DecalArt* FindDecalArt(std::string_view name) {
  for (const std::span<const DecalArt> arts :
      {PictureWraps(), PatternWraps(), CarDecals(), TigerDecals(), BlossomDecals(), BirdDecals(), OffroadDecals()})
    if (const auto found = std::ranges::find(arts, name, &DecalArt::name); found != arts.end()) return &*found;
  return nullptr;
}

// Inverts a decal: fills the unpainted areas with the colour, and clears the painted areas, which then show the car's paint.
static void Invert(DecalPainting& decal, Color ink) {
  for (Vector4& pixel : decal.drawing.pixels) pixel = Vector4(ink.r, ink.g, ink.b, 1) * (1 - pixel.a);
}

// piece, isMirrored: see DecalPainting; sideLine: position of a line along a flank, from 0 to 1 across the picture
static Owned<Texture> PaintDecal(const std::string& name, Vector4 piece, bool isMirrored, float sideLine) {
  if (const DecalArt* art = FindDecalArt(name)) {
    DecalPainting painting(art->width, art->height, piece, isMirrored);
    art->paint(painting);
    return painting.ToTexture();
  }

  const bool isChecks = HasWord(name, "check_"), isFadingStripe = HasWord(name, "stripeFade");
  const int height = isChecks || isFadingStripe ? 512 : 4;  // pixels; 4 are enough for decals that don't change along the car
  DecalPainting painting(512, height, piece, isMirrored);
  if (isChecks) PaintChecks(painting, name, sideLine);
  else if (isFadingStripe) PaintFadingStripe(painting, name);
  else if (HasWord(name, "gradient")) PaintGradient(painting, name);
  else PaintStripes(painting, name, HasWord(name, "_side") ? sideLine : .5f);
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

}  // namespace content::decals
