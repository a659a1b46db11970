#include "tools/MeshPaint.h"
#include "engine/core/Log.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Renderer.h"
#include "tools/Guides.h"

using namespace engine;

static constexpr float farthest = 100000;  // m

// ---- painting

void MeshPaint::Flood(Colour colour) {
  const Ref<MeshRenderer> renderer = object->Get<MeshRenderer>();
  if (!renderer || !renderer->mesh) return LogError("There is no mesh to paint", this);
  colours.assign(renderer->mesh->vertices.size(), colour);
  LogInfo("colorArray.Length: " + std::to_string(colours.size()));
  Write();
}

void MeshPaint::Write() {
  Mesh& mesh = *object->Get<MeshRenderer>()->mesh;
  for (size_t i = 0; i < colours.size(); ++i) mesh.vertices[i].colour = colours[i].Packed();
  mesh.Changed();
}

void MeshPaint::Paint(const Camera::Ray& ray) {
  const RaycastHit hit = Physics::Raycast(ray.origin, ray.direction, farthest);
  const Ref<MeshRenderer> renderer = object->Get<MeshRenderer>();
  if (!hit || !renderer || !renderer->mesh || colours.size() != renderer->mesh->vertices.size()) return;
  for (size_t i = 0; i < colours.size(); ++i) {
    const float share =
        Magnitude(object->Transform()->TransformPoint(renderer->mesh->vertices[i].position) - hit.point) / brushSize;
    if (share >= 1) continue;
    colours[i] = colours[i].Mix({0, 0, value, value}, Clamp01(share + share * 50 * brushHardness) * opacity);
    colours[i].b = Clamp01(colours[i].b);
  }
  Write();
}

// ---- the brush

void MeshPaint::Preview(const Transform& camera, const Camera::Ray& ray) {
  constexpr float above = .25f;  // m above the ground, so that it doesn't hide the lines
  constexpr int corners = 12;
  basePreviewLine = {};
  radialLines.assign(corners, Vector3(0));
  const RaycastHit hit = Physics::Raycast(ray.origin, ray.direction, farthest);
  if (!hit) return;
  const Vector3 middle = hit.point + hit.normal * above;
  basePreviewLine = {middle, middle + hit.normal * 10.f};
  for (int i = 0; i < corners; ++i) {
    const Vector3 side = AngleAxis(float(i) / corners * 360, camera.Forward()) * camera.Up() * brushSize, usual = middle + side;
    Vector3& corner = radialLines[size_t(i)] = usual;
    const RaycastHit there = Physics::Raycast(ray.origin + side, ray.direction, farthest);
    if (!there) continue;
    corner = there.point + there.normal * above;
    const float distance = Magnitude(corner - middle);
    // The ray hit something far behind.
    if (distance > 2 * brushSize) corner = Lerp(corner, usual, Clamp01((distance - brushSize) / 5));
  }
}

void MeshPaint::Draw(const Guides& guides) const {
  guides.Line(basePreviewLine[0], basePreviewLine[1]);
  std::vector<Vector3> lifted = radialLines;
  for (Vector3& corner : lifted) corner.y += .5f;
  guides.Ring(radialLines);
  guides.Ring(lifted);
}
