#include "engine/interface/Painter.h"
#include "engine/interface/Sprites.h"

namespace engine {

// Moves the edges to whole pixels, at least one apart.
static Box RoundedToPixels(Box box, const Affine& toPixels) {
  Box rounded{glm::round(toPixels(box.min)), glm::round(toPixels(box.max))};
  if (rounded.max.x == rounded.min.x) rounded.max.x += 1;
  if (rounded.max.y == rounded.min.y) rounded.max.y += 1;
  return rounded;
}

// Returns the rectangle in the middle of the box that has the icon's aspect ratio.
static Box FitIcon(const Sprite& icon, Box box) {
  const Vector2 available = box.Size();
  const Vector2 size = icon.size * std::min(available.x / icon.size.x, available.y / icon.size.y);
  const Vector2 center = box.At({.5f, .5f});
  return {center - size / 2.f, center + size / 2.f};
}

static PictureAtlas::PictureSize ShownSizeOf(Vector2 pixels, float scale) {
  return {.width = std::max(1, int(std::lround(pixels.x))), .height = std::max(1, int(std::lround(pixels.y))), .scale = scale};
}

// Chooses how a sprite is painted into the atlas. Sprites whose corners keep their size can be painted without their middle, and
// are then drawn in nine pieces. For a small sprite, it is faster to paint the whole picture in the size that is shown.
static PictureAtlas::SpriteForm FormOf(const Sprite& sprite, Vector2 shownPixels, const DrawContext& context) {
  // While an animation changes the size, the pieces are stretched: a whole picture would have to be painted again for every size.
  if (!context.IsOnlyMoved()) return PictureAtlas::SpriteForm::Compact;
  const float cornersOnly = 2 * sprite.border * context.scale + 2;  // width and height in pixels without the middle
  constexpr float maxAreaRatio = 4;  // a whole picture with more than this many times the area takes longer to paint than it saves
  const bool isSmall = shownPixels.x * shownPixels.y <= maxAreaRatio * cornersOnly * cornersOnly;
  return isSmall ? PictureAtlas::SpriteForm::Whole : PictureAtlas::SpriteForm::Compact;
}

void Painter::AddSprite(const std::string& name, Box box, Tint tint, const DrawContext& context, const FillSettings& fill) {
  const Sprite* sprite = Sprites::Find(name);
  if (!sprite || (tint.top.a <= 0 && tint.bottom.a <= 0)) return;
  if (sprite->kind == Sprite::Icon) box = FitIcon(*sprite, box);

  const bool isUpright = context.IsUpright();
  const Box target = isUpright ? RoundedToPixels(box, context.toPixels) : box;  // on whole pixels, edges are sharp
  const Vector2 shownPixels = context.IsOnlyMoved() ? target.Size() : box.Size() * context.scale;
  const PictureAtlas::Entry& entry =
      atlas.EntryOf(name, *sprite, ShownSizeOf(shownPixels, context.scale), FormOf(*sprite, shownPixels, context));
  if (entry.ownTexture) mesh.ownTexture = entry.ownTexture;

  const Edges edges = !isUpright && context.smoothsEdges ? Edges::Smooth : Edges::Hard;
  const Patch patch{.entry = entry, .context = context, .isInPixels = isUpright, .edges = edges};
  if (fill.direction == eFill::None) AddPicture(patch, target, tint);
  else AddFilledPart(patch, target, tint, fill);
}

void Painter::AddPicture(const Patch& patch, Box box, Tint tint) {
  if (patch.entry.border) AddNinePieces(patch, box, tint);
  else AddBox(patch, box, tint);
}

// The corners only get smaller if the box has no room for them.
void Painter::AddNinePieces(const Patch& patch, Box box, Tint tint) {
  if (patch.IsClippedAway(box)) return;
  const auto [min, max] = box;
  const float scale = patch.context.scale;
  const float texelSize = patch.isInPixels ? patch.context.toPixels.x.x / scale : 1 / scale;  // in the box's unit of length
  const float border = std::min({float(patch.entry.border) * texelSize, (max.x - min.x) / 2, (max.y - min.y) / 2});
  const float borderShare = float(patch.entry.border) / float(patch.entry.width);
  const float xs[] = {min.x, min.x + border, max.x - border, max.x};
  const float ys[] = {min.y, min.y + border, max.y - border, max.y};
  const float shares[] = {0, borderShare, 1 - borderShare, 1};

  const uint32_t first = uint32_t(mesh.vertices.size());  // a grid of 4 x 4 vertices, shared by neighbouring pieces
  for (int y = 0; y < 4; ++y) {
    const Color color = tint.At((ys[y] - min.y) / (max.y - min.y));
    for (int x = 0; x < 4; ++x) AddVertex(patch, {xs[x], ys[y]}, {shares[x], shares[y]}, color);
  }
  for (uint32_t y = 0; y < 3; ++y)
    for (uint32_t x = 0; x < 3; ++x) {
      const uint32_t lower = first + y * 4 + x;
      const uint32_t upper = lower + 4;
      mesh.AddQuad(lower, lower + 1, upper + 1, upper);
    }
}

// ---- partly filled sprites

// Returns the part of a box that a horizontal or vertical fill covers.
static Box FilledPart(Box box, const FillSettings& fill) {
  const int axis = fill.direction == eFill::Vertical ? 1 : 0;
  const float length = (box.max[axis] - box.min[axis]) * Clamp01(fill.amount);
  if (fill.backwards) box.min[axis] = box.max[axis] - length;
  else box.max[axis] = box.min[axis] + length;
  return box;
}

void Painter::AddFilledPart(const Patch& patch, Box box, Tint tint, const FillSettings& fill) {
  if (fill.direction == eFill::Radial) return AddSector(patch, box, tint, fill);
  const Box filled = FilledPart(box, fill);
  if (patch.isInPixels) {
    Patch clipped = patch;
    clipped.context.clip = clipped.context.clip.Intersection(filled);
    return AddPicture(clipped, box, tint);
  }

  // Clipping rectangles are upright, so they can't cut a rotated picture.
  if (patch.entry.border) return AddPicture(patch, box, tint);  // a rotated picture in nine pieces is shown completely
  const Box part{(filled.min - box.min) / box.Size(), (filled.max - box.min) / box.Size()};
  AddBox(patch, filled, {tint.At(part.max.y), tint.At(part.min.y)}, part);
}

// Returns the point on the edge of a unit square that lies in this direction from its middle. angle: clockwise from the top
static Vector2 PointOnEdge(float angle) {
  const Vector2 direction(std::sin(angle), std::cos(angle));
  return Vector2(.5f) + direction * (.5f / std::max(std::abs(direction.x), std::abs(direction.y)));
}

// Adds a sector of the picture: triangles around its middle, one for each eighth of a turn, since its corners need vertices.
void Painter::AddSector(const Patch& patch, Box box, Tint tint, const FillSettings& fill) {
  if (!patch.entry.width || fill.amount <= 0) return;
  Patch sharp = patch;
  sharp.edges = Edges::Hard;
  const auto addVertex = [&](Vector2 point) { AddVertex(sharp, box.At(point), point, tint.At(point.y)); };
  const auto addEdgeVertex = [&](float eighths) {
    constexpr float eighthTurn = Pi / 4;  // radians
    const float clockwise = fill.backwards ? -eighths : eighths;
    addVertex(PointOnEdge((clockwise + float(fill.quarters) * 2) * eighthTurn));
  };

  const uint32_t middle = uint32_t(mesh.vertices.size());
  addVertex(Vector2(.5f));
  addEdgeVertex(0);
  const float end = std::min(fill.amount, 1.f) * 8;
  for (float eighths = 0; eighths < end;) {
    eighths = std::min(end, eighths + 1);
    addEdgeVertex(eighths);
    const uint32_t last = uint32_t(mesh.vertices.size()) - 1;
    for (const uint32_t vertex : {middle, last - 1, last}) mesh.indices.push_back(vertex);
  }
}

// ---- masks

SoftMask CreateSoftMask(PictureAtlas& atlas, const std::string& name, Box box, const DrawContext& context) {
  const Sprite* sprite = Sprites::Find(name);
  if (!sprite) return {};
  const Vector2 size = box.Size();
  const PictureAtlas::Entry& entry =
      atlas.EntryOf(name, *sprite, ShownSizeOf(size * context.scale, context.scale), PictureAtlas::SpriteForm::Whole);
  const Box area{PictureAtlas::TextureCoordinates(entry, {0, 0}), PictureAtlas::TextureCoordinates(entry, {1, 1})};
  const Vector2 scale = area.Size() / size * Vector2(1, -1);  // y points up in the box, and down in the atlas
  const Vector2 topLeft(box.min.x, box.max.y);
  const Affine boxToTexture{{scale.x, 0}, {0, scale.y}, area.min - topLeft * scale};
  return {.toTexture = boxToTexture * context.toPixels.Inverse(), .area = area};
}

}  // namespace engine
