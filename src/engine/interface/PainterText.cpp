#include "engine/interface/Painter.h"
#include "engine/interface/Sprites.h"

namespace engine {

// ---- characters

// PictureAtlas::GlyphForm counts sizes and positions of painted characters in quarters of a pixel.
static constexpr int quartersPerPixel = 4;

// Returns the step, in quarters of a pixel, to which the size and position of a character are rounded: 1, 2 or 4. Large characters
// need fewer variants, since the eye notices their rounding less.
static int GlyphStep(float pixelSize) {
  if (pixelSize < 20) return 1;
  return pixelSize < 40 ? 2 : 4;
}
// Returns the length in quarters of a pixel, rounded to a multiple of `step`.
static int RoundToStep(float pixels, int step) { return int(std::floor(pixels * quartersPerPixel / float(step) + .5f)) * step; }

static PictureAtlas::GlyphForm GlyphFormFor(float pixelSize, float outlinePixels) {
  constexpr int minSize = 1 * quartersPerPixel;
  constexpr int maxSize = 4000 * quartersPerPixel;
  return {.size = std::clamp(RoundToStep(pixelSize, GlyphStep(pixelSize)), minSize, maxSize),
      .shift = 0,
      .outline = int(std::lround(outlinePixels * quartersPerPixel))};
}

namespace {
// How a glyph is painted, and where its picture lies. Lengths are in pixels after PlaceOnPixels, and in the text's units after
// PlaceStretched.
struct PlacedGlyph {
  PictureAtlas::GlyphForm form;
  Vector2 pen;      // left end of the glyph's baseline
  float texelSize;  // size of a pixel of the picture
  float fontSize;
};
}  // namespace

// For texts that are only moved: the glyph begins at a whole pixel, and the remaining fraction of a pixel is part of its picture.
static PlacedGlyph PlaceOnPixels(const RichText::Glyph& glyph, Vector2 pen, float outlineWidth, const DrawContext& context) {
  const float scale = glm::length(context.toPixels.x);
  const float pixelSize = glyph.size * scale;
  const Vector2 pixel = context.toPixels(pen);
  const float roundedX = float(RoundToStep(pixel.x, GlyphStep(pixelSize))) / quartersPerPixel;
  const float wholeX = std::floor(roundedX);
  PictureAtlas::GlyphForm form = GlyphFormFor(pixelSize, outlineWidth * scale);
  form.shift = int((roundedX - wholeX) * quartersPerPixel);
  return {.form = form, .pen = {wholeX, std::round(pixel.y)}, .texelSize = 1, .fontSize = pixelSize};
}

// For texts that are rotated or scaled, usually by an animation: the glyph is painted in one of six sizes per doubling, and its
// picture is stretched to the exact size.
static PlacedGlyph PlaceStretched(const RichText::Glyph& glyph, Vector2 pen, float outlineWidth, const DrawContext& context) {
  constexpr float sizesPerDoubling = 6;
  const float scale = glm::length(context.toPixels.x);
  const float pixelSize = std::max(glyph.size * scale, 1.f);
  const float paintedSize = std::exp2(std::round(std::log2(pixelSize) * sizesPerDoubling) / sizesPerDoubling);
  const PictureAtlas::GlyphForm form = GlyphFormFor(paintedSize, outlineWidth * scale);
  const float texelSize = glyph.size / (float(form.size) / quartersPerPixel);
  return {.form = form, .pen = pen, .texelSize = texelSize, .fontSize = glyph.size};
}

void Painter::AddGlyph(const RichText::Glyph& glyph, Vector2 topLeft, Tint tint, float outlineWidth, const DrawContext& context) {
  const bool isInPixels = context.IsOnlyMoved();
  const Vector2 pen = topLeft + glyph.position;
  const PlacedGlyph placed =
      isInPixels ? PlaceOnPixels(glyph, pen, outlineWidth, context) : PlaceStretched(glyph, pen, outlineWidth, context);
  const PictureAtlas::Entry& entry = atlas.EntryOf(*glyph.font, glyph.index, placed.form);
  const Vector2 bottomLeft = placed.pen + Vector2(float(entry.left), float(entry.top - entry.height)) * placed.texelSize;
  const Vector2 topRight = bottomLeft + Vector2(float(entry.width), float(entry.height)) * placed.texelSize;

  // A gradient reaches from the baseline to the top of the capitals, whatever the height of this glyph.
  const float baseline = placed.pen.y;
  const float capHeight = glyph.font->capHeight * placed.fontSize;
  const auto colorAt = [&](float y) { return tint.At(std::clamp((y - baseline) / capHeight, 0.f, 1.f)); };
  const Patch patch{.entry = entry, .context = context, .isInPixels = isInPixels, .edges = Edges::Hard};
  AddBox(patch, {bottomLeft, topRight}, {colorAt(topRight.y), colorAt(bottomLeft.y)});
}

void Painter::AddTextSprite(const RichText::Glyph& glyph, Vector2 topLeft, Tint tint, const DrawContext& context) {
  const Vector2 bottomLeft = topLeft + glyph.position + Vector2(0, RichText::spriteBottom * glyph.size);
  const Box box{bottomLeft, bottomLeft + Vector2(RichText::spriteSize * glyph.size)};
  const Sprite* sprite = Sprites::Find(glyph.sprite);
  const bool takesTextColor = sprite && sprite->takesTextColor;
  const Tint ownColors({1, 1, 1, tint.top.a});
  AddSprite(glyph.sprite, box, takesTextColor ? tint : ownColors, context);
}

// ---- whole texts

void Painter::AddText(const RichText& text, Vector2 topLeft, const TextAppearance& appearance, const DrawContext& context) {
  const Tint& tint = appearance.tint;
  const auto isVisible = [&](const RichText::Glyph& glyph) { return glyph.character < appearance.visibleCount; };

  // All outlines come first: otherwise they would cover neighbouring characters.
  if (appearance.outlineWidth > 0)
    for (auto& glyph : text.glyphs)
      if (glyph.font && isVisible(glyph)) AddGlyph(glyph, topLeft, appearance.outline, appearance.outlineWidth, context);

  for (auto& glyph : text.glyphs) {
    if (!isVisible(glyph)) continue;
    const Tint glyphTint = glyph.color ? Tint(glyph.color->TimesAlpha(tint.top.a)) : tint;
    if (glyph.font) AddGlyph(glyph, topLeft, glyphTint, /*outlineWidth=*/0, context);
    else AddTextSprite(glyph, topLeft, glyphTint, context);
  }

  for (auto& [box, color] : text.underlines)
    AddSprite(
        "shape/plain", {box.min + topLeft, box.max + topLeft}, color ? color->TimesAlpha(tint.bottom.a) : tint.bottom, context);
}

}  // namespace engine
