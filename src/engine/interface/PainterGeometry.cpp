// Turns pictures, lines and texts into vertices and triangles.
#include "engine/interface/Painter.h"
#include "engine/interface/Sprites.h"

namespace engine {

void Painter::AddVertex(const Patch& patch, Vector2 position, Vector2 fraction, Color color) {
  const Box& clip = patch.context.clip;
  mesh->vertices.push_back({.position = patch.toPixels ? (*patch.toPixels)(position) : position,
      .uv = TextureCoordinates(patch.entry, fraction),
      .color = color.Alpha(patch.context.alpha).Packed(),
      .clip = {clip.min, clip.max},
      .relativePosition = {},  // set by End
      .rotated = patch.smoothsEdges ? 1.f : 0.f});
}

static bool IsOutside(const Box& box, const Box& clip) {
  return box.max.x < clip.min.x || box.max.y < clip.min.y || box.min.x > clip.max.x || box.min.y > clip.max.y;
}

// Adds a rectangle that shows the picture or a part of it.
void Painter::AddQuad(const Patch& patch, Box box, Tint tint, Box part) {
  if (!patch.entry.width || box.min.x >= box.max.x || box.min.y >= box.max.y) return;
  if (!patch.toPixels && IsOutside(box, patch.context.clip)) return;
  const uint32_t first = uint32_t(mesh->vertices.size());
  const float top = 1 - part.max.y;  // the texture's top row is its first
  const float bottom = 1 - part.min.y;
  AddVertex(patch, box.min, {part.min.x, bottom}, tint.bottom);
  AddVertex(patch, {box.max.x, box.min.y}, {part.max.x, bottom}, tint.bottom);
  AddVertex(patch, box.max, {part.max.x, top}, tint.top);
  AddVertex(patch, {box.min.x, box.max.y}, {part.min.x, top}, tint.top);
  for (uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u}) mesh->indices.push_back(first + i);
}

// Moves the edges to whole pixels, at least one apart.
static Box RoundedToPixels(Box box, const Affine& toPixels) {
  Box rounded{glm::round(toPixels(box.min)), glm::round(toPixels(box.max))};
  if (rounded.max.x == rounded.min.x) rounded.max.x += 1;
  if (rounded.max.y == rounded.min.y) rounded.max.y += 1;
  return rounded;
}

// The part of a box that a horizontal or vertical fill covers.
static Box FilledPart(Box box, const FillSettings& fill) {
  const int axis = fill.direction == eFill::Vertical ? 1 : 0;
  const float length = (box.max[axis] - box.min[axis]) * Clamp01(fill.amount);
  if (fill.backwards) box.min[axis] = box.max[axis] - length;
  else box.max[axis] = box.min[axis] + length;
  return box;
}

// Upright pictures are aligned to whole pixels, so that their edges are sharp.
void Painter::DrawSprite(const std::string& name, Box box, Tint tint, const DrawContext& context, FillSettings fill, bool hollow) {
  const Sprite* sprite = Sprites::Find(name);
  if (!sprite || (tint.top.a <= 0 && tint.bottom.a <= 0)) return;
  Vector2 size = box.Size();
  if (sprite->kind == Sprite::Icon) {  // as large as fits, centred
    size = sprite->size * std::min(size.x / sprite->size.x, size.y / sprite->size.y);
    const Vector2 centre = box.At({.5f, .5f});
    box = {centre - size / 2.f, centre + size / 2.f};
  }
  const Affine& m = context.toPixels;
  const bool isUpright = m.IsAxisAligned() && m.x.x >= 0 && m.y.y >= 0;  // neither rotated nor mirrored
  const bool isUnscaled = isUpright && std::abs(m.x.x - context.scale) < 1e-4f;
  if (isUpright) box = RoundedToPixels(box, m);

  const Vector2 pixels = isUnscaled ? box.max - box.min : size * context.scale;
  const float corner = 2 * sprite->border * context.scale + 2;
  const bool isSmall = pixels.x * pixels.y <= 4 * corner * corner;  // then it is cheaper in one piece
  const bool sliced = !isUnscaled || !isSmall || hollow;
  const int width = std::max(1, int(std::lround(pixels.x)));
  const int height = std::max(1, int(std::lround(pixels.y)));
  const AtlasEntry& entry = SpriteEntry(name, *sprite, width, height, context.scale, sliced);
  if (entry.ownTexture) ownTextures[mesh->version] = entry.ownTexture;

  DrawContext clipped = context;
  const Patch patch{entry, clipped, isUpright ? nullptr : &m, !isUpright && context.smoothsEdges};
  if (fill.direction == eFill::Radial) return AddSector(patch, box, tint, fill);
  if (fill.direction != eFill::None) {
    const Box visible = FilledPart(box, fill);
    if (isUpright) clipped.clip = context.clip.Intersection(visible);
    else if (!entry.border) {  // clipping rectangles are axis-aligned, so the picture itself is cut
      const Box part{(visible.min - box.min) / box.Size(), (visible.max - box.min) / box.Size()};
      return AddQuad(patch, visible, {tint.At(part.max.y), tint.At(part.min.y)}, part);
    }
  }
  if (entry.border) AddNinePieces(patch, box, tint, hollow);
  else AddQuad(patch, box, tint);
}

// Adds a picture whose corners keep their size, unless the box is too small for them.
void Painter::AddNinePieces(const Patch& patch, Box box, Tint tint, bool hollow) {
  if (!patch.toPixels && IsOutside(box, patch.context.clip)) return;
  const auto [min, max] = box;
  const float scale = patch.context.scale;
  const float texelSize = patch.toPixels ? 1 / scale : patch.context.toPixels.x.x / scale;  // of a texture pixel, as the box
  const float border = std::min({float(patch.entry.border) * texelSize, (max.x - min.x) / 2, (max.y - min.y) / 2});
  const float borderFraction = float(patch.entry.border) / float(patch.entry.width);
  const float xs[] = {min.x, min.x + border, max.x - border, max.x};
  const float ys[] = {min.y, min.y + border, max.y - border, max.y};
  const float fractions[] = {0, borderFraction, 1 - borderFraction, 1};

  const uint32_t first = uint32_t(mesh->vertices.size());  // a grid of 4 x 4 vertices, shared by neighbouring pieces
  for (int y = 0; y < 4; ++y)
    for (int x = 0; x < 4; ++x)
      AddVertex(patch, {xs[x], ys[y]}, {fractions[x], 1 - fractions[y]}, tint.At((ys[y] - min.y) / (max.y - min.y)));
  for (uint32_t y = 0; y < 3; ++y)
    for (uint32_t x = 0; x < 3; ++x) {
      const bool isMiddle = x == 1 && y == 1;
      if (hollow && isMiddle) continue;
      const uint32_t low = first + y * 4 + x;
      for (uint32_t corner : {low, low + 1, low + 5, low, low + 5, low + 4}) mesh->indices.push_back(corner);
    }
}

// Adds a sector of the picture, clockwise from the top or from another quarter: a fan of triangles around the centre.
void Painter::AddSector(const Patch& patch, Box box, Tint tint, FillSettings fill) {
  if (!patch.entry.width || fill.amount <= 0) return;
  Patch sharp = patch;
  sharp.smoothsEdges = false;
  const Vector2 middle(.5f, .5f);
  const auto addVertex = [&](Vector2 fraction) {  // fraction: of the box, from its bottom left
    AddVertex(sharp, box.At(fraction), {fraction.x, 1 - fraction.y}, tint.At(fraction.y));
  };
  const uint32_t centre = uint32_t(mesh->vertices.size());
  addVertex(middle);
  constexpr float eighthTurn = 0.78539816f;          // radians
  const float end = std::min(fill.amount, 1.f) * 8;  // in eighths of a turn: the box's corners are at the odd ones
  float eighth = 0;
  while (true) {
    const float angle = (eighth * (fill.backwards ? -1.f : 1.f) + float(fill.quarters) * 2) * eighthTurn;
    const Vector2 direction(std::sin(angle), std::cos(angle));
    addVertex(middle + direction * (.5f / std::max(std::abs(direction.x), std::abs(direction.y))));  // on the box's edge
    const uint32_t last = uint32_t(mesh->vertices.size()) - 1;
    if (eighth > 0)
      for (uint32_t i : {centre, last - 1, last}) mesh->indices.push_back(i);
    if (eighth >= end) break;
    eighth = std::min(end, std::floor(eighth) + 1);
  }
}

void Painter::DrawTexture(Box box, Vector2 from, Vector2 to, Color color, const DrawContext& context) {
  const Affine& m = context.toPixels;
  const Vector2 corners[] = {m(box.min), m({box.max.x, box.min.y}), m(box.max), m({box.min.x, box.max.y})};
  const Vector2 uvs[] = {from, {to.x, from.y}, to, {from.x, to.y}};
  const Vector2 low = glm::min(glm::min(corners[0], corners[1]), glm::min(corners[2], corners[3]));
  const Vector2 high = glm::max(glm::max(corners[0], corners[1]), glm::max(corners[2], corners[3]));
  const Box& clip = context.clip;
  if (IsOutside({low, high}, clip)) return;  // its texture needn't be loaded yet
  const uint32_t first = uint32_t(mesh->vertices.size()), packedColor = color.Alpha(context.alpha).Packed();
  for (int i = 0; i < 4; ++i)
    mesh->vertices.push_back({corners[i], uvs[i], packedColor, {clip.min, clip.max}, {}, m.IsAxisAligned() ? 0.f : 1.f});
  for (uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u}) mesh->indices.push_back(first + i);
}

// A band with four rows of vertices: the outer two are transparent, for smooth edges.
void Painter::DrawLine(const std::vector<Vector2>& points, float thickness, Color color, const DrawContext& context, bool closed) {
  const size_t count = points.size();
  if (count < 2) return;
  const AtlasEntry& white = SpriteEntry("shape/plain", *Sprites::Find("shape/plain"), 4, 4, context.scale);
  const Vector2 texturePoint = TextureCoordinates(white, Vector2(.5f));
  const float half = std::max(.5f, thickness * context.scale / 2);
  const uint32_t first = uint32_t(mesh->vertices.size());
  auto pixel = [&](size_t i) { return context.toPixels(points[(i + count) % count]); };
  for (size_t i = 0; i < count; ++i) {  // four vertices across the line at each point
    const Vector2 point = pixel(i);
    const Vector2 previous = i || closed ? pixel(i + count - 1) : point;
    const Vector2 next = i + 1 < count || closed ? pixel(i + 1) : point;
    const Vector2 incoming = Normalized(point - previous);
    const Vector2 outgoing = Normalized(next - point);
    const Vector2 direction = Normalized(incoming + outgoing);
    const Vector2 normal(-direction.y, direction.x);
    const Vector2 segment = incoming == Vector2(0) ? outgoing : incoming;
    // Keeps the thickness at corners. Sharp corners are cut.
    const float stretch = 1 / std::max(.5f, std::abs(Dot(direction, segment)));
    for (float offset : {-half - .5f, -half + .5f, half - .5f, half + .5f})
      mesh->vertices.push_back({point + normal * (offset * stretch), texturePoint,
          color.Alpha(std::abs(offset) > half ? 0 : context.alpha).Packed(), {context.clip.min, context.clip.max}, {}, 0});
  }
  for (uint32_t i = 0; i + (closed ? 0 : 1) < count; ++i)
    for (uint32_t row = 0; row < 3; ++row) {
      const uint32_t a = first + i * 4 + row;
      const uint32_t b = first + (i + 1) % uint32_t(count) * 4 + row;
      for (uint32_t corner : {a, b, b + 1, a, b + 1, a + 1}) mesh->indices.push_back(corner);
    }
}

SoftMask Painter::CreateMask(const std::string& name, Box box, const DrawContext& context) {
  const Sprite* sprite = Sprites::Find(name);
  const Vector2 size = box.Size();
  const Vector2 pixels = glm::max(size * context.scale, Vector2(1));
  if (!sprite || size.x <= 0 || size.y <= 0) return {};
  const AtlasEntry& entry =
      SpriteEntry(name, *sprite, int(std::lround(pixels.x)), int(std::lround(pixels.y)), context.scale, /*sliced=*/false);
  const Vector2 uvMin = Vector2(entry.x, entry.y) / float(atlasSize);
  const Vector2 uvSize = Vector2(entry.width, entry.height) / float(atlasSize);
  const Affine boxToTexture{Vector2(uvSize.x / size.x, 0), Vector2(0, -uvSize.y / size.y),
      uvMin + Vector2(-box.min.x / size.x * uvSize.x, box.max.y / size.y * uvSize.y)};
  const Affine& m = context.toPixels;
  const Vector2 origin = m.InverseOf({0, 0});
  const Affine pixelsToBox{m.InverseOf({1, 0}) - origin, m.InverseOf({0, 1}) - origin, origin};
  return {boxToTexture * pixelsToBox, Vector4(uvMin, uvMin + uvSize)};
}

// ---- text

// Glyphs are cached in steps of font size and position, in quarters of a pixel. Large ones need fewer of them.
static int GlyphStep(float size) {
  if (size < 20) return 1;
  return size < 40 ? 2 : 4;
}

void Painter::AddGlyph(const RichText::Glyph& glyph, Vector2 origin, Tint tint, float outline, const DrawContext& context) {
  const Affine& m = context.toPixels;
  const Vector2 position = origin + glyph.position;
  const float scale = std::sqrt(m.x.x * m.x.x + m.x.y * m.x.y);
  const float exactSize = glyph.size * scale;
  const bool isUnscaled =
      m.IsAxisAligned() && std::abs(scale - context.scale) < 1e-4f && std::abs(std::abs(m.y.y) - context.scale) < 1e-4f;
  // An animated text is painted in few sizes, six for each doubling, and stretched in between.
  const float size = isUnscaled ? exactSize : std::exp2(std::round(std::log2(std::max(exactSize, 1.f)) * 6) / 6);
  const int step = GlyphStep(size);
  const int quarters = std::clamp(int(std::lround(size * 4 / float(step))) * step, 4, 16000);

  // An unscaled glyph is placed in pixels: its texture begins at a whole one, and contains the rest of the shift.
  const Vector2 pen = isUnscaled ? m(position) : position;
  const float roundedX = std::floor(pen.x * 4 / float(step) + .5f) * float(step) / 4;
  const float pixelX = std::floor(roundedX);
  const int shift = isUnscaled ? int((roundedX - pixelX) * 4) : 0;
  const AtlasEntry& entry = GlyphEntry(*glyph.font, glyph.index, quarters, shift, int(std::lround(outline * scale * 4)));
  const float texelSize = isUnscaled ? 1 : glyph.size / (float(quarters) / 4);  // size of a texture pixel
  const Vector2 start = isUnscaled ? Vector2(pixelX, std::round(pen.y)) : pen;
  const Vector2 bottomLeft = start + Vector2(float(entry.left), float(entry.top - entry.height)) * texelSize;
  const Vector2 topRight = bottomLeft + Vector2(float(entry.width), float(entry.height)) * texelSize;

  // The colours reach from the baseline to the top of the capitals, whatever the height of this glyph.
  const float capHeight = glyph.font->capHeight * (isUnscaled ? exactSize : glyph.size);
  const auto colorAt = [&](float y) { return tint.At(std::clamp((y - start.y) / capHeight, 0.f, 1.f)); };
  const Patch patch{entry, context, isUnscaled ? nullptr : &m, /*smoothsEdges=*/false};
  AddQuad(patch, {bottomLeft, topRight}, {colorAt(topRight.y), colorAt(bottomLeft.y)});
}

void Painter::DrawText(const RichText& text, Vector2 topLeft, const TextAppearance& appearance, const DrawContext& context) {
  const Tint& tint = appearance.tint;
  const auto isVisible = [&](const RichText::Glyph& glyph) { return glyph.character < appearance.visible; };
  if (appearance.outlineWidth > 0)  // all outlines first: otherwise they would cover neighbouring characters
    for (auto& glyph : text.glyphs)
      if (glyph.font && isVisible(glyph)) AddGlyph(glyph, topLeft, appearance.outline, appearance.outlineWidth, context);
  for (auto& glyph : text.glyphs) {
    if (!isVisible(glyph)) continue;
    const Tint ownTint = glyph.color ? Tint(glyph.color->Alpha(tint.top.a)) : tint;
    if (glyph.font) {
      AddGlyph(glyph, topLeft, ownTint, /*outline=*/0, context);
      continue;
    }
    const Vector2 bottomLeft = topLeft + glyph.position + Vector2(0, -0.13f * glyph.size);  // centred on the capitals
    const Box box{bottomLeft, bottomLeft + Vector2(glyph.size * .96f)};
    const Sprite* sprite = Sprites::Find(glyph.sprite);
    const bool takesTextColor = sprite && sprite->plain;
    DrawSprite(glyph.sprite, box, takesTextColor ? ownTint : Tint({1, 1, 1, tint.top.a}), context);
  }
  for (auto& [box, color] : text.underlines)
    DrawSprite("shape/plain", {box.min + topLeft, box.max + topLeft}, color.value_or(tint.bottom), context);
}

}  // namespace engine
