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
  const std::string& name = object->name;
  if (engine::Ref<engine::MeshRenderer> renderer = object->Get<engine::MeshRenderer>()) {
    mesh = renderer->mesh;
    if (!mesh) {
      engine::LogError("Editor TrackPiece Problem: GroundSurfaceSampler - MeshFilter has no Mesh for:" + name);
      SetEnabled(false);
      IsNotInSyncWithMeshRenderer = true;
      return;
    }
  }
  engine::Ref<engine::MeshCollider> collider = object->Get<engine::MeshCollider>();
  if (!collider) return;
  if (!collider->Mesh()) {
    IsNotInSyncWithMeshRenderer = true;
    engine::LogError("GroundSurfaceSampler - MeshCollider has no Mesh setup for: " + name);
  } else if (mesh && collider->Mesh()->vertices.size() != mesh->vertices.size()) {
    IsNotInSyncWithMeshRenderer = true;
    engine::LogError("GroundSurfaceSampler - Mesh and MeshCollider Vertex not in sync. Defaulting to Type. MeshVertex:[" +
        std::to_string(mesh->vertices.size()) + "] ColliderVertexCount[" + std::to_string(collider->Mesh()->vertices.size()) +
        "] for:" + name);
  }
}

const engine::Vertex* GroundSurfaceSampler::VertexOf(int triangleIndex, const char* caller) const {
  const size_t corner = size_t(triangleIndex) * 3, count = mesh ? mesh->vertices.size() : 0;
  if (triangleIndex >= 0 && mesh && corner < mesh->triangles.size() && mesh->triangles[corner] < count)
    return &mesh->vertices[mesh->triangles[corner]];
  engine::LogError("### " + std::string(caller) + " > requested index is out of range - colors.Length: " + std::to_string(count) +
      " " + std::to_string(triangleIndex) + " " + object->name + " " + std::to_string(count));
  return nullptr;
}

float GroundSurfaceSampler::GetBlueColorAtIndex(int triangleIndex) const {
  if (!IsNotInSyncWithMeshRenderer) {
    if (!mesh) return 1;  // invisible meshes have no vertex colours
    const engine::Vertex* vertex = VertexOf(triangleIndex, "GetBlueColorAtIndex");
    return vertex ? 1 - float(vertex->color >> 16 & 255) / 255 : 1;
  }
  switch (SurfaceType) {
    case GroundSurfaceSamplerType::SNOW: return 1 - FRICTION_SNOW;
    case GroundSurfaceSamplerType::WATER: return 1 - FRICTION_WATER;
    case GroundSurfaceSamplerType::BLACK_ICE: return 1 - FRICTION_BLACK_ICE;
    case GroundSurfaceSamplerType::OIL: return 1 - FRICTION_OIL;
    default: return 1 - FRICTION_NORMAL;
  }
}

engine::Color GroundSurfaceSampler::GetColorAtIndex(int triangleIndex) const {
  const engine::Vertex* vertex = VertexOf(triangleIndex, "GetColorAtIndex");
  if (!vertex) return {0, 0, 0, 1};
  auto channel = [&](int shift) { return float(vertex->color >> shift & 255) / 255; };
  return {channel(0), channel(8), channel(16), channel(24)};
}

}  // namespace KovraEngine
