/*
 * Tells how much grip the ground gives at a triangle that a wheel's ray has hit. The grip is
 * painted into the blue channel of the visible mesh's vertex colours, where more blue means less
 * grip. At the first frame, the visible mesh is fetched and compared with the mesh for collisions.
 * If they don't fit together, the surface type sets one grip for the whole object. Until that
 * frame has run, lookups work with whatever mesh and flag the object already has.
 */
#include "game/vehicle/physics/GroundSurfaceSampler.h"
#include "engine/core/Declaration.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"

namespace KovraEngine {

REGISTER(GroundSurfaceSampler);

void GroundSurfaceSampler::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(SurfaceType);
  FIELD(frictionReductionStrength);
  FIELD(IsNotInSyncWithMeshRenderer);
}

// ---- mesh

void GroundSurfaceSampler::AtFirstFrame() {
  if (const engine::Ref<engine::MeshRenderer> renderer = object->Get<engine::MeshRenderer>()) mesh = renderer->mesh;
  const std::string problem = FindProblem();
  if (problem.empty()) return;
  engine::LogError(problem);
  // The flag is only ever set here, so an object that was declared out of sync stays so even if
  // its meshes match.
  IsNotInSyncWithMeshRenderer = true;  // SurfaceType then applies to the whole mesh
}

// In the messages, "Mesh" and "MeshFilter" are the visible mesh, and "MeshCollider" is the mesh for collisions.
std::string GroundSurfaceSampler::FindProblem() const {
  if (object->Get<engine::MeshRenderer>() && !mesh)
    return "Editor TrackPiece Problem: GroundSurfaceSampler - MeshFilter has no Mesh for:" + object->name;
  const engine::Ref<engine::MeshCollider> collider = object->Get<engine::MeshCollider>();
  if (!collider) return "";
  if (!collider->Mesh()) return "GroundSurfaceSampler - MeshCollider has no Mesh setup for: " + object->name;
  const size_t colliderVertices = collider->Mesh()->vertices.size();
  // The ray's triangle index comes from the collision mesh but is looked up in the visible one.
  // Equal vertex counts are taken as the sign that it fits both. Without a visible mesh there is
  // nothing to compare, and the grip is then 1.
  if (!mesh || mesh->vertices.size() == colliderVertices) return "";
  return "GroundSurfaceSampler - Mesh and MeshCollider Vertex not in sync. Defaulting to Type. MeshVertex:[" +
      std::to_string(mesh->vertices.size()) + "] ColliderVertexCount[" + std::to_string(colliderVertices) + "] for:" + object->name;
}

// ---- grip

// Returns the share of the grip that a surface takes.
static float GripLossOf(GroundSurfaceSamplerType type) {
  switch (type) {
    case GroundSurfaceSamplerType::SNOW: return GroundSurfaceSampler::FRICTION_SNOW;
    case GroundSurfaceSamplerType::WATER: return GroundSurfaceSampler::FRICTION_WATER;
    case GroundSurfaceSamplerType::BLACK_ICE: return GroundSurfaceSampler::FRICTION_BLACK_ICE;
    case GroundSurfaceSamplerType::OIL: return GroundSurfaceSampler::FRICTION_OIL;
    default: return GroundSurfaceSampler::FRICTION_NORMAL;
  }
}

static engine::Color ColorOf(const engine::Vertex& vertex) {
  // Red is in the lowest 8 bits, alpha in the highest. Example: a colour of 0x00400000 has a blue
  // of 64 / 255 = 0.25, which leaves a grip of 0.75.
  const auto byte = [&](int index) { return float((vertex.color >> (8 * index)) & 255) / 255; };
  return {.r = byte(0), .g = byte(1), .b = byte(2), .a = byte(3)};
}

float GroundSurfaceSampler::GetBlueColorAtIndex(int triangleIndex) const {
  // This comes before the mesh is touched, so painted colours no longer count once the flag is
  // set.
  if (IsNotInSyncWithMeshRenderer) return 1 - GripLossOf(SurfaceType);
  if (!mesh) return 1;
  if (const engine::Vertex* vertex = FirstVertexOf(triangleIndex)) return 1 - ColorOf(*vertex).b;
  LogInvalidIndex("GetBlueColorAtIndex", triangleIndex);
  return 1;
}

// Ignores IsNotInSyncWithMeshRenderer, unlike GetBlueColorAtIndex. The fallback is opaque black,
// whose blue of 0 stands for full grip.
engine::Color GroundSurfaceSampler::GetColorAtIndex(int triangleIndex) const {
  if (const engine::Vertex* vertex = FirstVertexOf(triangleIndex)) return ColorOf(*vertex);
  LogInvalidIndex("GetColorAtIndex", triangleIndex);
  return {0, 0, 0, 1};
}

// The first corner stands for the whole triangle, without blending between corners. Returns null
// if there is no mesh or an index is out of range.
const engine::Vertex* GroundSurfaceSampler::FirstVertexOf(int triangleIndex) const {
  // Triangle 5 starts at entry 15. A negative index becomes a huge number here, and the next line
  // rejects it.
  const size_t position = size_t(triangleIndex) * 3;  // in the list of the triangles' vertices
  if (!mesh || triangleIndex < 0 || position >= mesh->triangles.size()) return nullptr;
  const size_t vertex = mesh->triangles[position];
  return vertex < mesh->vertices.size() ? &mesh->vertices[vertex] : nullptr;
}

void GroundSurfaceSampler::LogInvalidIndex(const char* function, int triangleIndex) const {
  // The mesh can be null here, since GetColorAtIndex also reports a failed lookup without one.
  const std::string count = std::to_string(mesh ? mesh->vertices.size() : 0);  // of the colours, and of the vertices
  engine::LogError("### " + std::string(function) + " > requested index is out of range - colors.Length: " + count + " " +
      std::to_string(triangleIndex) + " " + object->name + " " + count);
}

}  // namespace KovraEngine
