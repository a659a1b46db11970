#include "engine/render/DrawnMesh.h"
#include "engine/core/Frame.h"
#include "engine/core/Task.h"
#include "engine/render/Display.h"
#include "engine/render/GpuObjects.h"

namespace engine {

void Append(Mesh& to, const Mesh& from, const Matrix4& transform) {
  const glm::mat3 rotation(transform);
  const uint32_t first = uint32_t(to.vertices.size());
  for (Vertex vertex : from.vertices) {
    vertex.position = Vector3(transform * Vector4(vertex.position, 1));
    vertex.normal = Normalized(rotation * vertex.normal);
    to.vertices.push_back(vertex);
  }
  for (uint32_t corner : from.triangles) to.triangles.push_back(first + corner);
}

void KeepOnGpuOnly(Mesh& mesh) {
  mesh.gpuCopy = std::make_shared<GpuMesh>();
  mesh.gpuCopy->isOnlyCopy = true;
  mesh.gpuCopy->indexCount = int(mesh.triangles.size());
  if (!Display::IsOpen()) FreeVertices(mesh);
}

void UploadNow(Mesh& mesh) {
  if (Display::IsOpen() && !IsEmpty(mesh)) Upload(mesh);
  if (mesh.nextLod) UploadNow(*mesh.nextLod);
}

size_t CountTriangles(const Mesh& mesh) {
  const bool isOnlyOnGpu = mesh.triangles.empty() && mesh.gpuCopy;
  const size_t indexCount = isOnlyOnGpu ? size_t(mesh.gpuCopy->indexCount) : mesh.triangles.size();
  return indexCount / 3;
}

// Only for when a display is open.
static void MakeGpuLods(Mesh& mesh) {
  mesh.AddLods();
  for (Mesh* lod = mesh.nextLod.get(); lod; lod = lod->nextLod.get()) KeepOnGpuOnly(*lod);
}

void AddLods(Mesh& mesh) {
  if (Display::IsOpen()) MakeGpuLods(mesh);
}

void SetShadowShape(Mesh& mesh, const Mesh& source) {
  constexpr float gridSize = .12f;  // m
  mesh.shadow = source.SimplifiedShape(gridSize);
  if (Display::IsOpen()) mesh.shadow->AddLods({.2f, .35f});  // coarser shapes for greater distances
}

// Copies what Mesh::AddLods reads.
static std::shared_ptr<Mesh> CopyOfTriangles(const Mesh& mesh) {
  Owned<Mesh> copy(new Mesh);
  copy->name = mesh.name;
  copy->vertices = mesh.vertices;
  copy->triangles = mesh.triangles;
  copy->submeshStarts = mesh.submeshStarts;
  return copy;
}

void AddLodsLater(Mesh& mesh) {
  if (!Display::IsOpen()) return;
  if (!Clock::isRealTime) return MakeGpuLods(mesh);
  static WorkerPool workers("Far copies", 1);
  const std::shared_ptr<Mesh> copy = CopyOfTriangles(mesh);
  // `to` is only read in the inner function, on the main thread.
  workers.Run([copy, to = Ref<Mesh>(&mesh), version = mesh.version] {
    MakeGpuLods(*copy);
    MainThread::Later([copy, to, version] {
      if (to && to->version == version) to->nextLod = std::move(copy->nextLod);
    });
  });
}

}  // namespace engine
