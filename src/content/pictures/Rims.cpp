// Small pictures of rims, as they are on cars: "rim/rimHyperBlackPink".
#include "content/cars/Rims.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content {

namespace {
// A triangle of the rim as seen from the front.
struct RimFace {
  float height;  // towards the viewer
  Vector2 corners[3];
  Color color;
};
}  // namespace

// Adds the visible faces of a part of a rim, shaded by a light from above. The model lies flat: its axle runs along y, towards the
// viewer. scale: units of the drawing per diameter of the tyre, the unit of the model
static void AddVisibleFaces(std::vector<RimFace>& faces, const Mesh& mesh, Color metal, Vector2 center, float scale) {
  for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
    const auto vertexAt = [&](size_t corner) { return mesh.vertices[mesh.triangles[i + corner]].position; };
    const Vector3 normal = Normalized(Cross(vertexAt(1) - vertexAt(0), vertexAt(2) - vertexAt(0)));
    if (normal.y <= .01f) continue;  // turned away from the viewer, or seen edge on

    constexpr Vector3 towardsLight(-.35f, .75f, .55f);
    const float light = Clamp(Dot(normal, towardsLight), 0, 1);
    const auto cornerAt = [&](size_t corner) { return center + Vector2(vertexAt(corner).x, -vertexAt(corner).z) * scale; };
    faces.push_back({.height = (vertexAt(0).y + vertexAt(1).y + vertexAt(2).y) / 3,
        .corners = {cornerAt(0), cornerAt(1), cornerAt(2)},
        .color = metal.Darker(.55f * (1 - light)).Lighter(.3f * light * light)});
  }
}

// Returns all visible faces of a rim, from the farthest to the nearest.
static std::vector<RimFace> FacesOf(const std::string& rim, const RimMetals& metals, Vector2 center, float scale) {
  std::vector<RimFace> faces;
  for (const CarPiece& piece : MakeNamedRim(rim, metals)) {
    const RimMetal& metal = piece.finish == Finish::RimEdge ? metals.edge : metals.spokes;
    if (piece.IsOfRim()) AddVisibleFaces(faces, *piece.mesh, metal.color, center, scale);
  }
  std::ranges::sort(faces, {}, &RimFace::height);
  return faces;
}

// Paints a face .7 units larger than it is, so that no gaps show between faces.
static void PaintRimFace(Drawing& d, const RimFace& face) {
  const Vector2 centroid = (face.corners[0] + face.corners[1] + face.corners[2]) / 3.f;
  const auto enlarged = [&](Vector2 corner) { return corner + Normalized(corner - centroid) * .7f; };
  d.Fill(Path::Polygon({enlarged(face.corners[0]), enlarged(face.corners[1]), enlarged(face.corners[2])}), face.color);
}

static void PaintRim(Drawing& d, const std::string& name) {
  const Vector2 center(d.width / 2, d.height / 2);
  const float scale = std::min(d.width, d.height) * 1.1f;  // units per diameter of the tyre: the rim fills most of the picture
  const RimMetals metals = MetalsOf(name);

  // The background is bright behind a dark rim, which would hardly be visible on black.
  const Color& spokes = metals.spokes.color;
  const bool isDark = std::max({spokes.r, spokes.g, spokes.b}) < .3f;
  constexpr float rimRadius = .42f;  // relative to the tyre's diameter
  d.Fill(Path::Circle(center.x, center.y, scale * rimRadius), Color::Hex(isDark ? 0xA4B0BE : 0x0A0C10));

  for (const RimFace& face : FacesOf(name, metals, center, scale)) PaintRimFace(d, face);
}

static Sprite RimSprite(const std::string& name) {
  return {.kind = Sprite::Free, .paint = [name](Drawing& d) { PaintRim(d, name); }};
}

static const SpriteFamily rims("rim", &RimSprite);

}  // namespace content
