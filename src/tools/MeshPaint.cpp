#include "tools/MeshPaint.h"
#include "engine/core/Log.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Renderer.h"
#include "tools/DebugDraw.h"

using namespace engine;

static constexpr float maxDistance = 100000;  // m

// ---- painting

void MeshPaint::Flood(Color color) {
  const Ref<MeshRenderer> renderer = object->Get<MeshRenderer>();
  if (!renderer || !renderer->mesh) return LogError("There is no mesh to paint", this);
  colors.assign(renderer->mesh->vertices.size(), color);
  LogInfo("colorArray.Length: " + std::to_string(colors.size()));
  UpdateMesh();
}

void MeshPaint::UpdateMesh() {
  Mesh& mesh = *object->Get<MeshRenderer>()->mesh;
  for (size_t i = 0; i < colors.size(); ++i) mesh.vertices[i].color = colors[i].Packed();
  mesh.Changed();
}

void MeshPaint::Paint(const Camera::Ray& ray) {
  const RaycastHit hit = Physics::Raycast(ray.origin, ray.direction, maxDistance);
  const Ref<MeshRenderer> renderer = object->Get<MeshRenderer>();
  if (!hit || !renderer || !renderer->mesh || colors.size() != renderer->mesh->vertices.size()) return;
  for (size_t i = 0; i < colors.size(); ++i) {
    const float relativeDistance =
        Magnitude(object->Transform()->TransformPoint(renderer->mesh->vertices[i].position) - hit.point) / brushSize;
    if (relativeDistance >= 1) continue;
    // The harder the brush, the closer to its middle the paint reaches its full strength.
    colors[i] = colors[i].Mix({0, 0, value, value}, Clamp01(relativeDistance + relativeDistance * 50 * brushHardness) * opacity);
    colors[i].b = Clamp01(colors[i].b);
  }
  UpdateMesh();
}

// ---- the brush

void MeshPaint::Preview(const Transform& camera, const Camera::Ray& ray) {
  constexpr float height = .25f;  // m above the ground, so that it doesn't hide the lines
  constexpr int corners = 12;
  basePreviewLine = {};
  radialLines.assign(corners, Vector3(0));
  const RaycastHit hit = Physics::Raycast(ray.origin, ray.direction, maxDistance);
  if (!hit) return;
  const Vector3 centre = hit.point + hit.normal * height;
  basePreviewLine = {centre, centre + hit.normal * 10.f};
  for (int i = 0; i < corners; ++i) {
    const Vector3 offset = AngleAxis(float(i) / corners * 360, camera.Forward()) * camera.Up() * brushSize,
                  flatCorner = centre + offset;
    Vector3& corner = radialLines[size_t(i)];
    corner = flatCorner;
    const RaycastHit cornerHit = Physics::Raycast(ray.origin + offset, ray.direction, maxDistance);
    if (!cornerHit) continue;
    corner = cornerHit.point + cornerHit.normal * height;
    const float distance = Magnitude(corner - centre);
    // The ray hit something far behind.
    if (distance > 2 * brushSize) corner = Lerp(corner, flatCorner, Clamp01((distance - brushSize) / 5));
  }
}

void MeshPaint::Draw(const DebugDraw& debugDraw) const {
  debugDraw.Line(basePreviewLine[0], basePreviewLine[1]);
  std::vector<Vector3> raised = radialLines;
  for (Vector3& corner : raised) corner.y += .5f;
  debugDraw.Outline(radialLines);
  debugDraw.Outline(raised);
}
