// Turns texts into vertices and triangles.
#include "engine/interface/Painter.h"
#include "engine/interface/Sprites.h"

namespace engine {

// Sizes and positions of painted characters are counted in quarters of a pixel.
static constexpr int quarters = 4;

// Returns the step, in quarters of a pixel, to which the size and position of a character are rounded: 1, 2 or 4. Large characters
// need fewer variants, since the eye notices their rounding less.
static int GlyphStep(float pixelSize) {
  if (pixelSize < 20) return 1;
  return pixelSize < 40 ? 2 : 4;
}
// Returns the length in quarters of a pixel, rounded to a multiple of `step`.
static int RoundToStep(float pixels, int step) { return int(std::floor(pixels * quarters / float(step) + .5f)) * step; }

// Returns the size in which a character is painted while its text is animated: one of six per doubling. The picture is stretched to
// the exact size.
static float NearestAnimatedSize(float size) {
  constexpr float sizesPerDoubling = 6;
  return std::exp2(std::round(std::log2(std::max(size, 1.f)) * sizesPerDoubling) / sizesPerDoubling);
}

namespace {
// How a glyph is painted, and where its picture lies. Lengths are in pixels if the element is unscaled, otherwise in its units.
struct GlyphPlacement {
  PictureAtlas::GlyphForm form;
  Vector2 pen;      // left end of the glyph's baseline
  float texelSize;  // size of a pixel of the picture
  float fontSize;
};
}  // namespace

static GlyphPlacement PlaceGlyph(const RichText::Glyph& glyph, Vector2 origin, float outlineWidth, const DrawContext& context) {
  const float scale = glm::length(context.toPixels.x);
  const float pixelSize = glyph.size * scale;  // font size in pixels
  const float paintedSize = context.IsUnscaled() ? pixelSize : NearestAnimatedSize(pixelSize);
  const int step = GlyphStep(paintedSize);
  constexpr int minSize = 1 * quarters, maxSize = 4000 * quarters;
  PictureAtlas::GlyphForm form{.size = std::clamp(RoundToStep(paintedSize, step), minSize, maxSize),
      .shift = 0,
      .outline = int(std::lround(outlineWidth * scale * quarters))};
  const Vector2 pen = origin + glyph.position;
  if (!context.IsUnscaled())
    return {.form = form, .pen = pen, .texelSize = glyph.size / (float(form.size) / quarters), .fontSize = glyph.size};

  // An unscaled glyph begins at a whole pixel. The remaining fraction of a pixel is part of its picture.
  const Vector2 pixel = context.toPixels(pen);
  const float roundedX = float(RoundToStep(pixel.x, step)) / quarters;
  const float wholeX = std::floor(roundedX);
  form.shift = int((roundedX - wholeX) * quarters);
  return {.form = form, .pen = {wholeX, std::round(pixel.y)}, .texelSize = 1, .fontSize = pixelSize};
}

void Painter::AddGlyph(const RichText::Glyph& glyph, Vector2 origin, Tint tint, float outlineWidth, const DrawContext& context) {
  const auto [form, pen, texelSize, fontSize] = PlaceGlyph(glyph, origin, outlineWidth, context);
  const PictureAtlas::Entry& entry = atlas.EntryOf(*glyph.font, glyph.index, form);
  const Vector2 bottomLeft = pen + Vector2(float(entry.left), float(entry.top - entry.height)) * texelSize;
  const Vector2 topRight = bottomLeft + Vector2(float(entry.width), float(entry.height)) * texelSize;

  // A gradient reaches from the baseline to the top of the capitals, whatever the height of this glyph.
  const float baseline = pen.y;
  const float capHeight = glyph.font->capHeight * fontSize;
  const auto colorAt = [&](float y) { return tint.At(std::clamp((y - baseline) / capHeight, 0.f, 1.f)); };
  const Patch patch{.entry = entry, .context = context, .toPixels = context.IsUnscaled() ? nullptr : &context.toPixels};
  AddBox(patch, {bottomLeft, topRight}, {colorAt(topRight.y), colorAt(bottomLeft.y)});
}

void Painter::AddTextSprite(const RichText::Glyph& glyph, Vector2 origin, Tint tint, const DrawContext& context) {
  const Vector2 bottomLeft = origin + glyph.position + Vector2(0, RichText::spriteBottom * glyph.size);
  const Box box{bottomLeft, bottomLeft + Vector2(RichText::spriteSize * glyph.size)};
  const Sprite* sprite = Sprites::Find(glyph.sprite);
  const bool takesTextColor = sprite && sprite->takesTextColor;
  AddSprite(glyph.sprite, box, takesTextColor ? tint : Tint({1, 1, 1, tint.top.a}), context);
}

void Painter::AddText(const RichText& text, Vector2 topLeft, const TextAppearance& appearance, const DrawContext& context) {
  const Tint& tint = appearance.tint;
  const auto isVisible = [&](const RichText::Glyph& glyph) { return glyph.character < appearance.visibleCount; };

  // All outlines come first: otherwise they would cover neighbouring characters.
  if (appearance.outlineWidth > 0)
    for (auto& glyph : text.glyphs)
      if (glyph.font && isVisible(glyph)) AddGlyph(glyph, topLeft, appearance.outline, appearance.outlineWidth, context);

  for (auto& glyph : text.glyphs) {
    if (!isVisible(glyph)) continue;
    const Tint ownTint = glyph.color ? Tint(glyph.color->Alpha(tint.top.a)) : tint;
    if (glyph.font) AddGlyph(glyph, topLeft, ownTint, /*outline=*/0, context);
    else AddTextSprite(glyph, topLeft, ownTint, context);
  }

  for (auto& [box, color] : text.underlines)
    AddSprite("shape/plain", {box.min + topLeft, box.max + topLeft}, color ? color->Alpha(tint.bottom.a) : tint.bottom, context);
}

}  // namespace engine
