#include "tools/MeshPaint.h"
#include "engine/core/Log.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Renderer.h"
#include "tools/DebugDraw.h"

using namespace engine;

static constexpr float maxDistance = 100000;  // m; further than any ground

// ---- painting

void MeshPaint::Flood(Color color) {
  const Ref<MeshRenderer> renderer = object->Get<MeshRenderer>();
  if (!renderer || !renderer->mesh) return LogError("There is no mesh to paint", this);
  colors.assign(renderer->mesh->vertices.size(), color);
  LogInfo("colorArray.Length: " + std::to_string(colors.size()));  // the number of painted vertices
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
  const Color paint{0, 0, value, value};  // a value above 1 leads to full blue in fewer strokes; the result is limited to 1
  for (size_t i = 0; i < colors.size(); ++i) {
    const Vector3 position = object->Transform()->TransformPoint(renderer->mesh->vertices[i].position);
    const float distance = Magnitude(position - hit.point) / brushSize;  // 0 in the middle of the brush, 1 at its edge
    if (distance >= 1) continue;
    // The middle of the brush stays free. A soft brush reaches its full strength at the edge, a hard one close to the middle.
    constexpr float hardSteepness = 50;  // the hardest brush is at full strength from 1/51 of its radius on
    const float strength = Clamp01(distance + distance * hardSteepness * brushHardness);
    colors[i] = colors[i].Mix(paint, strength * opacity);
    colors[i].b = Clamp01(colors[i].b);
  }
  UpdateMesh();
}

// ---- the brush

// Casts a circle of rays around the pointer's ray, so that the outline follows the ground.
void MeshPaint::Preview(const Transform& camera, const Camera::Ray& ray) {
  constexpr float height = .25f;  // height of the outline above the ground in m, so that it doesn't hide the lines
  constexpr int corners = 12;
  basePreviewLine = {};
  radialLines.assign(corners, Vector3(0));
  const RaycastHit hit = Physics::Raycast(ray.origin, ray.direction, maxDistance);
  if (!hit) return;
  const Vector3 center = hit.point + hit.normal * height;
  constexpr float axisLength = 10;  // m
  basePreviewLine = {center, center + hit.normal * axisLength};
  for (int i = 0; i < corners; ++i) {
    const Vector3 offset = AngleAxis(float(i) / corners * 360, camera.Forward()) * camera.Up() * brushSize;
    const Vector3 flatCorner = center + offset;
    Vector3& corner = radialLines[size_t(i)];
    corner = flatCorner;
    const RaycastHit cornerHit = Physics::Raycast(ray.origin + offset, ray.direction, maxDistance);
    if (!cornerHit) continue;
    corner = cornerHit.point + cornerHit.normal * height;
    const float distance = Magnitude(corner - center);
    // Behind the edge of a hill, the ray hits ground far away, where the corner would distort the circle. The further away that
    // ground is, the closer the corner moves to the flat circle.
    constexpr float transition = 5;  // m beyond the brush after which the corner is on the flat circle
    if (distance > 2 * brushSize) corner = Lerp(corner, flatCorner, Clamp01((distance - brushSize) / transition));
  }
}

// Draws the outline twice, like a low fence, so that its height above the ground can be seen.
void MeshPaint::Draw(const DebugDraw& debugDraw) const {
  debugDraw.Line(basePreviewLine[0], basePreviewLine[1]);
  std::vector<Vector3> raised = radialLines;
  constexpr float fenceHeight = .5f;  // m
  for (Vector3& corner : raised) corner.y += fenceHeight;
  debugDraw.Outline(radialLines);
  debugDraw.Outline(raised);
}
