#include "content/tracks/props/Thinning.h"

namespace content {

namespace {
enum class Thinning { NearCamera = -1, AtCameraHeight = -2 };  // codes in surface.vert
}  // namespace

static void MarkForThinning(MeshBuilder& builder, size_t firstVertex, Thinning thinning) {
  const Vector3 axis = builder.ToMeshSpace(Vector3(0));
  std::vector<Vertex>& vertices = builder.Target().vertices;
  for (size_t i = firstVertex; i < vertices.size(); ++i) {
    const Vector3 fromAxis = vertices[i].position - axis;
    vertices[i].detail = {fromAxis.x, fromAxis.z, vertices[i].detail.z, float(thinning)};
  }
}

void ThinNearCamera(MeshBuilder& builder, size_t firstVertex) { MarkForThinning(builder, firstVertex, Thinning::NearCamera); }
void ThinAtCameraHeight(MeshBuilder& builder, size_t firstVertex) {
  MarkForThinning(builder, firstVertex, Thinning::AtCameraHeight);
}

}  // namespace content
