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

void GroundSurfaceSampler::AtFirstFrame() {
  if (const engine::Ref<engine::MeshRenderer> renderer = object->Get<engine::MeshRenderer>()) mesh = renderer->mesh;
  const std::string problem = FindProblem();
  if (problem.empty()) return;
  engine::LogError(problem);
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
  if (!mesh || mesh->vertices.size() == colliderVertices) return "";
  return "GroundSurfaceSampler - Mesh and MeshCollider Vertex not in sync. Defaulting to Type. MeshVertex:[" +
      std::to_string(mesh->vertices.size()) + "] ColliderVertexCount[" + std::to_string(colliderVertices) + "] for:" + object->name;
}

const engine::Vertex* GroundSurfaceSampler::VertexOf(int triangleIndex, const char* caller) const {
  const size_t corner = size_t(triangleIndex) * 3;  // index of the first corner in the mesh's list of triangles
  const size_t count = mesh ? mesh->vertices.size() : 0;
  const bool isValid = triangleIndex >= 0 && mesh && corner < mesh->triangles.size() && mesh->triangles[corner] < count;
  if (isValid) return &mesh->vertices[mesh->triangles[corner]];
  engine::LogError("### " + std::string(caller) + " > requested index is out of range - colors.Length: " + std::to_string(count) +
      " " + std::to_string(triangleIndex) + " " + object->name + " " + std::to_string(count));
  return nullptr;
}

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

static constexpr int red = 0, green = 1, blue = 2, alpha = 3;
static float ColorChannel(uint32_t color, int index) { return float((color >> (8 * index)) & 255) / 255; }

float GroundSurfaceSampler::GripLossAt(int triangleIndex) const {
  if (IsNotInSyncWithMeshRenderer) return GripLossOf(SurfaceType);
  if (!mesh) return 0;
  const engine::Vertex* vertex = VertexOf(triangleIndex, "GetBlueColorAtIndex");
  return vertex ? ColorChannel(vertex->color, blue) : 0;
}

float GroundSurfaceSampler::GetBlueColorAtIndex(int triangleIndex) const { return 1 - GripLossAt(triangleIndex); }

engine::Color GroundSurfaceSampler::GetColorAtIndex(int triangleIndex) const {
  const engine::Vertex* vertex = VertexOf(triangleIndex, "GetColorAtIndex");
  if (!vertex) return {0, 0, 0, 1};
  const auto channel = [&](int index) { return ColorChannel(vertex->color, index); };
  return {channel(red), channel(green), channel(blue), channel(alpha)};
}

}  // namespace KovraEngine
