#include "content/tracks/props/RiverBank.h"
#include <cmath>

namespace content {

void RiverBank::Paint(float side, float z, const Corners& corners, const Brush& brush, float layer) {
  // The bank is the part of the area's cross-section behind the wall.
  const std::vector<SectionPoint>& section = course.style.Section(side);
  const size_t wallIndex = size_t(course.style.WallIndex(side));
  const SectionPoint &foot = section.at(wallIndex), &top = section.at(wallIndex + 1);
  const float width = top.d - foot.d, height = top.h - foot.h;
  constexpr float slopeLength = 14.7f;  // from foot to top
  const Vector3 normal = Normalized(Vector3(-side * height, width, 0));

  // Surface::Plain brightens the edges of faces, but paint mustn't show any. So all vertices count as 1 m from the corner of a face
  // of 9 x 9 m.
  const Vector4 withoutEdges(1, 1, 9, 9);
  const uint32_t first = uint32_t(piece.scenery->vertices.size());
  for (const Vector2& corner : corners) {
    const float cornerZ = z - side * corner.x;  // on the right bank, z grows to the left
    const float distance = foot.d + corner.y * width / slopeLength;
    const Vector3 position = course.At(cornerZ, side * course.Widened(cornerZ, distance), corner.y * height / slopeLength + layer);
    const Vector4 detail = brush.surface == Surface::Bank ? Vector4(corner.y, cornerZ, 0, 0) : withoutEdges;
    props.AddVertex(position, normal, Color::Hex(brush.color).Packed(), detail, brush.surface);
  }
  for (uint32_t i : {0, 1, 2, 0, 2, 3}) piece.scenery->triangles.push_back(first + i);
}

// ---- storm drains

// The outlet has no depth, since spectators may stand there.
void RiverBank::AddOutlet(float side, float z) {
  constexpr float radius = 2, bottom = .4f, rimWidth = .55f;
  constexpr float stainLayer = .17f, rimLayer = .28f, holeLayer = .34f, barLayer = .4f, crossbarLayer = .41f;
  const Brush hole{0x1A1C20}, steel{0x6E6656}, rim{0xE2D8C4}, stain{0x7C7460, Surface::Bank};

  const auto paintArch = [&](float archRadius, const Brush& brush, float layer) {
    constexpr int steps = 6;
    constexpr float wallHeight = 1.1f;  // of the straight part below the arch, relative to its radius
    const auto pointAt = [&](int i) {
      const float angle = Pi * float(i) / steps;
      return Vector2(-std::cos(angle), wallHeight + std::sin(angle)) * archRadius + Vector2(0, bottom);
    };
    for (int i = 0; i < steps; ++i) {
      const Vector2 left = pointAt(i), right = pointAt(i + 1);
      Paint(side, z, {{{left.x, bottom}, left, right, {right.x, bottom}}}, brush, layer);
    }
  };
  const auto paintRectangle = [&](float left, float right, float low, float high, float layer) {
    Paint(side, z, {{{left, low}, {left, high}, {right, high}, {right, low}}}, steel, layer);
  };

  paintArch(radius, hole, holeLayer);
  for (float x : {-1.5f, -.9f, -.3f, .3f, .9f, 1.5f}) {                           // the grating
    const float top = bottom + 2.1f + .93f * std::sqrt(radius * radius - x * x);  // slightly below the arch
    paintRectangle(x - .09f, x + .09f, bottom, top, barLayer);
  }
  paintRectangle(-radius, radius, 1.5f, 1.7f, crossbarLayer);
  paintArch(radius + rimWidth, rim, rimLayer);

  constexpr float stainBottom = 4, stainTop = 14.2f;
  for (float x : {-1.6f, .1f, .9f})  // water that runs down the slope; the stains get wider downwards
    Paint(side, z, {{{x, stainBottom}, {x + .2f, stainTop}, {x + .6f, stainTop}, {x + .8f, stainBottom}}}, stain, stainLayer);
}

}  // namespace content
