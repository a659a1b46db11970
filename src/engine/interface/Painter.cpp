#include "engine/interface/Painter.h"
#include "engine/interface/Sprites.h"

namespace engine {

// ---- vertices and rectangles

void Painter::AddVertex(Vector2 pixel, Vector2 uv, Color color, const DrawContext& context, Edges edges) {
  mesh.vertices.push_back({.position = pixel,
      .uv = uv,
      .color = color.TimesAlpha(context.alpha).Packed(),
      .clip = context.clip,
      .relativePosition = {},  // set by Graphic::MeshFor
      .needsSmoothing = edges == Edges::Smooth ? 1.f : 0.f});
}

void Painter::AddVertex(const Patch& patch, Vector2 position, Vector2 point, Color color) {
  const Vector2 pixel = patch.isInPixels ? position : patch.context.toPixels(position);
  const Vector2 fromTopLeft(point.x, 1 - point.y);
  AddVertex(pixel, PictureAtlas::TextureCoordinates(patch.entry, fromTopLeft), color, patch.context, patch.edges);
}

static bool IsOutside(const Box& box, const Box& clip) {
  return box.max.x < clip.min.x || box.max.y < clip.min.y || box.min.x > clip.max.x || box.min.y > clip.max.y;
}

bool Painter::Patch::IsClippedAway(const Box& box) const { return isInPixels && IsOutside(box, context.clip); }

void Painter::AddBox(const Patch& patch, Box box, Tint tint, Box part) {
  const bool isEmpty = !patch.entry.width || box.min.x >= box.max.x || box.min.y >= box.max.y;
  if (isEmpty || patch.IsClippedAway(box)) return;
  const uint32_t first = uint32_t(mesh.vertices.size());
  AddVertex(patch, box.min, part.min, tint.bottom);
  AddVertex(patch, {box.max.x, box.min.y}, {part.max.x, part.min.y}, tint.bottom);
  AddVertex(patch, box.max, part.max, tint.top);
  AddVertex(patch, {box.min.x, box.max.y}, {part.min.x, part.max.y}, tint.top);
  mesh.AddQuad(first, first + 1, first + 2, first + 3);
}

void Painter::AddTexture(Ref<Texture> texture, Box part, Box box, Color color, const DrawContext& context) {
  const Affine& toPixels = context.toPixels;
  if (IsOutside(toPixels.BoundsOf(box), context.clip)) return;  // the texture needn't be loaded yet
  mesh.ownTexture = texture;
  const Edges edges = toPixels.IsAxisAligned() ? Edges::Hard : Edges::Smooth;
  const uint32_t first = uint32_t(mesh.vertices.size());
  AddVertex(toPixels(box.min), part.min, color, context, edges);
  AddVertex(toPixels({box.max.x, box.min.y}), {part.max.x, part.min.y}, color, context, edges);
  AddVertex(toPixels(box.max), part.max, color, context, edges);
  AddVertex(toPixels({box.min.x, box.max.y}), {part.min.x, part.max.y}, color, context, edges);
  mesh.AddQuad(first, first + 1, first + 2, first + 3);
}

// ---- lines

// Returns the direction across a line at one of its points. Where the line bends, the result is longer than 1, so that the line
// keeps its thickness.
static Vector2 AcrossLine(Vector2 previous, Vector2 point, Vector2 next) {
  const Vector2 incoming = Normalized(point - previous);  // 0 at the line's beginning, where both points are the same
  const Vector2 outgoing = Normalized(next - point);      // 0 at the line's end
  const Vector2 along = Normalized(incoming + outgoing);
  const Vector2 segment = incoming == Vector2(0) ? outgoing : incoming;
  const float cosineOfHalfBend = std::abs(Dot(along, segment));
  constexpr float minCosine = .5f;  // the tips of sharper corners would be very long, and are cut off
  return Vector2(-along.y, along.x) * (1 / std::max(minCosine, cosineOfHalfBend));
}

// Adds a band with four vertices across the line at each point. The outer two are transparent, for smooth edges.
void Painter::AddLine(const std::vector<Vector2>& points, const LineStyle& style, const DrawContext& context) {
  const size_t count = points.size();
  if (count < 2) return;

  const PictureAtlas::Entry& white =
      atlas.EntryOf("shape/plain", *Sprites::Find("shape/plain"), {.width = 4, .height = 4, .scale = context.scale});
  const Vector2 whitePoint = PictureAtlas::TextureCoordinates(white, Vector2(.5f));
  const float half = std::max(.5f, style.thickness * context.scale / 2);  // half of the thickness, in pixels

  const uint32_t first = uint32_t(mesh.vertices.size());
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
      const Color color = isOuter ? style.color.TimesAlpha(0) : style.color;
      AddVertex(point + across * offset, whitePoint, color, context, Edges::Hard);
    }
  }

  const size_t segmentCount = style.isClosed ? count : count - 1;
  for (size_t i = 0; i < segmentCount; ++i)
    for (uint32_t strip = 0; strip < 3; ++strip) {  // a strip lies between two neighbouring vertices across the line
      const uint32_t start = first + uint32_t(i) * 4 + strip;
      const uint32_t end = first + uint32_t((i + 1) % count) * 4 + strip;
      mesh.AddQuad(start, end, end + 1, start + 1);
    }
}

}  // namespace engine
