// Turns pictures, lines and texts into pieces: vertices with texture coordinates.
#include "engine/interface/Painter.h"
#include "engine/interface/Sprites.h"

namespace engine {

// Adds a rectangle from a (bottom left) to b (top right) that shows the patch from one share to another.
void Painter::AddQuad(Vector2 a, Vector2 b, const AtlasEntry& entry, Vector2 from, Vector2 to, Color bottom, Color top,
    const DrawContext& context, const Affine* transform, bool glyph) {
  if (!entry.width || a.x >= b.x || a.y >= b.y) return;
  const Vector4 clip(context.clip.min, context.clip.max);
  if (!transform && (b.x < clip.x || b.y < clip.y || a.x > clip.z || a.y > clip.w)) return;
  uint32_t first = uint32_t(mesh->vertices.size());
  uint32_t packedBottom = bottom.Alpha(context.alpha).Packed();
  uint32_t packedTop = top.Alpha(context.alpha).Packed();
  Vector2 corners[] = {a, {b.x, a.y}, b, {a.x, b.y}};
  Vector2 uvs[] = {{from.x, to.y}, {to.x, to.y}, {to.x, from.y}, {from.x, from.y}};  // the texture's top row is its first
  for (int i = 0; i < 4; ++i)
    mesh->vertices.push_back({transform ? (*transform)(corners[i]) : corners[i], TextureCoordinates(entry, uvs[i]),
        i < 2 ? packedBottom : packedTop, clip, {}, transform && !glyph && context.smoothsEdges ? 1.f : 0.f});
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
  const int axis = fill.direction == FillSettings::Vertical;
  const float length = (box.max[axis] - box.min[axis]) * Clamp01(fill.amount);
  if (fill.backwards) box.min[axis] = box.max[axis] - length;
  else box.max[axis] = box.min[axis] + length;
  return box;
}

// Upright pictures are aligned to whole pixels, so that their edges are sharp.
void Painter::DrawSprite(
    const std::string& name, Box box, Color top, Color bottom, const DrawContext& context, FillSettings fill, bool hollow) {
  const Sprite* sprite = Sprites::Find(name);
  if (!sprite || (top.a <= 0 && bottom.a <= 0)) return;
  Vector2 size = box.Size();
  if (sprite->kind == Sprite::Icon) {  // as large as fits, centred
    size = sprite->size * std::min(size.x / sprite->size.x, size.y / sprite->size.y);
    const Vector2 centre = box.At({.5f, .5f});
    box = {centre - size / 2.f, centre + size / 2.f};
  }
  const Affine& m = context.toPixels;
  const bool isAxisAligned = m.IsAxisAligned() && m.x.x >= 0 && m.y.y >= 0;  // neither mirrored nor upside down
  const Affine* transform = isAxisAligned ? nullptr : &m;
  if (isAxisAligned) box = RoundedToPixels(box, m);
  const bool isUnscaled = isAxisAligned && std::abs(m.x.x - context.scale) < 1e-4f;
  const Vector2 pixels = isUnscaled ? box.max - box.min : size * context.scale;
  const float corner = 2 * sprite->border * context.scale + 2;
  const bool sliced =
      !isUnscaled || pixels.x * pixels.y > 4 * corner * corner || hollow;  // a small picture is cheaper in one piece
  const AtlasEntry& entry = SpriteEntry(
      name, *sprite, std::max(1, int(std::lround(pixels.x))), std::max(1, int(std::lround(pixels.y))), context.scale, sliced);
  if (entry.ownTexture) ownTextures[mesh->version] = entry.ownTexture;
  if (fill.direction == FillSettings::Radial) return AddSector(box, entry, top, bottom, context, fill, transform);
  DrawContext clipped = context;
  if (fill.direction != FillSettings::None) {
    const Box part = FilledPart(box, fill);
    if (isAxisAligned) clipped.clip = context.clip.Intersection(part);
    else if (!entry.border) {  // clipping rectangles are axis-aligned, so the piece itself is cut
      const Vector2 low = (part.min - box.min) / (box.max - box.min), high = (part.max - box.min) / (box.max - box.min);
      return AddQuad(part.min, part.max, entry, {low.x, 1 - high.y}, {high.x, 1 - low.y}, bottom.Mix(top, low.y),
          bottom.Mix(top, high.y), context, transform);
    }
  }
  if (!entry.border) return AddQuad(box.min, box.max, entry, {0, 0}, {1, 1}, bottom, top, clipped, transform);
  AddNinePieces(box, entry, top, bottom, clipped, transform, hollow);
}

// Adds a picture whose corners keep their size, unless the box is too small for them.
void Painter::AddNinePieces(
    Box box, const AtlasEntry& entry, Color top, Color bottom, const DrawContext& context, const Affine* transform, bool hollow) {
  const auto [min, max] = box;
  const Box& clip = context.clip;
  if (!transform && (max.x < clip.min.x || max.y < clip.min.y || min.x > clip.max.x || min.y > clip.max.y)) return;
  // size of a texture pixel in the space of the box
  const float texelSize = transform ? 1 / context.scale : context.toPixels.x.x / context.scale;
  const float border = std::min({float(entry.border) * texelSize, (max.x - min.x) / 2, (max.y - min.y) / 2});
  const float borderFraction = float(entry.border) / float(entry.width);
  const float xs[] = {min.x, min.x + border, max.x - border, max.x}, ys[] = {min.y, min.y + border, max.y - border, max.y},
              uvs[] = {0, borderFraction, 1 - borderFraction, 1};
  const uint32_t first = uint32_t(mesh->vertices.size());  // a grid of 4 x 4 vertices, shared by neighbouring pieces
  for (int y = 0; y < 4; ++y)
    for (int x = 0; x < 4; ++x) {
      const Vector2 position(xs[x], ys[y]), uv(uvs[x], 1 - uvs[y]);
      mesh->vertices.push_back({transform ? (*transform)(position) : position, TextureCoordinates(entry, uv),
          bottom.Mix(top, (ys[y] - min.y) / (max.y - min.y)).Alpha(context.alpha).Packed(), {clip.min, clip.max}, {},
          transform && context.smoothsEdges ? 1.f : 0.f});
    }
  for (uint32_t y = 0; y < 3; ++y)
    for (uint32_t x = 0; x < 3; ++x) {
      const bool isMiddle = x == 1 && y == 1;
      if (hollow && isMiddle) continue;
      const uint32_t low = first + y * 4 + x;
      for (uint32_t corner : {low, low + 1, low + 5, low, low + 5, low + 4}) mesh->indices.push_back(corner);
    }
}

// A sector of the picture, clockwise from the top or from another quarter.
void Painter::AddSector(Box box, const AtlasEntry& entry, Color top, Color bottom, const DrawContext& context, FillSettings fill,
    const Affine* transform) {
  if (!entry.width || fill.amount <= 0) return;
  const Vector4 clip(context.clip.min, context.clip.max);
  auto& vertices = mesh->vertices;
  auto addVertex = [&](Vector2 fraction) {  // fraction: of the box, from its bottom left
    const Vector2 position = box.At(fraction);
    vertices.push_back({transform ? (*transform)(position) : position, TextureCoordinates(entry, {fraction.x, 1 - fraction.y}),
        bottom.Mix(top, fraction.y).Alpha(context.alpha).Packed(), clip, {}, 0});
  };
  uint32_t centre = uint32_t(vertices.size());
  addVertex({.5f, .5f});
  const float end = std::min(fill.amount, 1.f) * 8;  // in eighths of a turn: the box's corners are at the odd ones
  float eighth = 0;
  while (true) {
    // in radians: an eighth of a turn is .785
    float angle = (eighth * (fill.backwards ? -1.f : 1.f) + float(fill.quarters) * 2) * 0.78539816f;
    Vector2 direction(std::sin(angle), std::cos(angle));
    addVertex(Vector2(.5f, .5f) + direction * (.5f / std::max(std::abs(direction.x), std::abs(direction.y))));
    if (eighth > 0)
      for (uint32_t i : {centre, uint32_t(vertices.size()) - 2, uint32_t(vertices.size()) - 1}) mesh->indices.push_back(i);
    if (eighth >= end) break;
    eighth = std::min(end, std::floor(eighth) + 1);
  }
}

void Painter::DrawTexture(Box box, Vector2 from, Vector2 to, Color color, const DrawContext& context) {
  const Affine& m = context.toPixels;
  const Vector2 corners[] = {m(box.min), m({box.max.x, box.min.y}), m(box.max), m({box.min.x, box.max.y})},
                uvs[] = {from, {to.x, from.y}, to, {from.x, to.y}};
  const Vector2 low = glm::min(glm::min(corners[0], corners[1]), glm::min(corners[2], corners[3]));
  const Vector2 high = glm::max(glm::max(corners[0], corners[1]), glm::max(corners[2], corners[3]));
  const Box& clip = context.clip;
  // It lies outside the clip, so its texture needn't be loaded yet.
  if (high.x < clip.min.x || high.y < clip.min.y || low.x > clip.max.x || low.y > clip.max.y) return;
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
  for (size_t i = 0; i < count; ++i) {
    const Vector2 point = pixel(i);
    const Vector2 previous = i || closed ? pixel(i + count - 1) : point;
    const Vector2 next = i + 1 < count || closed ? pixel(i + 1) : point;
    const Vector2 incoming = Normalized(point - previous), outgoing = Normalized(next - point);
    const Vector2 direction = Normalized(incoming + outgoing), normal(-direction.y, direction.x),
                  segment = incoming == Vector2(0) ? outgoing : incoming;
    const float stretch =
        1 / std::max(.5f, std::abs(Dot(direction, segment)));  // keeps the thickness at corners; sharp corners are cut
    for (float offset : {-half - .5f, -half + .5f, half - .5f, half + .5f})
      mesh->vertices.push_back({point + normal * (offset * stretch), texturePoint,
          color.Alpha(std::abs(offset) > half ? 0 : context.alpha).Packed(), {context.clip.min, context.clip.max}, {}, 0});
  }
  for (uint32_t i = 0; i + (closed ? 0 : 1) < count; ++i)
    for (uint32_t row = 0; row < 3; ++row) {
      const uint32_t a = first + i * 4 + row, b = first + (i + 1) % uint32_t(count) * 4 + row;
      for (uint32_t corner : {a, b, b + 1, a, b + 1, a + 1}) mesh->indices.push_back(corner);
    }
}

SoftMask Painter::CreateMask(const std::string& name, Box box, const DrawContext& context) {
  const Sprite* sprite = Sprites::Find(name);
  const Vector2 size = box.Size(), pixels = glm::max(size * context.scale, Vector2(1));
  if (!sprite || size.x <= 0 || size.y <= 0) return {};
  const AtlasEntry& entry =
      SpriteEntry(name, *sprite, int(std::lround(pixels.x)), int(std::lround(pixels.y)), context.scale, /*sliced=*/false);
  const Vector2 uvMin = Vector2(entry.x, entry.y) / float(atlasSize),
                uvSize = Vector2(entry.width, entry.height) / float(atlasSize);
  const Affine toBox{Vector2(uvSize.x / size.x, 0), Vector2(0, -uvSize.y / size.y),
      uvMin + Vector2(-box.min.x / size.x * uvSize.x, box.max.y / size.y * uvSize.y)};
  const Affine& m = context.toPixels;  // its inverse, column by column
  const Vector2 zero = m.InverseOf({0, 0});
  const Affine inverse{m.InverseOf({1, 0}) - zero, m.InverseOf({0, 1}) - zero, zero};
  return {toBox * inverse, Vector4(uvMin, uvMin + uvSize)};
}

// ---- text

void Painter::AddGlyph(
    const RichText::Glyph& glyph, Vector2 origin, Color top, Color bottom, float outline, const DrawContext& context) {
  const Affine& m = context.toPixels;
  Vector2 position = origin + glyph.position;
  float scale = std::sqrt(m.x.x * m.x.x + m.x.y * m.x.y), exactSize = glyph.size * scale;
  bool isUnscaled =
      m.IsAxisAligned() && std::abs(scale - context.scale) < 1e-4f && std::abs(std::abs(m.y.y) - context.scale) < 1e-4f;
  // An animated text is painted in few sizes, six for each doubling, and stretched in between.
  float size = isUnscaled ? exactSize : std::exp2(std::round(std::log2(std::max(exactSize, 1.f)) * 6) / 6);
  // In quarters of a pixel: large glyphs are cached in fewer sizes and fewer subpixel positions.
  int step = 4;
  if (size < 20) step = 1;
  else if (size < 40) step = 2;
  int quarters = std::clamp(int(std::lround(size * 4 / float(step))) * step, 4, 16000);
  Vector2 pen = isUnscaled ? m(position) : position;
  float roundedX = std::floor(pen.x * 4 / float(step) + .5f) * float(step) / 4, pixelX = std::floor(roundedX);
  int shift = isUnscaled ? int((roundedX - pixelX) * 4) : 0;
  const AtlasEntry& entry = GlyphEntry(*glyph.font, glyph.index, quarters, shift, int(std::lround(outline * scale * 4)));
  float texelSize = isUnscaled ? 1 : glyph.size / (float(quarters) / 4);  // size of a texture pixel
  Vector2 start = isUnscaled ? Vector2(pixelX, std::round(pen.y)) : pen;
  Vector2 a = start + Vector2(float(entry.left), float(entry.top - entry.height)) * texelSize;
  Vector2 b = a + Vector2(float(entry.width), float(entry.height)) * texelSize;
  float capHeight = glyph.font->capHeight * (isUnscaled ? exactSize : glyph.size);
  auto colorAt = [&](float y) { return bottom.Mix(top, std::clamp((y - start.y) / capHeight, 0.f, 1.f)); };
  AddQuad(a, b, entry, {0, 0}, {1, 1}, colorAt(a.y), colorAt(b.y), context, isUnscaled ? nullptr : &m, /*glyph=*/true);
}

void Painter::DrawText(const RichText& text, Vector2 origin, const TextAppearance& appearance, const DrawContext& context) {
  if (appearance.outlineWidth > 0)  // all outlines first: otherwise they would cover neighbouring characters
    for (auto& g : text.glyphs)
      if (g.font && g.character < appearance.visible)
        AddGlyph(g, origin, appearance.outline, appearance.outline, appearance.outlineWidth, context);
  for (auto& g : text.glyphs) {
    if (g.character >= appearance.visible) continue;
    Color top = g.color ? g.color->Alpha(appearance.top.a) : appearance.top, bottom = g.color ? top : appearance.bottom;
    if (g.font) {
      AddGlyph(g, origin, top, bottom, /*outline=*/0, context);
      continue;
    }
    Vector2 bottomLeft = origin + g.position + Vector2(0, -0.13f * g.size);  // centred on the capitals
    const Sprite* sprite = Sprites::Find(g.sprite);
    if (!sprite || !sprite->plain) {  // in its own colours
      top = {1, 1, 1, appearance.top.a};
      bottom = top;
    }
    DrawSprite(g.sprite, {bottomLeft, bottomLeft + Vector2(g.size * .96f)}, top, bottom, context);
  }
  for (auto& [box, color] : text.underlines) {
    Color c = color.value_or(appearance.bottom);
    DrawSprite("shape/plain", {box.min + origin, box.max + origin}, c, c, context);
  }
}

}  // namespace engine
