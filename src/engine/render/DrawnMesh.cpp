/*
 * Prepares meshes for drawing by changing them in place. Levels of detail hang off a mesh as a
 * chain through nextLod, which the functions here walk or replace as a whole. A mesh whose
 * vertices are given up keeps a GpuMesh with its index count, so that its triangles can still be
 * counted.
 */
#include "engine/render/DrawnMesh.h"
#include "engine/core/Frame.h"
#include "engine/core/Task.h"
#include "engine/render/Display.h"
#include "engine/render/GpuMesh.h"

namespace engine {

void Append(Mesh& to, const Mesh& from, const Matrix4& transform) {
  const glm::mat3 rotation(transform);
  // Read before the loop adds vertices: if `to` has 100 vertices, corner 2 of `from` becomes 102.
  const uint32_t first = uint32_t(to.vertices.size());
  for (Vertex vertex : from.vertices) {
    vertex.position = Vector3(transform * Vector4(vertex.position, 1));
    vertex.normal = Normalized(rotation * vertex.normal);
    to.vertices.push_back(vertex);
  }
  for (uint32_t corner : from.triangles) to.triangles.push_back(first + corner);
}

// Adds levels of detail without a copy of their vertices in memory. A display has to be open.
static void AddGpuLods(Mesh& mesh) {
  mesh.AddLods();
  // Begins at the first LOD, so the mesh itself keeps its vertices.
  for (Mesh* lod = mesh.nextLod.get(); lod; lod = lod->nextLod.get()) KeepOnGpuOnly(*lod);
}

void AddLods(Mesh& mesh) {
  if (Display::IsOpen()) AddGpuLods(mesh);
}

// Copies what Mesh::AddLods reads, for use in another thread.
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
  if (!Clock::isRealTime) return AddGpuLods(mesh);

  static WorkerPool workers("LODs", /*count=*/1);
  // Copied before the job starts, so the worker never reads the original, which may change
  // meanwhile.
  const std::shared_ptr<Mesh> copy = CopyOfTriangles(mesh);
  workers.Run([copy, original = Ref<Mesh>(&mesh), version = mesh.version] {
    AddGpuLods(*copy);
    // A Ref may only be read on the main thread.
    MainThread::Later([copy, original, version] {
      // The LODs are dropped if the mesh is gone or its version has moved on, since they would
      // show an old shape.
      const bool isUnchanged = original && original->version == version;
      if (isUnchanged) original->nextLod = std::move(copy->nextLod);
    });
  });
}

void SetShadowShape(Mesh& mesh, const Mesh& source) {
  mesh.shadow = source.SimplifiedShape(/*gridSize=*/.12f);
  if (Display::IsOpen()) mesh.shadow->AddLods(/*gridSizes=*/{.2f, .35f});
}

void KeepOnGpuOnly(Mesh& mesh) {
  mesh.gpuCopy = std::make_shared<GpuMesh>();
  mesh.gpuCopy->isOnlyCopy = true;
  // Has to come before FreeVertices: CountTriangles relies on it once the triangles are gone.
  mesh.gpuCopy->indexCount = int(mesh.triangles.size());
  if (!Display::IsOpen()) FreeVertices(mesh);
}

void UploadNow(Mesh& mesh) {
  if (Display::IsOpen() && !IsEmpty(mesh)) Upload(mesh);
  if (mesh.nextLod) UploadNow(*mesh.nextLod);
}

size_t CountTriangles(const Mesh& mesh) {
  // With no triangles in memory and an indexCount of 36, the result is 12.
  const bool isOnlyOnGpu = mesh.triangles.empty() && mesh.gpuCopy;
  const size_t indexCount = isOnlyOnGpu ? size_t(mesh.gpuCopy->indexCount) : mesh.triangles.size();
  return indexCount / 3;
}

}  // namespace engine
