// Turns pictures and lines into vertices and triangles.
#include "engine/interface/Painter.h"
#include "engine/interface/Sprites.h"

namespace engine {

void Painter::AddVertex(Vector2 pixel, Vector2 uv, Color color, const DrawContext& context, bool smoothsEdges) {
  mesh->vertices.push_back({.position = pixel,
      .uv = uv,
      .color = color.Alpha(context.alpha).Packed(),
      .clip = context.clip,
      .relativePosition = {},  // set by End
      .needsSmoothing = smoothsEdges ? 1.f : 0.f});
}

void Painter::AddVertex(const Patch& patch, Vector2 position, Vector2 fraction, Color color) {
  const Vector2 pixel = patch.IsUpright() ? position : (*patch.toPixels)(position);
  const Vector2 uv = PictureAtlas::TextureCoordinates(patch.entry, {fraction.x, 1 - fraction.y});  // the top row is the first
  AddVertex(pixel, uv, color, patch.context, patch.smoothsEdges);
}

static bool IsOutside(const Box& box, const Box& clip) {
  return box.max.x < clip.min.x || box.max.y < clip.min.y || box.min.x > clip.max.x || box.min.y > clip.max.y;
}

// Adds a rectangle that shows the picture or a part of it.
void Painter::AddBox(const Patch& patch, Box box, Tint tint, Box part) {
  if (!patch.entry.width || box.min.x >= box.max.x || box.min.y >= box.max.y) return;
  if (patch.IsUpright() && IsOutside(box, patch.context.clip)) return;
  const uint32_t first = uint32_t(mesh->vertices.size());
  AddVertex(patch, box.min, part.min, tint.bottom);
  AddVertex(patch, {box.max.x, box.min.y}, {part.max.x, part.min.y}, tint.bottom);
  AddVertex(patch, box.max, part.max, tint.top);
  AddVertex(patch, {box.min.x, box.max.y}, {part.min.x, part.max.y}, tint.top);
  mesh->AddQuad(first, first + 1, first + 2, first + 3);
}

// ---- sprites

// Moves the edges to whole pixels, at least one apart.
static Box RoundedToPixels(Box box, const Affine& toPixels) {
  Box rounded{glm::round(toPixels(box.min)), glm::round(toPixels(box.max))};
  if (rounded.max.x == rounded.min.x) rounded.max.x += 1;
  if (rounded.max.y == rounded.min.y) rounded.max.y += 1;
  return rounded;
}

// Sprites whose corners keep their size are drawn in nine pieces. For a small sprite, it is faster to paint the whole picture in
// the size that is shown.
static bool IsCheaperInOnePiece(const Sprite& sprite, Vector2 pixels, float scale) {
  const float corners = 2 * sprite.border * scale + 2;  // width in pixels of a picture that consists of the four corners only
  constexpr float maxAreaRatio = 4;  // a whole picture with more than this many times the area takes longer to paint than it saves
  return pixels.x * pixels.y <= maxAreaRatio * corners * corners;
}

// The rectangle in the middle of the box that has the icon's aspect ratio.
static Box FitIcon(const Sprite& icon, Box box) {
  const Vector2 available = box.Size();
  const Vector2 size = icon.size * std::min(available.x / icon.size.x, available.y / icon.size.y);
  const Vector2 center = box.At({.5f, .5f});
  return {center - size / 2.f, center + size / 2.f};
}

static PictureAtlas::PictureSize ShownSizeOf(Vector2 pixels, float scale) {
  return {.width = std::max(1, int(std::lround(pixels.x))), .height = std::max(1, int(std::lround(pixels.y))), .scale = scale};
}

void Painter::AddSprite(const std::string& name, Box box, Tint tint, const DrawContext& context, const FillSettings& fill) {
  const Sprite* sprite = Sprites::Find(name);
  if (!sprite || (tint.top.a <= 0 && tint.bottom.a <= 0)) return;
  if (sprite->kind == Sprite::Icon) box = FitIcon(*sprite, box);

  const Affine& toPixels = context.toPixels;
  const bool isUpright = toPixels.IsAxisAligned() && toPixels.x.x >= 0 && toPixels.y.y >= 0;  // neither rotated nor mirrored
  const bool isUnscaled = isUpright && context.IsUnscaled();
  // Upright pictures are aligned to whole pixels, so that their edges are sharp.
  const Box target = isUpright ? RoundedToPixels(box, toPixels) : box;

  const Vector2 pixels = isUnscaled ? target.Size() : box.Size() * context.scale;
  // While the size of a sprite is animated, the sprite is drawn in nine pieces that stretch: otherwise, its picture would have to
  // be painted again for every size. Hollow sprites are always drawn in pieces, since the middle piece is left out.
  const bool isWhole = isUnscaled && !fill.hollow && IsCheaperInOnePiece(*sprite, pixels, context.scale);
  const PictureAtlas::Entry& entry = atlas.EntryOf(name, *sprite, ShownSizeOf(pixels, context.scale),
      isWhole ? PictureAtlas::SpriteForm::Whole : PictureAtlas::SpriteForm::Compact);
  if (entry.ownTexture) mesh->ownTexture = entry.ownTexture;

  const Patch patch{.entry = entry,
      .context = context,
      .toPixels = isUpright ? nullptr : &toPixels,
      .smoothsEdges = !isUpright && context.smoothsEdges,
      .isHollow = fill.hollow};
  if (fill.direction == eFill::None) AddPicture(patch, target, tint);
  else AddFilledPart(patch, target, tint, fill);
}

void Painter::AddPicture(const Patch& patch, Box box, Tint tint) {
  if (patch.entry.border) AddNinePieces(patch, box, tint);
  else AddBox(patch, box, tint);
}

// The corners only get smaller if the box has no room for them.
void Painter::AddNinePieces(const Patch& patch, Box box, Tint tint) {
  if (patch.IsUpright() && IsOutside(box, patch.context.clip)) return;
  const auto [min, max] = box;
  const float scale = patch.context.scale;
  // Size of a texture pixel, in the box's unit of length: see Patch::toPixels.
  const float texelSize = patch.IsUpright() ? patch.context.toPixels.x.x / scale : 1 / scale;
  const float border = std::min({float(patch.entry.border) * texelSize, (max.x - min.x) / 2, (max.y - min.y) / 2});
  const float borderFraction = float(patch.entry.border) / float(patch.entry.width);
  const float xs[] = {min.x, min.x + border, max.x - border, max.x};
  const float ys[] = {min.y, min.y + border, max.y - border, max.y};
  const float fractions[] = {0, borderFraction, 1 - borderFraction, 1};

  const uint32_t first = uint32_t(mesh->vertices.size());  // a grid of 4 x 4 vertices, shared by neighbouring pieces
  for (int y = 0; y < 4; ++y)
    for (int x = 0; x < 4; ++x)
      AddVertex(patch, {xs[x], ys[y]}, {fractions[x], fractions[y]}, tint.At((ys[y] - min.y) / (max.y - min.y)));
  for (uint32_t y = 0; y < 3; ++y)
    for (uint32_t x = 0; x < 3; ++x) {
      const bool isMiddle = x == 1 && y == 1;
      if (patch.isHollow && isMiddle) continue;
      const uint32_t lower = first + y * 4 + x;
      const uint32_t upper = lower + 4;
      mesh->AddQuad(lower, lower + 1, upper + 1, upper);
    }
}

// ---- partly filled sprites

// The part of a box that a horizontal or vertical fill covers.
static Box FilledPart(Box box, const FillSettings& fill) {
  const int axis = fill.direction == eFill::Vertical ? 1 : 0;
  const float length = (box.max[axis] - box.min[axis]) * Clamp01(fill.amount);
  if (fill.backwards) box.min[axis] = box.max[axis] - length;
  else box.max[axis] = box.min[axis] + length;
  return box;
}

void Painter::AddFilledPart(const Patch& patch, Box box, Tint tint, const FillSettings& fill) {
  if (fill.direction == eFill::Radial) return AddSector(patch, box, tint, fill);
  const Box visible = FilledPart(box, fill);
  if (patch.IsUpright()) {
    DrawContext clipped = patch.context;
    clipped.clip = clipped.clip.Intersection(visible);
    const Patch clippedPatch{.entry = patch.entry,
        .context = clipped,
        .toPixels = patch.toPixels,
        .smoothsEdges = patch.smoothsEdges,
        .isHollow = patch.isHollow};
    AddPicture(clippedPatch, box, tint);
  } else if (patch.entry.border) {
    AddPicture(patch, box, tint);  // clipping rectangles are upright, so a rotated sprite with corners is shown completely
  } else {
    const Box part{(visible.min - box.min) / box.Size(), (visible.max - box.min) / box.Size()};
    AddBox(patch, visible, {tint.At(part.max.y), tint.At(part.min.y)}, part);
  }
}

// The point of a unit square's edge that lies in this direction from its middle. angle: clockwise from the top
static Vector2 PointOnEdge(float angle) {
  const Vector2 direction(std::sin(angle), std::cos(angle));
  return Vector2(.5f) + direction * (.5f / std::max(std::abs(direction.x), std::abs(direction.y)));
}

// Adds a sector of the picture, clockwise from the top or from another quarter: a fan of triangles around the middle.
void Painter::AddSector(const Patch& patch, Box box, Tint tint, const FillSettings& fill) {
  if (!patch.entry.width || fill.amount <= 0) return;
  Patch sharp = patch;
  sharp.smoothsEdges = false;
  const auto addVertex = [&](Vector2 fraction) { AddVertex(sharp, box.At(fraction), fraction, tint.At(fraction.y)); };
  const uint32_t middle = uint32_t(mesh->vertices.size());
  addVertex(Vector2(.5f));

  // Angles are in eighths of a turn: the corners of the box are at 1, 3, 5 and 7, and need a vertex each.
  constexpr float eighthTurn = Pi / 4;  // radians
  const float end = std::min(fill.amount, 1.f) * 8;
  const auto addEdgeVertex = [&](float angle) {
    const float clockwise = fill.backwards ? -angle : angle;
    addVertex(PointOnEdge((clockwise + float(fill.quarters) * 2) * eighthTurn));
  };
  addEdgeVertex(0);
  for (float angle = 0; angle < end;) {  // a triangle to each corner, and then to the end
    angle = std::min(end, std::floor(angle) + 1);
    addEdgeVertex(angle);
    const uint32_t last = uint32_t(mesh->vertices.size()) - 1;
    for (const uint32_t vertex : {middle, last - 1, last}) mesh->indices.push_back(vertex);
  }
}

// ---- textures

void Painter::AddTexture(Box box, Vector2 from, Vector2 to, Color color, const DrawContext& context) {
  const Affine& toPixels = context.toPixels;
  const Vector2 corners[] = {
      toPixels(box.min), toPixels({box.max.x, box.min.y}), toPixels(box.max), toPixels({box.min.x, box.max.y})};
  const Vector2 uvs[] = {from, {to.x, from.y}, to, {from.x, to.y}};
  Box bounds{corners[0], corners[0]};
  for (const Vector2& corner : corners) bounds = bounds.Union({corner, corner});
  if (IsOutside(bounds, context.clip)) return;  // its texture needn't be loaded yet
  const uint32_t first = uint32_t(mesh->vertices.size());
  for (int i = 0; i < 4; ++i) AddVertex(corners[i], uvs[i], color, context, /*smoothsEdges=*/!toPixels.IsAxisAligned());
  mesh->AddQuad(first, first + 1, first + 2, first + 3);
}

// ---- masks

SoftMask Painter::CreateMask(const std::string& name, Box box, const DrawContext& context) {
  const Sprite* sprite = Sprites::Find(name);
  const Vector2 size = box.Size();
  if (!sprite || size.x <= 0 || size.y <= 0) return {};
  const PictureAtlas::Entry& entry =
      atlas.EntryOf(name, *sprite, ShownSizeOf(size * context.scale, context.scale), PictureAtlas::SpriteForm::Whole);
  const Box area{PictureAtlas::TextureCoordinates(entry, {0, 0}), PictureAtlas::TextureCoordinates(entry, {1, 1})};
  const Vector2 scale = area.Size() / size * Vector2(1, -1);  // the texture's top row is its first
  const Affine boxToTexture{{scale.x, 0}, {0, scale.y}, area.min - Vector2(box.min.x, box.max.y) * scale};
  return {.toTexture = boxToTexture * context.toPixels.Inverse(), .area = area};
}

// ---- lines

// Returns the direction across a line at one of its points. Where the line bends, the result is longer than 1, so that the line
// keeps its thickness.
static Vector2 AcrossLine(Vector2 previous, Vector2 point, Vector2 next) {
  const Vector2 incoming = Normalized(point - previous);  // 0 at the beginning
  const Vector2 outgoing = Normalized(next - point);
  const Vector2 along = Normalized(incoming + outgoing);
  const Vector2 segment = incoming == Vector2(0) ? outgoing : incoming;   // any segment that ends at this point
  const float length = 1 / std::max(.5f, std::abs(Dot(along, segment)));  // limited: sharp corners are cut
  return Vector2(-along.y, along.x) * length;
}

// A band with four vertices across the line at each point: the outer two are transparent, for smooth edges.
void Painter::AddLine(const std::vector<Vector2>& points, const LineStyle& style, const DrawContext& context) {
  const size_t count = points.size();
  if (count < 2) return;

  const PictureAtlas::Entry& white =
      atlas.EntryOf("shape/plain", *Sprites::Find("shape/plain"), {.width = 4, .height = 4, .scale = context.scale});
  const Vector2 texturePoint = PictureAtlas::TextureCoordinates(white, Vector2(.5f));
  const float half = std::max(.5f, style.thickness * context.scale / 2);  // half of the thickness, in pixels

  const uint32_t first = uint32_t(mesh->vertices.size());
  for (size_t i = 0; i < count; ++i) {
    const bool hasPrevious = style.isClosed || i > 0;
    const bool hasNext = style.isClosed || i + 1 < count;
    const Vector2 point = context.toPixels(points[i]);
    const Vector2 previous = hasPrevious ? context.toPixels(points[(i + count - 1) % count]) : point;
    const Vector2 next = hasNext ? context.toPixels(points[(i + 1) % count]) : point;
    const Vector2 across = AcrossLine(previous, point, next);
    // The outer vertices lie half a pixel outside of the line's edges, the inner ones half a pixel inside.
    for (const float offset : {-half - .5f, -half + .5f, half - .5f, half + .5f}) {
      const bool isOuter = std::abs(offset) > half;
      const Color color = isOuter ? style.color.Alpha(0) : style.color;
      AddVertex(point + across * offset, texturePoint, color, context, /*smoothsEdges=*/false);
    }
  }

  const size_t segmentCount = style.isClosed ? count : count - 1;
  for (size_t i = 0; i < segmentCount; ++i)
    for (uint32_t row = 0; row < 3; ++row) {
      const uint32_t start = first + uint32_t(i) * 4 + row;
      const uint32_t end = first + uint32_t((i + 1) % count) * 4 + row;
      mesh->AddQuad(start, end, end + 1, start + 1);
    }
}

}  // namespace engine
